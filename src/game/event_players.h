#pragma once

#include <memory>
#include <vector>

class Player;
struct AIProfile;
struct RaceEvent;

// Everybody who drives in the event, in the order of their records.
std::vector<std::unique_ptr<Player>> CreatePlayers(const RaceEvent& event);

// The computer driver who has this record.
AIProfile ReadDriverProfile(const RaceEvent& event, int record);

// The game pad that he has just used; beside a keyboard his own choice while it is plugged in, else the
// keyboard.
int GetChosenController();
