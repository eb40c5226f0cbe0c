#include "core/controller.h"

#include "core/file.h"
#include "core/own_file.h"
#include "platform/virtual_keys.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <span>

using enum platform::VirtualKey;

namespace
{
// The row for each driving control.
constexpr std::array<int8_t, CONTROL_COUNT> kPresets[] = {{
    CONTROLLER_BUTTON_LEFT,
    CONTROLLER_BUTTON_RIGHT,
    CONTROLLER_BUTTON_UP,
    CONTROLLER_BUTTON_DOWN,
    CONTROLLER_BUTTON_A,
    CONTROLLER_BUTTON_LEFT_TRIGGER,
    CONTROLLER_BUTTON_RIGHT_TRIGGER,
    CONTROLLER_BUTTON_EXTRA1,
    CONTROLLER_BUTTON_B,
    CONTROLLER_BUTTON_Y,
    CONTROLLER_BUTTON_EXTRA2,
    CONTROLLER_BUTTON_SELECT,
    CONTROLLER_BUTTON_UP,
    CONTROLLER_BUTTON_DOWN,
    CONTROLLER_BUTTON_EXTRA4,
}};

constexpr struct
{
    int key;
    const char* name;
} kKeyNames[] = {
    {KEY_SPACE, "SPACE"},         {KEY_CONTROL, "CONTROL"}, {KEY_RETURN, "RETURN"},
    {KEY_ESCAPE, "ESCAPE"},       {KEY_UP, "UP"},           {KEY_DOWN, "DOWN"},
    {KEY_LEFT, "LEFT"},           {KEY_RIGHT, "RIGHT"},     {KEY_SHIFT, "SHIFT"},
    {KEY_HOME, "HOME"},           {KEY_END, "END"},         {KEY_PAGE_UP, "PAGE UP"},
    {KEY_PAGE_DOWN, "PAGE DOWN"}, {KEY_INSERT, "INSERT"},   {KEY_DELETE, "DELETE"},
    {KEY_MULTIPLY, "*"},          {KEY_ADD, "+"},           {KEY_SUBTRACT, "-"},
    {KEY_DECIMAL, ","},           {KEY_DIVIDE, "%"},
};

constexpr const char* kAxisNames[] = {"X-AXIS",  "Y-AXIS",  "Z-AXIS", "RX-AXIS",
                                      "RY-AXIS", "RZ-AXIS", "U-AXIS", "V-AXIS"};

std::string NameOfKey(int key)
{
    if ((key >= 'A' && key <= 'Z') || (key >= '0' && key <= '9'))
        return std::string(1, static_cast<char>(key));
    if (key >= KEY_NUMPAD_0 && key <= KEY_NUMPAD_0 + 9)
        return "NUMPAD " + std::to_string(key - KEY_NUMPAD_0);
    for (const auto& row : kKeyNames)
        if (row.key == key)
            return row.name;
    return Controller::kNoBinding;
}

std::string NameOf(const ControllerBinding& binding)
{
    switch (binding.kind)
    {
    case BINDING_AXIS:
        return std::string(kAxisNames[binding.code]) +
               (binding.rangeEnd < binding.rangeStart ? " LEFT" : " RIGHT");
    case BINDING_BUTTON:
        return "BUTTON " + std::to_string(binding.code + 1);
    default:
        return NameOfKey(binding.code);
    }
}

// Files may contain anything; an input that cannot exist counts as unbound.
bool IsPossible(const ControllerBinding& binding)
{
    switch (binding.kind)
    {
    case BINDING_KEY:
        return binding.code >= 0 && binding.code < 256;
    case BINDING_AXIS:
        return binding.code >= 0 && binding.code < 8 && binding.rangeStart != binding.rangeEnd;
    case BINDING_BUTTON:
        return binding.code >= 0 && binding.code < 128;
    }
    return false;
}

struct ActionMapFile
{
    static constexpr uint32_t kVersion = 0x00010002;

    uint32_t version = kVersion;
    int32_t sensitivity = 0;
    int32_t deadZone = 0;
    int32_t saturation = 0;
    ControllerBindings bindings{};
};
static_assert(sizeof(ActionMapFile) == 336);
} // namespace

const ControllerBindings& GetDefaultBindings()
{
    static const ControllerBindings bindings = []
    {
        constexpr int keys[CONTROLLER_ROWS] = {KEY_SPACE, KEY_CONTROL, KEY_DELETE, 'C',        KEY_PAGE_DOWN,
                                               'R',       KEY_END,     'L',        KEY_RETURN, KEY_ESCAPE,
                                               KEY_UP,    KEY_DOWN,    KEY_LEFT,   KEY_RIGHT,  0,
                                               0,         0,           0,          'Z',        'A'};
        ControllerBindings rows;
        for (int row = 0; row < CONTROLLER_ROWS; ++row)
            rows[row] = {row, keys[row]};
        return rows;
    }();
    return bindings;
}

