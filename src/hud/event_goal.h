#pragma once

#include <string>

// For who is about to start: where the event is held, and how it is won.
std::u16string DescribeEvent(int laps);
