#pragma once

#include <string>

// How the running event is won, for who is about to start; empty for stunts: see DescribeStunt.
std::u16string DescribeGoal(int laps);
