/*
 * Turns the state of a wheel, gamepad or joystick into actions, steering and pedal values, with
 * the keyboard mixed in. Poll saves the last state in previous_, reads the device into state_, and
 * derives which axes and menu inputs are down or newly pressed. The queries answer from these
 * results and ask the keyboard directly for keys; EndFrame then clears the axis and menu presses.
 * Capture compares the same state_ with the one stored by BeginCapture. Forces depend on the mode
 * and the player's settings, and OnModeChanged applies both.
 */
#include "core/direct_input_controller.h"

#include "core/controller_settings.h"
#include "core/keyboard_controller.h"

#include <algorithm>
#include <cmath>
#include <optional>

using platform::DeviceInput;
using platform::DrivingInput;
using platform::GameDeviceInfo;
using platform::GameDeviceState;

namespace
{
constexpr int kFull = GameDeviceState::kFullDeflection;

// Default bindings for the device's known inputs. Later rows win: separate pedals replace a combined axis.
constexpr struct
{
    DrivingInput input;
    int row;
    // The positions that read as 0 and as 1. A separate pedal goes from kFull to -kFull, so it
    // reads 0 at kFull and 0.5 in the middle. Rows for buttons leave both at 0, which
    // SetDefaultBindings takes to mean that an axis does not fit.
    int rangeStart = 0; // for an axis
    int rangeEnd = 0;
} kDefaults[] = {
    {DrivingInput::Steer, CONTROLLER_BUTTON_LEFT, 0, -kFull},
    {DrivingInput::Steer, CONTROLLER_BUTTON_RIGHT, 0, kFull},
    {DrivingInput::AccelerateAndBrake, CONTROLLER_BUTTON_UP, 0, -kFull},
    {DrivingInput::AccelerateAndBrake, CONTROLLER_BUTTON_DOWN, 0, kFull},
    {DrivingInput::Accelerate, CONTROLLER_BUTTON_UP, kFull, -kFull},
    {DrivingInput::Brake, CONTROLLER_BUTTON_DOWN, kFull, -kFull},
    {DrivingInput::Handbrake, CONTROLLER_BUTTON_A},
    {DrivingInput::Nitro, CONTROLLER_BUTTON_B},
    {DrivingInput::ChangeView, CONTROLLER_BUTTON_Y},
    {DrivingInput::ShiftUp, CONTROLLER_BUTTON_RIGHT_TRIGGER},
    {DrivingInput::ShiftDown, CONTROLLER_BUTTON_LEFT_TRIGGER},
    {DrivingInput::ReverseCamera, CONTROLLER_BUTTON_EXTRA1},
    {DrivingInput::Reset, CONTROLLER_BUTTON_EXTRA2},
    {DrivingInput::Pause, CONTROLLER_BUTTON_SELECT},
    {DrivingInput::PlayerList, CONTROLLER_BUTTON_EXTRA4},
};

// The menu actions for the device's own menu inputs.
constexpr std::array<int, platform::MENU_INPUTS> kMenuRows = {
    CONTROLLER_BUTTON_START, CONTROLLER_BUTTON_SELECT, CONTROLLER_BUTTON_X,    CONTROLLER_BUTTON_Y,
    CONTROLLER_BUTTON_UP,    CONTROLLER_BUTTON_DOWN,   CONTROLLER_BUTTON_LEFT, CONTROLLER_BUTTON_RIGHT,
};

ControllerType TypeOf(const GameDeviceInfo& info)
{
    switch (info.type)
    {
    case GameDeviceInfo::Type::Wheel:
        return CONTROLLER_TYPE_WHEEL;
    case GameDeviceInfo::Type::Gamepad:
        return CONTROLLER_TYPE_GAMEPAD;
    default:
        return CONTROLLER_TYPE_JOYSTICK;
    }
}

// Files and options identify a device by this form of its USB ids.
Guid ProductGuid(const GameDeviceInfo& info)
{
    // The low byte comes first: vendor 0x1234 is stored as 0x34, 0x12.
    const auto low = [](int id) { return static_cast<uint8_t>(id & 0xFF); };
    return {low(info.vendor),
            low(info.vendor >> 8),
            low(info.product),
            low(info.product >> 8),
            0,
            0,
            0,
            0,
            0,
            0,
            'P',
            'I',
            'D',
            'V',
            'I',
            'D'};
}

// Zero near the centre, without a jump at the edge of the zone.
int ApplyDeadZone(int position, int zone)
{
    // The rest of the way is stretched to the full range. With a full deflection of 10000 and a
    // zone of 500, position 500 gives 0, 5250 gives 4750 * 10000 / 9500 = 5000, and 10000 stays
    // 10000. The zone must be smaller than kFull, or the division fails.
    const int beyond = std::max(0, std::abs(position) - zone);
    return (position < 0 ? -beyond : beyond) * kFull / (kFull - zone);
}

// Which side of the centre an axis is on.
int SideOf(int position)
{
    // Both limits are alike: -5000 and 5000 are off the centre, -4999 and 4999 are not.
    return position < -4999 ? -1 : position >= 5000 ? 1 : 0;
}
} // namespace

