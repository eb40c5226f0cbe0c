#pragma once

#include <string>

class Controller;

// Two lines that explain how to drive, or how to launch the driver, with the keys bound on this controller.
std::u16string DescribeDriving(const Controller& controller);
std::u16string DescribeThrowing(const Controller& controller);

// The hint for a stuck car.
std::u16string DescribeReset(const Controller& controller);
