#pragma once

#include "core/exported.h"

// Whether the machine draws at least as well as the wanted version, "4.09.00.0904".
EXPORTED bool CheckDirectXVersionFromRegistry(const char* wantedVersion);

// Asks the player when it does not. False when the program is to end.
bool CheckRequirements();
