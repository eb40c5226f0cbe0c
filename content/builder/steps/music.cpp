// Two pieces for a band that has more petrol than lessons, and the lists that play them.
#include "builder/data_set.h"
#include "synth/band.h"
#include "writers/ogg_writer.h"

namespace
{
constexpr Groove kStomp = {"X..x..X.x.X.....", "....X.......X...", "X.x.X.x.X.x.X.o."};
constexpr Groove kOpenStomp = {"X.....X.X.X.....", "....X.......X...", "o...o...o...o..."};
constexpr Groove kCountIn = {"X.......X.......", "................", "X...X...X...X.x."};
constexpr Groove kTribal = {"X..X..X.X..X..X.", "............X...", "................"};

constexpr Groove kPunk = {"X.....X.X.X.....", "....X.......X...", "X.x.X.x.X.x.X.x."};
constexpr Groove kBlast = {"X.X.X.X.X.X.X.X.", "....X.......X...", "o...o...o...o..."};
constexpr Groove kHalfTime = {"X.....X...X.....", "........X.......", "o...o...o...o..."};

// The title's music: a slow swagger in E.
std::vector<Section> RustParade()
{
    constexpr std::string_view kRiff = "0 0m 3 0m 5 6 5 3 | 0 0m 0m 3 - 2 0 -";
    constexpr std::string_view kChorus =
        "0 - 0 0 - 0 0m 0m | 3 - 3 3 - 3 3m 3m | 5 - 5 5 - 5 5m 5m | 8 - 8 - 10 - 10 - |"
        " 0 - 0 0 - 0 0m 0m | 3 - 3 3 - 3 3m 3m | 8 - 8 8 - 8 8m 8m | 7 - 7 7 - 7 7 7";
    constexpr std::string_view kMelody =
        "E5 - - D5 - B4 - - | D5 - B4 - A4 - G4 - | A4 - - B4 - A4 G4 - | G4 - - - F#4 - - - |"
        " E5 - - G5 - E5 - D5 | D5 - - B4 - D5 - - | C5 - B4 - A4 - G4 - | B4 - - - - - - -";
    return {
        {2, kCountIn, kRiff, "", false, false, false},
        {2, kCountIn, kRiff, "", true, true, true},
        {8, kStomp, kRiff, ""},
        {8, kOpenStomp, kChorus, kMelody},
        {4, kStomp, kRiff, ""},
        {4, kTribal, "0 - - - 0 - 3 - | 0 - - - 6 - 5 -", "", true, true, true},
        {8, kOpenStomp, kChorus, kMelody},
    };
}

// For races: fast, and never far from the open string.
std::vector<Section> GravelTeeth()
{
    constexpr std::string_view kRiff = "0m 0m 3 0m 0m 5 0m 3 | 0m 0m 6 5 3 5 3 1";
    constexpr std::string_view kChorus =
        "0 0 0 0 0 0 0 0 | 8 8 8 8 8 8 8 8 | 3 3 3 3 3 3 3 3 | 10 10 10 10 10 10 11 11";
    constexpr std::string_view kMelody =
        "B4 - - B4 - A4 G4 - | E4 - - E4 - G4 A4 - | B4 - - B4 - D5 B4 - | A4 - - - F#4 - A4 - |"
        " E5 - - E5 - D5 B4 - | C5 - - B4 - A4 G4 - | D5 - - D5 - B4 D5 - | F#5 - - - D5 - A4 -";
    constexpr std::string_view kBreak =
        "0 - - - - - 1 - | 0 - - - 6 - 5 - | 0 - - - - - 1 - | 3 - - - 2 - 1 -";
    return {
        {4, kCountIn, kRiff, "", true, true, false},
        {8, kPunk, kRiff, ""},
        {8, kBlast, kChorus, kMelody},
        {8, kPunk, kRiff, ""},
        {8, kHalfTime, kBreak, ""},
        {16, kBlast, kChorus, kMelody},
    };
}
} // namespace

void MakeFiles(DataSet& files)
{
    files.Add("data/music/rust_parade.ogg", WriteOgg(PlaySong(RustParade(), 112.0f, 11)), Packing::Stored);
    files.Add("data/music/gravel_teeth.ogg", WriteOgg(PlaySong(GravelTeeth(), 176.0f, 23)), Packing::Stored);
}