// The device must not be null. The base class reads its info before the pointer is moved into
// device_, and forces_ keeps a reference to the device, so device_ must stay declared before
// forces_.
DirectInputController::DirectInputController(const KeyboardController& keyboard,
                                             std::unique_ptr<platform::GameDevice> device)
    : Controller(TypeOf(device->GetInfo()), ProductGuid(device->GetInfo()), device->GetInfo().name),
      keyboard_(keyboard), device_(std::move(device)), forces_(*device_)
{
    hasForceFeedback_ = device_->GetInfo().hasForces;
}

void DirectInputController::Start()
{
    LoadOrMakeActionMap();
    connected_ = ReadDevice();
    // Without this, a button that is already held at the start would count as a new press.
    previous_ = state_;
}

void DirectInputController::Stop()
{
    connected_ = false;
    if (!hasForceFeedback_)
        return;
    forces_.StopAll();
    // From here on GetForceFeedback returns null.
    forcesActive_ = false;
    device_->SetForceGain(100);
}

// Fills state_ and applies the dead zone right away, so bindings, menus and captures all see the
// same corrected axes. Returns whether the device could be read.
bool DirectInputController::ReadDevice()
{
    const bool there = device_->Read(state_);
    // 100 percent is a tenth of the axis.
    const int zone = std::clamp(deadZone_, 0, 100) * 10;
    for (int& position : state_.axes)
        position = ApplyDeadZone(position, zone);
    return there;
}

void DirectInputController::Poll()
{
    // Must come before ReadDevice, which overwrites state_; button presses are the difference
    // between the two.
    previous_ = state_;
    const bool wasConnected = connected_;
    connected_ = ReadDevice();
    if (connected_ && !wasConnected)
        OnModeChanged(mode_); // a reconnected device has lost its forces

    for (int row = 0; row < CONTROLLER_ROWS; ++row)
    {
        // An axis is down beyond half of its range: with a range of 0 to 10000, position 5000 is
        // still up and 5001 is down. It counts as pressed only in the Poll where it goes down, so
        // holding it does not repeat the press.
        const bool down = IsAxis(row) && GetBindingValue(row) > 0.5f;
        axisPressed_[row] = down && !axisDown_[row];
        axisDown_[row] = down;
    }
    for (int input = 0; input < platform::MENU_INPUTS; ++input)
    {
        // Steering and pedals also work in menus; buttons bound by the player do not.
        const bool down = state_.menu[input] || axisDown_[kMenuRows[input]];
        // Uses axisDown_ as the loop above has just set it, so the two loops cannot change places.
        menuPressed_[input] = down && !menuDown_[input];
        menuDown_[input] = down;
    }
}

// Clears the presses but not what is down; otherwise the next Poll would take a held axis for a
// new press.
void DirectInputController::EndFrame()
{
    axisPressed_.fill(false);
    menuPressed_.fill(false);
}

// Copies the options that shape the axes into this controller and drops presses made under the old
// ones. The force options are not copied: OnModeChanged reads them itself, so it is called again
// with the same mode.
void DirectInputController::Refresh()
{
    const ControllerSettings& settings = GetControllerSettings();
    SelectPreset(settings.layout);
    sensitivity_ = settings.sensitivity;
    deadZone_ = settings.deadZone;
    saturation_ = settings.saturation;
    EndFrame();
    OnModeChanged(mode_);
}

