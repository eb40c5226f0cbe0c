#pragma once

#include <memory>
#include <vector>

class Player;
struct AIProfile;
struct RaceEvent;

// Creates every driver in the event, in the order of their records.
std::vector<std::unique_ptr<Player>> CreatePlayers(const RaceEvent& event);

// The profile of the computer driver in this record.
AIProfile ReadDriverProfile(const RaceEvent& event, int record);

// The gamepad that was just used. Next to a keyboard, the device chosen in the options as long as it is
// connected, else the keyboard.
int GetChosenController();
