#pragma once

#include <string>

class Controller;

// How to drive with what a player has in his hands, or how to be thrown, by the keys that he has bound: two
// lines.
std::u16string DescribeDriving(const Controller& controller);
std::u16string DescribeThrowing(const Controller& controller);
