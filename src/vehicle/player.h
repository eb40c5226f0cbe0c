#pragma once

#include "app/race_records.h"

#include <cstdint>
#include <string>

class Car;
struct GameEvent;

// One participant of an event: who drives, with which car, and from which place.
class Player
{
public:
    // Players count from 1.
    explicit Player(int index) : index(index) {}
    virtual ~Player() = default;

    virtual PlayerType GetType() const { return PLAYERTYPE_LOCAL; }
    // Events of single players; arg is the player's index.
    virtual void OnEvent(const GameEvent&) {}

    const int index;
    std::u16string name;
    int car = 0;
    int carSkin = 0;
    int charType = 0;
    int controller = 0;    // of the input manager
    int startPosition = 0; // from 1
    int viewSlot = -1;     // part of the screen, -1 without one
    uint32_t colour = 0xFFFFFFFF;
    float upgradeLevel = 0.0f; // 0 stock, 1 all that there is
    bool automaticGearbox = true;
    bool started = false;

    Car* vehicle = nullptr;
    bool isDriverOut = false; // thrown out of the car
    bool looksBack = false;
};
