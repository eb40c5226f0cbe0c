#pragma once

#include <string>

// How to win the current event, for the start box. Empty for stunts, which have DescribeStunt.
std::u16string DescribeGoal(int laps);
