#pragma once

#include "world/car_light_flare.h"

#include <span>

class CameraNode;
class Texture;

// The flares of all cars in the world. Remove a flare from the list before destroying it.
namespace CarLightFlares
{
constexpr int kMaxDrawn = 128; // any further ones are left out

void Add(const CarLightFlare& flare);
void Remove(const CarLightFlare& flare);
std::span<const CarLightFlare* const> All();
// data/cars/shared/flares.tga, set while a race is loaded. The strength is higher at night.
void SetTexture(Texture* texture, float strength = 1.0f);
void Draw(const CameraNode& camera);
} // namespace CarLightFlares
