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

// What a device's own layout means in menus, whatever its buttons do in a race.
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

    std::array<int, kAxes> axes{}; // to both sides of 0; a pedal that nobody touches is at +10000
    std::array<bool, kButtons> buttons{};
    std::array<bool, MENU_INPUTS> menu{};
};

// What a driver needs, and an input of the device that its makers meant for it.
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

// A force that the player feels. Magnitudes, offsets, coefficients, saturations and
// dead bands run to 10000; larger ones are cut there.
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

    // How an axis answers to its own position (spring) or speed (damper).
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
    uint32_t durationUs = 0; // 0: until it is stopped
    std::array<Condition, 2> conditions{};
    int magnitude = 0;
    uint32_t periodUs = 0;
    uint32_t fadeUs = 0;
    bool operator==(const ForceEffect&) const = default;
};

// A wheel, game pad or joystick. One that is pulled out stays this object, and works
// again when it is plugged in.
class GameDevice
{
public:
    virtual ~GameDevice() = default;

    virtual const GameDeviceInfo& GetInfo() const = 0;
    virtual DeviceInput GetDefaultInput(DrivingInput input) const = 0;
    // What stands on it: "A", "RT"; empty when that is not known. An axis has a name for each way.
    virtual std::string GetInputName(DeviceInput /*input*/, bool /*isTowardsLow*/) const { return {}; }

    // False while the device is pulled out: the state is then that of an untouched one.
    virtual bool Read(GameDeviceState& state) = 0;

    virtual void SetForceGain(int percent) = 0;
    virtual void SetAutoCenter(bool on) = 0;
    // Starts the effect of this slot, or changes it while it plays. False when the device cannot.
    static constexpr int kEffectSlots = 8;
    virtual bool PlayEffect(int slot, const ForceEffect& effect) = 0;
    virtual void StopEffect(int slot) = 0;
};

// Finds the devices that are plugged in, also those that come later.
class GameDeviceFinder
{
public:
    GameDeviceFinder();

    // One that nobody has opened yet; null when there is none.
    std::unique_ptr<GameDevice> OpenNext();

private:
    std::shared_ptr<class DeviceSystem> system_;
};

// Those that are plugged in now, at most `limit`.
std::vector<std::unique_ptr<GameDevice>> OpenGameDevices(int limit, GameDeviceFinder finder = {});
} // namespace platform
