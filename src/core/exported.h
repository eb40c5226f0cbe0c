#pragma once

// Exports the name from the program file, which hides all others.
#define EXPORTED __attribute__((visibility("default")))