// Also called with an unchanged mode, after a reconnect or new options, to set the forces up
// again. It stops all effects, so the game has to start those it still wants. Mode 0 gets no
// forces.
void DirectInputController::OnModeChanged(int mode)
{
    mode_ = mode;
    if (!hasForceFeedback_)
        return;
    const ControllerSettings& settings = GetControllerSettings();
    forces_.StopAll();
    forcesActive_ = settings.forceFeedback && mode != 0;
    // While the game sends no forces, the wheel centres itself.
    device_->SetAutoCenter(!forcesActive_);
    if (forcesActive_)
        device_->SetForceGain(std::clamp(settings.forceMagnitude, 0, 100));
}

// Tells whether the keyboard's own binding for the row counts too. The search covers all rows
// here: if the keyboard's key for one row is bound to another row on this device, it works only
// for that other row.
bool DirectInputController::AnswersForKeyboard(int row) const
{
    if (!keyboard_.isPassedOn)
        return false;
    // A key that is bound on this device does what it is bound to here.
    const int key = keyboard_.GetBoundKey(row);
    return std::none_of(bindings_.begin(), bindings_.end(),
                        [&](const ControllerBinding& own)
                        { return own.kind == BINDING_KEY && own.code == key; });
}

// Rows without an input on this device have the keyboard's usual key, which is not theirs alone.
int DirectInputController::GetOwnKey(int row) const
{
    // Only for rows bound to a key, as other rows have a button or axis number in code. If the
    // keyboard is not passed on, a key the player chose still works, but the row's default key is
    // replaced by 0.
    const int key = bindings_[row].code;
    return keyboard_.isPassedOn || key != GetDefaultBindings()[row].code ? key : 0;
}

bool DirectInputController::IsMenuActionPressed(int row) const
{
    // While an input is being captured no menu action is reported, so the input that the player
    // picks does not also operate the menu.
    if (captureRow_ >= 0 || !IsRow(row))
        return false;
    const auto found = std::find(kMenuRows.begin(), kMenuRows.end(), row);
    // A row in kMenuRows takes its answer from the menu state alone, at the same index; a button
    // or key bound to it is not asked. Other rows use their binding.
    return found != kMenuRows.end() ? menuPressed_[found - kMenuRows.begin()] : IsOwnInputPressed(row);
}

bool DirectInputController::IsMenuActionDown(int row) const
{
    if (captureRow_ >= 0 || !IsRow(row))
        return false;
    const auto found = std::find(kMenuRows.begin(), kMenuRows.end(), row);
    // The same choice as in IsMenuActionPressed, but for inputs that are held.
    return found != kMenuRows.end() ? menuDown_[found - kMenuRows.begin()] : IsOwnInputDown(row);
}

bool DirectInputController::IsActionPressed(int row) const
{
    // Has to come first: the methods below use the row as an index without a check.
    if (!IsRow(row))
        return false;
    return (AnswersForKeyboard(row) && keyboard_.IsActionPressed(row)) || IsOwnInputPressed(row);
}

// The row must be valid. An axis press lasts until EndFrame or the next Poll, a button press until
// the next Poll, and key presses are counted by the keyboard.
bool DirectInputController::IsOwnInputPressed(int row) const
{
    const ControllerBinding& binding = bindings_[row];
    switch (binding.kind)
    {
    case BINDING_AXIS:
        return axisPressed_[row];
    case BINDING_BUTTON:
        return state_.buttons[binding.code] && !previous_.buttons[binding.code];
    default:
        return keyboard_.GetPressCount(GetOwnKey(row)) != 0;
    }
}

bool DirectInputController::IsActionDown(int row) const
{
    if (!IsRow(row))
        return false;
    return (AnswersForKeyboard(row) && keyboard_.IsActionDown(row)) || IsOwnInputDown(row);
}

bool DirectInputController::IsOwnInputDown(int row) const
{
    // An axis needs the halfway limit from Poll, since its value is rarely exactly 0; buttons and
    // keys give just 0 or 1.
    return IsAxis(row) ? axisDown_[row] : GetBindingValue(row) != 0.0f;
}

