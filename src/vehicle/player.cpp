#include "vehicle/player.h"

#include "core/input_manager.h"
#include "vehicle/car.h"

Player::Player(int index) : index(index) {}

Player::~Player() = default;

const Controller* Player::GetController() const
{
    return GetInputManager()->GetController(controller);
}

// He has no car yet: nothing moves.
void Player::UpdateFrame(int32_t clock, int ms)
{
    raceClock = clock;
    frameMs = ms;
}
void Player::StepUpdate(PhysicsWorld&) {}
void Player::UpdateControls(float) {}
void Player::PostFrameUpdate() {}
void Player::OnEvent(const GameEvent&) {}
bool Player::Respawn(bool)
{
    return false;
}
