#pragma once

#include "shapes/prop_mesh.h"

#include <map>
#include <string>

// Equipment for the stunt games, by kind: stones, cards, pins, the fields of a dartboard. The textures are in
// games.dds, from builder/steps/game_textures.cpp.
std::map<std::string, PropMesh> GameProps();

inline constexpr const char* kSuits[] = {"hearts", "clubs", "diamonds", "spades"};
inline constexpr const char* kRanks[] = {"ace",   "two",  "three", "four", "five",  "six", "seven",
                                         "eight", "nine", "ten",   "jack", "queen", "king"};

// The rings of a dartboard, in metres from its centre.
struct DartRing
{
    const char* kind;
    float inner, outer;
};
inline constexpr float kDartBull = 2.0f;
inline constexpr DartRing kDartRings[] = {{"DartInner", kDartBull, 6},
                                          {"DartTriple", 6, 7.5f},
                                          {"DartOuter", 7.5f, 10.2f},
                                          {"DartDouble", 10.2f, 12}};
// Clockwise from the top, as on every board.
inline constexpr int kDartNumbers[] = {20, 1, 18, 4, 13, 6, 10, 15, 2, 17, 3, 19, 7, 16, 8, 11, 14, 9, 12, 5};
// Distance from the board's centre to the origin of the ring's fields.
float MiddleOf(const DartRing& ring);

// The areas of games.dds, in 32nds of its sides: it is twice as wide as high.
namespace game_pictures
{
inline constexpr int kParts = 32;
constexpr PropPicture Card(int suit, int rank)
{
    return {2 * rank, 4 * suit, 2, 4, kParts};
}
constexpr PropPicture HoopNumber(int points) // 1 to 10
{
    return {3 * (points - 1), 16, 3, 6, kParts};
}
constexpr PropPicture Ink(int number) // 0 to 15
{
    return {2 * number, 22, 2, 4, kParts};
}
inline constexpr PropPicture kJoker{26, 0, 2, 4, kParts}, kCardBack{28, 0, 2, 4, kParts},
    kHoopUsed{26, 4, 3, 6, kParts}, kPane{0, 26, 3, 6, kParts}, kFace{3, 26, 3, 6, kParts},
    kShirt{6, 26, 3, 6, kParts}, kTargetDummy{9, 26, 3, 6, kParts};
// The cars' eight colours come first.
inline constexpr PropPicture kBlack = Ink(8), kWhite = Ink(9), kGranite = Ink(10), kWood = Ink(11),
                             kGreen = Ink(12), kRed = Ink(13), kCream = Ink(14), kSkin = Ink(15);
} // namespace game_pictures