float DirectInputController::GetBindingValue(int row) const
{
    const ControllerBinding& binding = bindings_[row];
    switch (binding.kind)
    {
    case BINDING_AXIS:
        // With a range of 0 to -10000, position -2500 gives 0.25 and position 2500 gives -0.25.
        // The sign of the range thus decides which direction counts as positive.
        return static_cast<float>(state_.axes[binding.code] - binding.rangeStart) /
               static_cast<float>(binding.rangeEnd - binding.rangeStart);
    case BINDING_BUTTON:
        return state_.buttons[binding.code] ? 1.0f : 0.0f;
    default:
        return keyboard_.IsKeyDown(GetOwnKey(row)) ? 1.0f : 0.0f;
    }
}

float DirectInputController::Shape(float value) const
{
    // Written as a negation so that NaN, which an empty range can produce, also gives 0. A value
    // below 0 means that the axis is on the other side of the centre.
    if (!(value >= 0.0f && value <= 1.0f))
        return 0.0f;
    // Rounds to 511 steps, halves downwards: an untouched axis must read 0, or the keyboard could not be used
    // with it.
    const float x = std::min(std::ceil(value * 511.5f), 511.0f) / 511.0f;
    // Linear at full sensitivity, cubic at zero.
    const float cube = static_cast<float>(100 - std::clamp(sensitivity_, 0, 100)) * 0.01f;
    // With sensitivity 90, cube is 0.1, and x = 0.5 gives 0.1 * 0.125 + 0.9 * 0.5 = 0.4625; with
    // sensitivity 0 it gives 0.125. Both ends stay at 0 and 1. The result is rounded to four
    // decimals.
    return std::nearbyint((cube * x * x * x + (1.0f - cube) * x) * 10000.0f) * 0.0001f;
}

float DirectInputController::GetPedal(int row) const
{
    const float value = GetBindingValue(row);
    return IsAxis(row) ? Shape(value) : value;
}

float DirectInputController::GetSteeringSide(int row) const
{
    const float value = GetBindingValue(row);
    if (!IsAxis(row))
        return value;
    // Must be tested before the clamp below, which would turn a value above 1 into full steering
    // instead of 0.
    if (!(value >= 0.0f && value <= 1.0f))
        return 0.0f;
    // Stretches the value around 0.5, so the ends are reached early: at 90 percent, 0.95 gives
    // 0.45 / 0.9 + 0.5 = 1, and 0.05 gives 0. The lower limit of 1 percent prevents a division by
    // zero.
    const float saturation = static_cast<float>(std::clamp(saturation_, 1, 100)) * 0.01f;
    return Shape(std::clamp((value - 0.5f) / saturation + 0.5f, 0.0f, 1.0f));
}

float DirectInputController::GetSteering() const
{
    // When both rows share one axis in opposite directions, the side turned away from is negative
    // and counts as 0. Two buttons held together cancel out.
    return GetSteeringSide(CONTROLLER_BUTTON_RIGHT) - GetSteeringSide(CONTROLLER_BUTTON_LEFT);
}

// The result tells whether the value comes from an axis. The value is filled in for buttons and
// keys as well, so false does not mean that it is 0; an unknown kind gives 0 and false.
bool DirectInputController::GetAnalog(int kind, float& value) const
{
    value = 0.0f;
    switch (kind)
    {
    case ANALOG_STEERING:
    case ANALOG_VECTOR_X:
        value = GetSteering();
        return IsAxis(CONTROLLER_BUTTON_LEFT) && IsAxis(CONTROLLER_BUTTON_RIGHT);
    case ANALOG_ACCELERATE:
        value = GetPedal(CONTROLLER_BUTTON_UP);
        return IsAxis(CONTROLLER_BUTTON_UP);
    case ANALOG_BRAKE:
        value = GetPedal(CONTROLLER_BUTTON_DOWN);
        return IsAxis(CONTROLLER_BUTTON_DOWN);
    case ANALOG_VECTOR_Y:
    {
        const float up = GetPedal(CONTROLLER_BUTTON_UP);
        const float down = GetPedal(CONTROLLER_BUTTON_DOWN);
        // The stronger pedal wins and the other is ignored: up 0.3 with down 0.7 gives -0.7. If
        // they are equal, up wins.
        value = up >= down ? up : -down;
        return IsAxis(up >= down ? CONTROLLER_BUTTON_UP : CONTROLLER_BUTTON_DOWN);
    }
    default:
        return false;
    }
}

