#pragma once

class InGameMessageBox;
class MenuCanvas;
struct MenuRace;

// The start box in split screen. Each player claims a controller by pressing a key on it; the box moves on to
// the viewport of the next player until everybody has one.
void AnswerControllerBox();
void DrawControllerBox(MenuCanvas& canvas, const InGameMessageBox& frame, const MenuRace& race);
