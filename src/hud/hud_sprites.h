#pragma once

#include <array>

class SpriteSheet;

// The pictures of all displays. They belong to the registry of sheets, like those of the menus.
struct HudSprites
{
    // `rules` are the GameRules in force; what they do not show is not loaded.
    HudSprites(int rules, bool splitScreen);

    // Bars: the pieces of the left, the middle and the right one
    SpriteSheet *leftBar = nullptr, *leftBarEnd = nullptr;
    SpriteSheet *middleBarBegin = nullptr, *middleBar = nullptr, *middleBarEnd = nullptr;
    SpriteSheet* rightBarBegin = nullptr;

    SpriteSheet *meter = nullptr, *needle = nullptr, *kph = nullptr, *mph = nullptr;
    SpriteSheet *nitro = nullptr, *nitroGlow = nullptr, *flame = nullptr, *nitroText = nullptr;
    SpriteSheet *nitroBarBack = nullptr, *nitroBar = nullptr;
    SpriteSheet *bonusIcon = nullptr, *bonusGlow = nullptr, *listIcon = nullptr;

    static constexpr int kPlayerFace = 7;
    std::array<SpriteSheet*, 8> faces{};
    SpriteSheet *facePlate = nullptr, *namePlate = nullptr;
    SpriteSheet *healthBack = nullptr, *health = nullptr, *healthGlow = nullptr;
    SpriteSheet* derbyMark = nullptr;

    SpriteSheet *stuntMeter = nullptr, *stuntNeedle = nullptr, *stuntBase = nullptr, *stuntColour = nullptr;
    SpriteSheet *stuntNumbers = nullptr, *stuntNumbersDark = nullptr;
    std::array<SpriteSheet*, 4> arrows{}, litArrows{}; // up, right, down, left
    SpriteSheet *pinDown = nullptr, *pin = nullptr;
    SpriteSheet *house = nullptr, *stone = nullptr;
    SpriteSheet *goal = nullptr, *goalie = nullptr, *currentHit = nullptr, *previousHit = nullptr;
    SpriteSheet *noCard = nullptr, *card = nullptr, *cardGlow = nullptr, *suit = nullptr,
                *cardValue = nullptr;
    SpriteSheet *dartboard = nullptr, *dartRing = nullptr, *dartTarget = nullptr, *dartGlow = nullptr;

private:
    // The files name more than is drawn.
    SpriteSheet* unused_ = nullptr;
};
