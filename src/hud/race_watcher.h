#pragma once

#include <functional>
#include <memory>
#include <span>

class CameraEntry;
class Player;

// For who watches a race instead of driving: how a view shows it.

// Out of the car's cameras, then from the track, then the first of the car's again.
void ShowNextCamera(CameraEntry& view);
// The next car, or with a step of -1 the one before, of those who may be seen.
void ShowNextPlayer(CameraEntry& view, std::span<const std::unique_ptr<Player>> players, int step,
                    const std::function<bool(const Player&)>& maySee = {});
