#pragma once

#include "core/controller.h"
#include "core/force_feedback.h"
#include "platform/game_device.h"

#include <memory>

class KeyboardController;

// A wheel, gamepad or joystick. It also passes on the keyboard, so that its player can use both.
class DirectInputController : public Controller
{
public:
    DirectInputController(const KeyboardController& keyboard, std::unique_ptr<platform::GameDevice> device);

    void Start() override;
    void Stop() override;
    void Poll() override;
    void Refresh() override;
    void EndFrame() override;
    void OnModeChanged(int mode) override;

    // Only for this device: the keyboard handles menus itself.
    bool IsMenuActionPressed(int row) const override;
    bool IsMenuActionDown(int row) const override;
    bool IsActionPressed(int row) const override;
    bool IsActionDown(int row) const override;
    bool GetAnalog(int kind, float& value) const override;

    void SetDefaultBindings() override;
    void BeginCapture(int row) override;
    CaptureState Capture() override;

    ForceFeedback* GetForceFeedback() override { return forcesActive_ ? &forces_ : nullptr; }

protected:
    // Uses the label on the device, if known.
    std::string NameInput(const ControllerBinding& binding) const override;

private:
    bool ReadDevice();
    // 0 to 1 within the row's range; outside that, below 0 or above 1
    float GetBindingValue(int row) const;
    float GetPedal(int row) const;
    float GetSteeringSide(int row) const;
    float GetSteering() const;      // -1 is full left
    float Shape(float value) const; // applies the player's sensitivity
    bool AnswersForKeyboard(int row) const;
    int GetOwnKey(int row) const;
    bool IsOwnInputPressed(int row) const;
    bool IsOwnInputDown(int row) const;
    bool IsAxis(int row) const { return bindings_[row].kind == BINDING_AXIS; }
    CaptureState CaptureAxis();

    const KeyboardController& keyboard_;
    std::unique_ptr<platform::GameDevice> device_;
    ForceFeedback forces_;
    bool forcesActive_ = false;
    int mode_ = 0;
    platform::GameDeviceState state_;
    platform::GameDeviceState previous_;
    platform::GameDeviceState captureStart_;
    bool captureStartedAgain_ = false;
    std::array<bool, CONTROLLER_ROWS> axisDown_{};
    std::array<bool, CONTROLLER_ROWS> axisPressed_{};
    std::array<bool, platform::MENU_INPUTS> menuDown_{};
    std::array<bool, platform::MENU_INPUTS> menuPressed_{};
};
