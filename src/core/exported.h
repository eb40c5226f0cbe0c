#pragma once

// Found by its name in the program file, which hides all other names.
#define EXPORTED __attribute__((visibility("default")))
