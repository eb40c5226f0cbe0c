#pragma once

struct Material;

// Asks for the controller that is missing (from 0), or for any when it is -1.
void DrawControllerBanner(int missingController, Material* material);
