#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace platform
{
struct GameDeviceInfo
{
    enum class Type
    {
        Joystick,
        Gamepad,
        Wheel,
    };

    std::string name;
    uint16_t vendor = 0; // USB ids
    uint16_t product = 0;
    Type type = Type::Joystick;
    bool hasForces = false;
};

// What an input means in menus by the device's standard layout, whatever it does in a race.
enum MenuInput
{
    MENU_CONFIRM,
    MENU_BACK,
    MENU_EXTRA,
    MENU_INFO,
    MENU_UP,
    MENU_DOWN,
    MENU_LEFT,
    MENU_RIGHT,
    MENU_INPUTS,
};

struct GameDeviceState
{
    static constexpr int kAxes = 8;
    static constexpr int kButtons = 128;
    static constexpr int kFullDeflection = 10000;

    std::array<int, kAxes> axes{}; // either side of 0; a released pedal is at +10000
    std::array<bool, kButtons> buttons{};
    std::array<bool, MENU_INPUTS> menu{};
};

// The inputs needed to drive. A device has a default control for each.
enum class DrivingInput
{
    Steer,
    AccelerateAndBrake, // one axis for both
    Accelerate,
    Brake,
    Handbrake,
    Nitro,
    ChangeView,
    ShiftUp,
    ShiftDown,
    ReverseCamera,
    Reset,
    Pause,
    PlayerList,
};

struct DeviceInput
{
    enum class Kind
    {
        None,
        Axis,
        Button,
    };

    Kind kind = Kind::None;
    int number = 0;
};

// A force feedback effect. Magnitudes, offsets, coefficients, saturations and dead bands go up to 10000;
// larger values are clamped.
struct ForceEffect
{
    enum class Kind
    {
        Spring,
        Damper,
        Constant,
        Sine,
        Square,
        Triangle,
        SawtoothUp,
        SawtoothDown,
    };

    // How an axis reacts to its own position (spring) or speed (damper).
    struct Condition
    {
        int offset = 0;
        int coefficient = 0;
        int saturation = 0;
        int deadBand = 0;
        bool operator==(const Condition&) const = default;
    };

    Kind kind = Kind::Constant;
    std::array<int, 2> direction{1, 0};
    uint32_t durationUs = 0; // 0: until stopped
    std::array<Condition, 2> conditions{};
    int magnitude = 0;
    uint32_t periodUs = 0;
    uint32_t fadeUs = 0;
    bool operator==(const ForceEffect&) const = default;
};

// A wheel, gamepad or joystick. If it is unplugged, the same object works again once it is plugged back in.
class GameDevice
{
public:
    virtual ~GameDevice() = default;

    virtual const GameDeviceInfo& GetInfo() const = 0;
    virtual DeviceInput GetDefaultInput(DrivingInput input) const = 0;
    // The label on the device, "A" or "RT", or "" if unknown. An axis has a name for each direction.
    virtual std::string GetInputName(DeviceInput /*input*/, bool /*isTowardsLow*/) const { return {}; }

    // False while the device is unplugged; the state is then that of an untouched one.
    virtual bool Read(GameDeviceState& state) = 0;

    virtual void SetForceGain(int percent) = 0;
    virtual void SetAutoCenter(bool on) = 0;
    // Starts the effect in this slot, or updates it while it plays. False if the device cannot play it.
    static constexpr int kEffectSlots = 8;
    virtual bool PlayEffect(int slot, const ForceEffect& effect) = 0;
    virtual void StopEffect(int slot) = 0;
};

// Finds connected devices, including those plugged in later.
class GameDeviceFinder
{
public:
    GameDeviceFinder();

    // A device that is not in use yet; null if there is none.
    std::unique_ptr<GameDevice> OpenNext();

private:
    std::shared_ptr<class DeviceSystem> system_;
};

// Opens the devices that are connected now, at most `limit`.
std::vector<std::unique_ptr<GameDevice>> OpenGameDevices(int limit, GameDeviceFinder finder = {});
} // namespace platform
