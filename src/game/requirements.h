#pragma once

#include "core/exported.h"

// Whether the machine's graphics are at least as good as the wanted version, such as "4.09.00.0904".
EXPORTED bool CheckDirectXVersionFromRegistry(const char* wantedVersion);

// Asks the player if they are not. False if the program should end.
bool CheckRequirements();
