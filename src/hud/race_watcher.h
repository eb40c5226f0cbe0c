#pragma once

#include <functional>
#include <memory>
#include <span>

class CameraEntry;
class Player;

// Camera controls for watching a race instead of driving in it.

// Cycles through the car's cameras and the trackside one.
void ShowNextCamera(CameraEntry& view);
// The next car that may be shown, or the previous one with a `step` of -1.
void ShowNextPlayer(CameraEntry& view, std::span<const std::unique_ptr<Player>> players, int step,
                    const std::function<bool(const Player&)>& maySee = {});
