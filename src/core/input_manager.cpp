#include "core/input_manager.h"

#include "core/controller_settings.h"
#include "core/direct_input_controller.h"
#include "core/keyboard_controller.h"
#include "core/use_counted.h"
#include "platform/events.h"
#include "platform/virtual_keys.h"

#include <algorithm>

using enum platform::VirtualKey;

namespace
{
constexpr size_t kMaxKeyEvents = 16;

UseCounted<InputManager> inputManager;

// The character code of these keys equals their key code.
bool TypesItsOwnCode(int key)
{
    return key == KEY_BACKSPACE || key == KEY_TAB || key == KEY_RETURN || key == KEY_ESCAPE;
}
} // namespace

void AcquireInputManager()
{
    inputManager.Acquire();
}

void ReleaseInputManager()
{
    inputManager.Release();
}

InputManager* GetInputManager()
{
    return inputManager.Get();
}

InputManager::InputManager() = default;
InputManager::~InputManager() = default;

bool InputManager::Init()
{
    const platform::GameDeviceFinder finder;
    Init(platform::OpenGameDevices(kMaxGameDevices, finder));
    newDevices_ = finder;
    return true;
}

bool InputManager::Init(std::vector<std::unique_ptr<platform::GameDevice>> devices)
{
    Shutdown();
    auto keyboard = std::make_unique<KeyboardController>();
    keyboard_ = keyboard.get();
    controllers_.push_back(std::move(keyboard));
    for (auto& device : devices)
        controllers_.push_back(std::make_unique<DirectInputController>(*keyboard_, std::move(device)));
    for (const auto& controller : controllers_)
        controller->Start();
    SelectSavedController();
    activePlayerCount = 1;
    return true;
}

void InputManager::SelectSavedController()
{
    const auto saved = std::ranges::find(controllers_, GetControllerSettings().guid,
                                         [](const auto& c) { return c->GetGuid(); });
    SelectController(saved == controllers_.end() ? 0 : static_cast<int>(saved - controllers_.begin()));
}

void InputManager::SelectController(int index)
{
    GetControllerSettings().controller = index;
    GetControllerSettings().guid = controllers_[index]->GetGuid();
}

// Steering and pedals count as menu actions, which devices do not pass on from the keyboard.
int InputManager::FindTouchedDevice() const
{
    constexpr int kTouched[] = {CONTROLLER_BUTTON_START, CONTROLLER_BUTTON_UP, CONTROLLER_BUTTON_DOWN,
                                CONTROLLER_BUTTON_LEFT, CONTROLLER_BUTTON_RIGHT};
    for (int i = 0; i < GetControllerCount(); ++i)
        if (controllers_[i].get() != keyboard_ &&
            std::ranges::any_of(kTouched, [&](int row) { return controllers_[i]->IsMenuActionPressed(row); }))
            return i;
    return -1;
}

void InputManager::Shutdown()
{
    for (const auto& controller : controllers_)
        controller->Stop();
    controllers_.clear();
    newDevices_.reset();
    keyboard_ = nullptr;
}

void InputManager::Poll()
{
    for (const auto& controller : controllers_)
        controller->Poll();
    if (newDevices_)
        AdmitNewDevice();
}

// The new device takes the slot of a missing one, so that its player can carry on.
void InputManager::AdmitNewDevice()
{
    const auto free = std::ranges::find_if_not(controllers_, &Controller::IsConnected);
    if (free == controllers_.end() && GetControllerCount() > kMaxGameDevices)
        return;
    std::unique_ptr<platform::GameDevice> device = newDevices_->OpenNext();
    if (!device)
        return;
    auto controller = std::make_unique<DirectInputController>(*keyboard_, std::move(device));
    controller->Start();
    controller->Refresh();
    controller->OnModeChanged(mode_);
    if (free == controllers_.end())
    {
        controllers_.push_back(std::move(controller));
        return;
    }
    *free = std::move(controller);
    if (const int index = static_cast<int>(free - controllers_.begin());
        index == GetControllerSettings().controller)
        SelectController(index);
}

void InputManager::EndFrame()
{
    for (const auto& controller : controllers_)
        controller->EndFrame();
    if (textInput)
        keyboard_->Refresh(); // what was typed must not act in the next menu
    ClearKeyEvents();
}

void InputManager::Update()
{
    for (const auto& controller : controllers_)
        controller->Refresh();
    ClearKeyEvents();
}

void InputManager::SetMode(int mode)
{
    if (mode == mode_)
        return;
    mode_ = mode;
    for (const auto& controller : controllers_)
        controller->OnModeChanged(mode);
}

int InputManager::CountConnectedControllers() const
{
    return static_cast<int>(std::ranges::count_if(controllers_, &Controller::IsConnected));
}

Controller* InputManager::GetController(int index) const
{
    return index >= 0 && index < GetControllerCount() ? controllers_[index].get() : nullptr;
}

bool InputManager::IsConnected(int index) const
{
    const Controller* controller = GetController(index);
    return controller && controller->IsConnected();
}

bool InputManager::AskAll(Query query, int action)
{
    bool answer = false;
    for (int i = 0; i < GetControllerCount(); ++i)
        if ((controllers_[i].get()->*query)(action))
        {
            answer = true;
            lastAnsweringController = i;
        }
    return answer;
}

bool InputManager::IsMenuActionPressed(int action)
{
    return AskAll(&Controller::IsMenuActionPressed, action);
}

bool InputManager::IsMenuActionDown(int action)
{
    return AskAll(&Controller::IsMenuActionDown, action);
}

bool InputManager::IsActionPressed(int action)
{
    return !textInput && AskAll(&Controller::IsActionPressed, action);
}

bool InputManager::IsActionDown(int action)
{
    return !textInput && AskAll(&Controller::IsActionDown, action);
}

void InputManager::OnEvent(const platform::Event& event)
{
    using Kind = platform::Event::Kind;
    if (!keyboard_)
        return;
    if (event.kind == Kind::KeyDown)
        keyboard_->OnKeyDown(event.key, event.repeat);
    else if (event.kind == Kind::KeyUp)
        keyboard_->OnKeyUp(event.key);

    if (event.kind == Kind::KeyUp || (event.repeat && !repeatText))
        return;
    PushKeyEvent({TypesItsOwnCode(event.key) ? char16_t{event.key} : event.character, event.key});
}

void InputManager::PushKeyEvent(const KeyEvent& event)
{
    if (!textInput)
        return;
    if (keyEvents_.size() == kMaxKeyEvents)
        keyEvents_.pop_front();
    keyEvents_.push_back(event);
}

bool InputManager::TakeKeyEvent(KeyEvent& event)
{
    if (keyEvents_.empty())
        return false;
    event = keyEvents_.front();
    keyEvents_.pop_front();
    return true;
}
