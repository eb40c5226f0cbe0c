#pragma once

#include <string_view>

struct Material;

// Asks for the controller of this player, or for any when he has no name.
void DrawControllerBanner(std::u16string_view player, Material* material);
