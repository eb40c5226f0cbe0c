#pragma once

#include "core/byte_reader.h"
#include "script/class_bind.h"
#include "script/script_binding.h"

#include <array>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

// The ten best results for every race track, derby arena and stunt. Ranks count from 0, the best first; -1
// means the result did not make the table.
class HighScoreManager : public ScriptObject
{
public:
    static constexpr const char* kScriptClass = "HighScoreManager";
    static constexpr int kRanks = 10;
    static constexpr int kRacingTables = 40;
    static constexpr int kDerbyTables = 6;
    static constexpr int kStuntTables = 14;
    static constexpr int32_t kNoTime = 23'021'976; // ms; stored where a table has no time yet

    struct Name
    {
        char16_t units[16] = {}; // at most 15 characters, padded with zeros
    };
    struct RacingScore
    {
        int32_t time = kNoTime;
        int32_t car = 0;
        Name name;
    };
    struct SurvivalDerbyScore
    {
        int32_t time = kNoTime;
        int32_t carsDestroyed = 0;
        int32_t car = 0;
        Name name;
    };
    struct WreckingDerbyScore
    {
        int32_t points = 0;
        int32_t car = 0;
        Name name;
    };
    struct StuntScore
    {
        float score = 0.0f;
        int32_t car = 0;
        Name name;
    };

    HighScoreManager() { Reset(); }
    void Reset();

    // Return the rank; without `insert` the table stays as it is.
    int AddRacingScore(int table, int time, int car, std::u16string_view name, bool insert);
    int AddSurvivalDerbyScore(int table, int time, int carsDestroyed, int car, std::u16string_view name);
    int AddWreckingDerbyScore(int table, int points, int car, std::u16string_view name, bool insert);
    int AddStuntScore(int stunt, float score, int tieBreak, int car, std::u16string_view name, bool insert);

    // Null if there is no such table or rank.
    const RacingScore* GetRacingScore(int table, int rank) const;
    const SurvivalDerbyScore* GetSurvivalDerbyScore(int table, int rank) const;
    const WreckingDerbyScore* GetWreckingDerbyScore(int table, int rank) const;
    const StuntScore* GetStuntScore(int stunt, int rank) const;

    // The tables as stored in the options slot. Both return the block's size, or 0 if it does not fit or is
    // not valid.
    static constexpr size_t kBlockSize = 26'728;
    size_t SaveToBlock(std::span<std::byte> payload) const;
    size_t LoadFromBlock(ByteView payload);
    // Adds the results in a block that another running game has saved.
    void Merge(ByteView payload);

    // -1 if the level has no table.
    int FindRacingTable(int level) const;
    int FindDerbyTable(int level) const;

    // Level numbers of race tracks and derby arenas. A level's index here is that of its table.
    std::vector<int> racingLevels;
    std::vector<int> derbyLevels;

private:
    // The entries of one rank in all tables, as stored in the save slot.
    struct Rank
    {
        std::array<RacingScore, kRacingTables> racing;
        std::array<SurvivalDerbyScore, kDerbyTables> survival;
        std::array<WreckingDerbyScore, kDerbyTables> wrecking;
        std::array<StuntScore, kStuntTables> stunts;
        int32_t tieBreak = 0; // for stone skipping
        int32_t unused = 0;
    };
    static_assert(sizeof(Rank) == 2672);

    void BindToScripts(ScriptState& scripts);

    std::array<Rank, kRanks> ranks_;
    ScriptBinding scripts_{[this](ScriptState& scripts) { BindToScripts(scripts); }};
};

void AcquireHighScoreManager();
void ReleaseHighScoreManager();
HighScoreManager* GetHighScoreManager();
