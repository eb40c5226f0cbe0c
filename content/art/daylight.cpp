#include "art/daylight.h"

namespace days
{
const Daylight kEvening{
    .name = "evening",
    .towardsSun = {640, 330, 700},
    .sunlight = {1.2f, 0.95f, 0.62f},
    .horizon = style::kPeach,
    .middle = Mix(style::kLagoon, style::kPaper, 0.35f),
    .overhead = Mix(style::kLagoon, style::kInk, 0.25f),
    .towardsDisc = {640, 330, 700},
    .disc = Mix(style::kPaper, style::kSun, 0.25f),
    .halo = style::kSun,
    .hills = Mix(style::kPine, style::kPeach, 0.36f),
    .farHills = Mix(style::kPine, style::kPeach, 0.72f),
    .haze = Mix(style::kPine, style::kPeach, 0.42f),
    .ground = Mix(style::kPine, style::kPeach, 0.25f),
};

// The clouds open, and all is wet and grey.
const Daylight kAfterRain{
    .name = "afterrain",
    .towardsSun = {-620, 520, -300},
    .sunlight = {0.66f, 0.66f, 0.62f},
    .horizon = Mix(style::kPaper, style::kSteel, 0.25f),
    .middle = Mix(style::kSteel, style::kPaper, 0.4f),
    .overhead = Mix(style::kSteel, style::kInk, 0.2f),
    .towardsDisc = {-620, 520, -300},
    .disc = Mix(style::kPaper, Hex(0xffffff), 0.5f),
    .halo = style::kPaper,
    .glow = 0.7f,
    .clear = 0.4f,
    .clouds = Mix(style::kPaper, style::kSteel, 0.2f),
    .cloudsNearSun = Mix(style::kSteel, style::kPaper, 0.3f),
    .hills = Mix(style::kPine, style::kSteel, 0.5f),
    .farHills = Mix(style::kSteel, style::kPaper, 0.3f),
    .haze = Mix(Mix(style::kPine, style::kSteel, 0.6f), style::kPaper, 0.2f),
    .ground = Mix(style::kPine, style::kSteel, 0.4f),
    .leaves = {0.78f, 0.84f, 0.98f},
};

const Daylight kNoon{
    .name = "noon",
    .towardsSun = {340, 900, 260},
    .sunlight = {0.92f, 0.86f, 0.74f},
    .horizon = Mix(style::kPaper, style::kPeach, 0.3f),
    .middle = Mix(Hex(0x2f6fd0), style::kPaper, 0.45f),
    .overhead = Mix(Hex(0x2f6fd0), style::kLagoon, 0.2f),
    .towardsDisc = {340, 900, 260},
    .disc = Hex(0xffffff),
    .halo = style::kPaper,
    .clear = 0.6f,
    .clouds = Hex(0xffffff),
    .cloudsNearSun = style::kPaper,
    .hills = Mix(style::kEarth, style::kSignal, 0.25f),
    .farHills = Mix(style::kEarth, style::kPeach, 0.55f),
    .haze = Mix(style::kPeach, style::kEarth, 0.25f),
    .ground = Mix(style::kPeach, style::kEarth, 0.4f),
};

// Meadows as one sees them from afar, so that the land does not end in a sea.
constexpr Colour kMeadow = Mix(Mix(style::kPine, style::kLagoon, 0.3f), style::kSun, 0.27f);

// The sun stands behind who drives north, and everything before him shines.
const Daylight kMorning{
    .name = "morning",
    .towardsSun = {-500, 620, -640},
    .sunlight = {0.98f, 0.88f, 0.7f},
    .horizon = Mix(style::kPaper, style::kPeach, 0.45f),
    .middle = Mix(Hex(0x3fa0d8), style::kPaper, 0.4f),
    .overhead = Mix(Hex(0x2f6fd0), style::kLagoon, 0.35f),
    .towardsDisc = {-500, 620, -640},
    .disc = Hex(0xffffff),
    .halo = style::kPaper,
    .clear = 0.5f,
    .clouds = Hex(0xffffff),
    .cloudsNearSun = style::kPaper,
    .hills = Mix(style::kPine, kMeadow, 0.6f),
    .farHills = Mix(Mix(kMeadow, style::kLagoon, 0.3f), style::kPaper, 0.42f),
    .haze = Mix(kMeadow, style::kPaper, 0.2f),
    .ground = Mix(style::kPine, style::kPaper, 0.5f),
};

// Lamps on masts light the track. Behind the hills there is still some red.
const Daylight kNight{
    .name = "night",
    .towardsSun = {260, 800, 180},
    .sunlight = {1.0f, 0.98f, 0.9f},
    .horizon = Mix(style::kSignal, style::kInk, 0.5f),
    .middle = Mix(style::kInk, Hex(0x2f3f8a), 0.55f),
    .overhead = Mix(style::kInk, Hex(0x10142e), 0.6f),
    .towardsDisc = {-560, 330, 620},
    .disc = Mix(style::kPaper, Hex(0xffffff), 0.3f),
    .halo = Mix(style::kSteel, style::kInk, 0.3f),
    .glow = 0.12f,
    .rays = 0.0f,
    .clear = 0.55f,
    .clouds = Mix(style::kInk, style::kSteel, 0.35f),
    .cloudsNearSun = Mix(style::kInk, style::kSignal, 0.3f),
    .stars = 1.0f,
    .hills = Mix(style::kInk, style::kPine, 0.3f),
    .farHills = Mix(style::kInk, style::kSignal, 0.2f),
    .haze = Mix(style::kInk, style::kPine, 0.35f),
    .ground = Mix(style::kInk, style::kPine, 0.3f),
    .leaves = {0.3f, 0.36f, 0.52f},
};

std::span<const Daylight* const> All()
{
    static constexpr const Daylight* kAll[] = {&kEvening, &kAfterRain, &kNoon, &kMorning, &kNight};
    return kAll;
}
} // namespace days