void DirectInputController::SetDefaultBindings()
{
    // Must come first: it gives the rows their keyboard keys, and the loop below replaces those
    // for which the device has an input.
    Controller::SetDefaultBindings();
    const bool isWheel = type_ == CONTROLLER_TYPE_WHEEL;
    deadZone_ = isWheel ? 0 : 50;
    sensitivity_ = isWheel ? 90 : 80;
    saturation_ = 90;
    for (const auto& [input, row, rangeStart, rangeEnd] : kDefaults)
    {
        const DeviceInput found = device_->GetDefaultInput(input);
        // A row may take a button even where an axis is usual, such as steering, but an axis only
        // if the row has a range. If neither fits, the row keeps what it has.
        if (found.kind == DeviceInput::Kind::Axis && rangeStart != rangeEnd)
            bindings_[row] = {row, found.number, BINDING_AXIS, static_cast<int16_t>(rangeStart),
                              static_cast<int16_t>(rangeEnd)};
        else if (found.kind == DeviceInput::Kind::Button)
            bindings_[row] = {row, found.number, BINDING_BUTTON};
    }
    UpdateBindingNames();
}

std::string DirectInputController::NameInput(const ControllerBinding& binding) const
{
    const bool isAxis = binding.kind == BINDING_AXIS;
    std::string name;
    // The last argument tells the two directions of an axis apart: a range from 0 to -kFull passes
    // true. Keys, and inputs for which the device has no name, are named by the base class.
    if (binding.kind != BINDING_KEY)
        name = device_->GetInputName(
            {isAxis ? DeviceInput::Kind::Axis : DeviceInput::Kind::Button, binding.code},
            binding.rangeEnd < binding.rangeStart);
    return name.empty() ? Controller::NameInput(binding) : name;
}

void DirectInputController::BeginCapture(int row)
{
    Controller::BeginCapture(row);
    // Reads the device now, so that the comparison starts from its present position: buttons
    // already held and pedals at rest are not taken for the player's choice.
    ReadDevice();
    captureStart_ = state_;
    captureStartedAgain_ = false;
}

// Meant to be called repeatedly while it returns CONTROLLER_REMAP_PENDING; Poll must run in
// between, or state_ never changes. A key goes before a button, and a button before an axis.
CaptureState DirectInputController::Capture()
{
    if (captureRow_ < 0)
        return CONTROLLER_REMAP_ERROR;
    if (const int key = keyboard_.FirstPressedKey())
        return BindKey(key);
    for (int button = 0; button < GameDeviceState::kButtons; ++button)
        if (state_.buttons[button] && !captureStart_.buttons[button])
            return Bind(button, BINDING_BUTTON);
    return CaptureAxis();
}

CaptureState DirectInputController::CaptureAxis()
{
    std::optional<int> moved;
    for (int axis = 0; axis < GameDeviceState::kAxes; ++axis)
    {
        // Compares sides, not positions, so small movements and noise do not select an axis.
        if (SideOf(state_.axes[axis]) == SideOf(captureStart_.axes[axis]))
            continue;
        if (moved)
        {
            // The stick moved in two directions at once; the player gets a second try.
            if (captureStartedAgain_)
                return CONTROLLER_REMAP_ERROR;
            // The second try is measured from the present position, so an axis that is simply held
            // there no longer counts as moved.
            captureStart_ = state_;
            captureStartedAgain_ = true;
            return CONTROLLER_REMAP_PENDING;
        }
        moved = axis;
    }
    if (!moved)
        return CONTROLLER_REMAP_PENDING;
    // A pedal resting at 10000 has start 1 and gets the range kFull to -kFull. A stick that leaves
    // the centre for -8000 has start 0 and end -1, so its range is 0 to -kFull. The two ends
    // always differ, which GetBindingValue needs for its division.
    const int start = SideOf(captureStart_.axes[*moved]);
    const int end = start != 0 ? -start : SideOf(state_.axes[*moved]);
    return Bind(*moved, BINDING_AXIS, start * kFull, end * kFull);
}
