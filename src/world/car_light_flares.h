#pragma once

#include "world/car_light_flare.h"

#include <span>

class CameraNode;
class Texture;

// Those of all cars in the world. A flare leaves the list before it ends.
namespace CarLightFlares
{
constexpr int kMaxDrawn = 128; // the first ones

void Add(const CarLightFlare& flare);
void Remove(const CarLightFlare& flare);
std::span<const CarLightFlare* const> All();
// data/cars/shared/flares.tga, from when a race is entered until its end. They shine so much more at night.
void SetTexture(Texture* texture, float strength = 1.0f);
void Draw(const CameraNode& camera);
} // namespace CarLightFlares