bool ControllerBinding::SameInput(const ControllerBinding& other) const
{
    return code == other.code && kind == other.kind && rangeStart == other.rangeStart &&
           rangeEnd == other.rangeEnd;
}

Controller::Controller(ControllerType type, const Guid& guid, std::string name)
    : type_(type), guid_(guid), name_(std::move(name))
{
}

bool Controller::IsMenuActionPressed(int row) const
{
    return captureRow_ < 0 && IsActionPressed(row);
}

bool Controller::IsMenuActionDown(int row) const
{
    return captureRow_ < 0 && IsActionDown(row);
}

int Controller::RowOf(int control) const
{
    return control >= 0 && control < CONTROL_COUNT ? kPresets[preset_][control] : -1;
}

bool Controller::IsControlPressed(int control) const
{
    return IsActionPressed(RowOf(control));
}

bool Controller::IsControlDown(int control) const
{
    return IsActionDown(RowOf(control));
}

bool Controller::GetAnalog(int kind, float& value) const
{
    const auto held = [&](DrivingControl control) { return IsControlDown(control) ? 1.0f : 0.0f; };
    value = 0.0f;
    switch (kind)
    {
    case ANALOG_ACCELERATE:
        value = held(CONTROL_ACCELERATE);
        return false;
    case ANALOG_BRAKE:
        value = held(CONTROL_BRAKE);
        return false;
    case ANALOG_VECTOR_X:
    case ANALOG_VECTOR_Y:
    {
        const float x = held(CONTROL_STEER_RIGHT) - held(CONTROL_STEER_LEFT);
        const float y = held(CONTROL_FLY_UP) - held(CONTROL_FLY_DOWN);
        value = (kind == ANALOG_VECTOR_X ? x : y) / std::max(1.0f, std::hypot(x, y));
        return true;
    }
    default:
        return false; // keys have no steering angle
    }
}

bool Controller::IsForceWheel() const
{
    const auto says = [&](const char* word) { return name_.find(word) != std::string::npos; };
    return says("Microsoft") && says("SideWinder") && says("Force");
}

void Controller::SelectPreset(int index)
{
    preset_ = index >= 0 && index < static_cast<int>(std::size(kPresets)) ? index : 0;
}

void Controller::SetDefaultBindings()
{
    bindings_ = GetDefaultBindings();
    sensitivity_ = 50;
    deadZone_ = 0;
    saturation_ = 100;
    UpdateBindingNames();
}

const std::string& Controller::GetBindingName(int row) const
{
    static const std::string none;
    return IsRow(row) ? bindingNames_[row] : none;
}

void Controller::UpdateBindingNames()
{
    for (int row = 0; row < CONTROLLER_ROWS; ++row)
        bindingNames_[row] = NameInput(bindings_[row]);
}

std::string Controller::NameInput(const ControllerBinding& binding) const
{
    return NameOf(binding);
}

std::string Controller::ActionMapPath() const
{
    return "Savegame/am" + GuidToHex(guid_) + ".dat";
}

bool Controller::LoadActionMap()
{
    const Bytes bytes = ReadOwnFile(ActionMapPath());
    ActionMapFile file;
    if (bytes.size() != sizeof(file))
        return false;
    std::memcpy(&file, bytes.data(), sizeof(file));
    if (file.version != ActionMapFile::kVersion)
        return false;

    for (int row = 0; row < CONTROLLER_ROWS; ++row)
        if (!IsPossible(file.bindings[row]))
            file.bindings[row] = {row};
    sensitivity_ = file.sensitivity;
    deadZone_ = file.deadZone;
    saturation_ = file.saturation;
    bindings_ = file.bindings;
    UpdateBindingNames();
    return true;
}

bool Controller::SaveActionMap() const
{
    const ActionMapFile file{ActionMapFile::kVersion, sensitivity_, deadZone_, saturation_, bindings_};
    return KCORE::WriteWholeFile(ActionMapPath(), std::as_bytes(std::span(&file, 1)));
}

void Controller::LoadOrMakeActionMap()
{
    if (LoadActionMap())
        return;
    SetDefaultBindings();
    SaveActionMap(); // if the folder is read-only, the player only loses later changes
}

void Controller::BeginCapture(int row)
{
    captureRow_ = IsRow(row) ? row : -1;
}

CaptureState Controller::Bind(int code, BindingKind kind, int rangeStart, int rangeEnd)
{
    ControllerBinding& bound = bindings_[captureRow_];
    bound = {captureRow_, code, kind, static_cast<int16_t>(rangeStart), static_cast<int16_t>(rangeEnd)};
    for (ControllerBinding& other : bindings_)
        if (&other != &bound && other.SameInput(bound))
            other = {other.action};
    UpdateBindingNames();
    EndCapture();
    return CONTROLLER_REMAP_DONE;
}

CaptureState Controller::BindKey(int key)
{
    if (key != KEY_ESCAPE)
        return Bind(key, BINDING_KEY);
    EndCapture();
    return CONTROLLER_REMAP_DONE;
}
