#pragma once

#include "core/mapped_property.h"
#include "core/maths.h"
#include "render/text_effects.h"

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

struct HudFrame;

// How long what stands there, in ms, and how far before the line the time of the running lap appears.
struct BannersLook
{
    BannersLook();

    int bonusMessageTime = 0;
    int raceLapTime = 0;
    float raceLapDistance = 0.0f;
    float raceInfoYOffset = 0.0f;
    int derbyTimeLeftTime = 0;

private:
    MappedTable table_;
};

// What appears between the bars of a display: warnings, lap times, messages, the time that is left.
class Banners
{
public:
    enum Kind
    {
        NONE,
        WAY_BACK, // the reset key helps
        OFF_COURSE,
        WRONG_WAY,
        LAP_TIME,
        MESSAGE,
        UNUSED_NITRO, // to who has not used it yet
        TIME_LEFT,
        ROUND_OVER, // of a stunt
        KINDS,
    };
    enum LapRecord
    {
        RUNNING_LAP,
        FINISHED_LAP,
        FASTEST_LAP,
        TRACK_RECORD,
    };

    explicit Banners(TextEffectList& effects)
        : recordEffect_(effects), titleEffect_(effects), textEffect_(effects)
    {
    }

    void Clear();
    void ShowMessage(std::u16string_view title, std::u16string_view text, int32_t time, bool isNumber,
                     float scale);
    void ShowLap(LapRecord record, int lapMs, int32_t time);

    // Moves on to what is to be shown now. Gives how visible the texts of both rows are.
    std::array<float, 2> Update(const HudFrame& frame);
    void Draw(const HudFrame& frame, float textWidth);

    bool isLocked = false; // the last message stays the last

private:
    Kind Choose(const HudFrame& frame);
    bool ForgetsNitro(const HudFrame& frame);
    bool HasText(int kind, int row) const;
    void DrawLapTime(const HudFrame& frame, float opacity);
    void DrawMessage(const HudFrame& frame, float opacity, float textWidth);
    void DrawTimeLeft(const HudFrame& frame, float opacity);

    std::array<float, KINDS> opacity_{};

    LapRecord record_ = RUNNING_LAP;
    int lapMs_ = 0;        // as shown: it stands while the banner fades behind the line
    int32_t lapStart_ = 0; // race clock; 0: never shown
    TextEffectSlot recordEffect_;

    float mostNitro_ = 0.0f; // so far; below it he has used some
    bool hasUsedNitro_ = false;
    int enoughMs_ = 0;

    std::u16string title_, text_;
    bool isNumber_ = true;
    float textScale_ = 1.0f;
    int32_t messageStart_ = 0;
    TextEffectSlot titleEffect_, textEffect_;
};

// Minutes, seconds and hundredths: 1'23''45, and 00:03:72 for what is left.
class ShortText;
ShortText LapTimeText(int ms);
ShortText TimeLeftText(int ms);
