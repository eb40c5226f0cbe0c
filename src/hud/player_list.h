#pragma once

#include "core/mapped_property.h"
#include "core/maths.h"

#include <array>

class SpriteSheet;
struct HudFrame;
struct HudRace;

// Rows of names.
struct ListLook
{
    ListLook();

    Vector2 playerListOffset;
    float playerListNameYSize = 0.0f;
    float playerListYExtra = 0.0f;

    SpriteSheet* listIcon = nullptr;

private:
    MappedTable table_;
};

// Everybody's names in race order. Names slide past each other as drivers overtake.
class PlayerList
{
public:
    void Reset(const HudRace& race);
    // Rows move closer together if there is less room.
    void Draw(const HudFrame& frame, Vector2 place, float room);

    bool isOpen = false; // kept from race to race

private:
    struct Row
    {
        int player = 0;
        float place = 0.0f; // the row where the name is displayed, from 1
    };

    void Move(const HudFrame& frame);
    static void WriteNumbers(const HudFrame& frame, Vector2 first, float rowHeight);
    void WriteNames(const HudFrame& frame, Vector2 first, float rowHeight) const;

    std::array<Row, 8> rows_;
    float visible_ = 0.0f; // 0 to 1: slides in from the left
    float width_ = 0.0f;   // of the longest name; 0 until measured
};
