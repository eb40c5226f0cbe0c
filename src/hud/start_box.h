#pragma once

#include "hud/in_game_message_box.h"

#include <string>

class GameMode;
struct MenuRace;

// The box before the start: what counts, how to drive, and the keys that start or leave.
// `goal` may be empty: then the rules describe it.
InGameMessageBox::Message DescribeStart(const MenuRace& race, const std::u16string& goal);
void AnswerStartBox(const GameMode& mode);

// How to drive, or to throw, with the keys or buttons of a controller.
std::u16string DescribeControls(int controller);
// The line of keys: one leaves, one does what the phrase says.
std::u16string DescribeStartKeys(int phrase, bool mayLeave = true);
