#include "synth/songs.h"

#include "synth/band.h"

namespace songs
{
namespace
{
constexpr Groove kCountIn = {"X.......X.......", "................", "X...X...X...X.x."};
constexpr Groove kStomp = {"X..x..X.x.X.....", "....X.......X...", "X.x.X.x.X.x.X.o."};
constexpr Groove kOpenStomp = {"X.....X.X.X.....", "....X.......X...", "o...o...o...o..."};
constexpr Groove kTribal = {"X..X..X.X..X..X.", "............X...", "................"};
constexpr Groove kPunk = {"X.....X.X.X.....", "....X.......X...", "X.x.X.x.X.x.X.x."};
constexpr Groove kBlast = {"X.X.X.X.X.X.X.X.", "....X.......X...", "o...o...o...o..."};
constexpr Groove kHalfTime = {"X.....X...X.....", "........X.......", "o...o...o...o..."};

constexpr Groove kLastBeat = {"X...............", "X...............", "................"};

constexpr std::string_view kGravelRiff = "0m 0m 3 0m 0m 5 0m 3 | 0m 0m 6 5 3 5 3 1";
constexpr std::string_view kGravelBreak =
    "0 - - - - - 1 - | 0 - - - 6 - 5 - | 0 - - - - - 1 - | 3 - - - 2 - 1 -";
constexpr std::string_view kGravelChorus =
    "0 0 0 0 0 0 0 0 | 8 8 8 8 8 8 8 8 | 3 3 3 3 3 3 3 3 | 10 10 10 10 10 10 11 11";
constexpr std::string_view kGravelMelody =
    "B4 - - B4 - A4 G4 - | E4 - - E4 - G4 A4 - | B4 - - B4 - D5 B4 - | A4 - - - F#4 - A4 - |"
    " E5 - - E5 - D5 B4 - | C5 - - B4 - A4 G4 - | D5 - - D5 - B4 D5 - | F#5 - - - D5 - A4 -";

// Four bars for bass and hi-hat, in which the ears get a pause.
Section Rest(std::string_view riff)
{
    constexpr Groove kAlone = {"X...............", "................", "x...x...x...x..."};
    return {.bars = 4, .groove = kAlone, .riff = riff, .crash = false, .fill = false, .guitars = false};
}
} // namespace

Sound RustParade()
{
    constexpr std::string_view kRiff = "0 0m 3 0m 5 6 5 3 | 0 0m 0m 3 - 2 0 -";
    constexpr std::string_view kChorus =
        "0 - 0 0 - 0 0m 0m | 3 - 3 3 - 3 3m 3m | 5 - 5 5 - 5 5m 5m | 8 - 8 - 10 - 10 - |"
        " 0 - 0 0 - 0 0m 0m | 3 - 3 3 - 3 3m 3m | 8 - 8 8 - 8 8m 8m | 7 - 7 7 - 7 7 7";
    constexpr std::string_view kMelody =
        "E5 - - D5 - B4 - - | D5 - B4 - A4 - G4 - | A4 - - B4 - A4 G4 - | G4 - - - F#4 - - - |"
        " E5 - - G5 - E5 - D5 | D5 - - B4 - D5 - - | C5 - B4 - A4 - G4 - | B4 - - - - - - -";
    constexpr std::string_view kBridge = "0 - - - 0 - 3 - | 0 - - - 6 - 5 -";
    return PlaySong(
        {
            {.bars = 2, .groove = kCountIn, .riff = kRiff, .crash = false, .fill = false, .bass = false},
            {.bars = 2, .groove = kCountIn, .riff = kRiff},
            {.bars = 8, .groove = kStomp, .riff = kRiff},
            {.bars = 8, .groove = kOpenStomp, .riff = kChorus, .melody = kMelody},
            {.bars = 4, .groove = kStomp, .riff = kRiff},
            Rest(kBridge),
            {.bars = 4, .groove = kTribal, .riff = kBridge},
            {.bars = 8, .groove = kOpenStomp, .riff = kChorus, .melody = kMelody},
        },
        112.0f, 11);
}

Sound GravelTeeth()
{
    return PlaySong(
        {
            {.bars = 4, .groove = kCountIn, .riff = kGravelRiff, .bass = false},
            {.bars = 8, .groove = kPunk, .riff = kGravelRiff},
            {.bars = 8, .groove = kBlast, .riff = kGravelChorus, .melody = kGravelMelody},
            {.bars = 8, .groove = kPunk, .riff = kGravelRiff},
            Rest(kGravelBreak),
            {.bars = 4, .groove = kHalfTime, .riff = kGravelBreak},
            {.bars = 16, .groove = kBlast, .riff = kGravelChorus, .melody = kGravelMelody},
        },
        kGravelBeatsPerMinute, 23);
}

Sound GravelTrailer()
{
    return PlaySong(
        {
            {.bars = 4, .groove = kCountIn, .riff = kGravelRiff},
            {.bars = 4, .groove = kPunk, .riff = kGravelRiff},
            {.bars = 4, .groove = kHalfTime, .riff = kGravelBreak},
            {.bars = 4, .groove = kBlast, .riff = kGravelChorus, .melody = kGravelMelody, .fill = false},
        },
        kGravelBeatsPerMinute, 29);
}

Sound PodiumTune()
{
    Sound tune = PlaySong(
        {
            {.bars = 2,
             .groove = kPunk,
             .riff = "7 . 7 7 12 - - - | 5 - 5 5 7 - 7 7",
             .melody = "B4 . B4 B4 E5 - - - | C#5 - E5 C#5 D#5 - F#5 -"},
            {.bars = 2,
             .groove = kLastBeat,
             .riff = "12 - - - - - - - | - - - - - - - -",
             .melody = "G#5 - - F#5 G#5 - B5 - | - - - - - - - -",
             .fill = false},
        },
        160.0f, 37);
    const size_t fading = tune.samples.size() / 3;
    for (size_t i = 0; i < fading; ++i)
        tune.samples[tune.samples.size() - 1 - i] *= static_cast<float>(i) / static_cast<float>(fading);
    return tune;
}
} // namespace songs
