#pragma once

#include <string_view>

struct Material;

// Asks for this player's controller, or for any controller if the name is empty.
void DrawControllerBanner(std::u16string_view player, Material* material);
