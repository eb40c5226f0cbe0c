#include "app/race_records.h"

#include <string>

namespace
{
const MappedProperty kPreRaceRows[] = {
    Mapped("Mode", &PreRace::mode),
    Mapped("Rules", &PreRace::rules),
    Mapped("DerbyType", &PreRace::derbyType),
    Mapped("Class", &PreRace::raceClass),
    Mapped("Cup", &PreRace::cup),
    Mapped("Event", &PreRace::event),
    Mapped("CupChoice", &PreRace::cupChoice),
    Mapped("Level", &PreRace::level),
    Mapped("Weather", &PreRace::weather),
    Mapped("Laps", &PreRace::laps),
    Mapped("Car", &PreRace::car),
    Mapped("CarSkin", &PreRace::carSkin),
    Mapped("NumPlayers", &PreRace::numPlayers),
    Mapped("NumHunters", &PreRace::numHunters),
    Mapped("UploadResults", &PreRace::uploadResults),
    Mapped("MenuData", &PreRace::menuData),
    Mapped("NitroMultiplier", &PreRace::nitroMultiplier),
    Mapped("DamageMultiplier", &PreRace::damageMultiplier),
    kMappedEnd,
};

const MappedProperty kPostRaceRows[] = {
    Mapped("Result", &PostRace::result),
    Mapped("PlayerPosition", &PostRace::playerPosition),
    Mapped("PlayerVisualPosition", &PostRace::playerVisualPosition),
    Mapped("FinishTime", &PostRace::finishTime),
    Mapped("FastestLapTime", &PostRace::fastestLapTime),
    Mapped("BestWreckerId", &PostRace::bestWreckerId),
    Mapped("BlastMasterId", &PostRace::blastMasterId),
    Mapped("FastestLapId", &PostRace::fastestLapId),
    Mapped("DareDevilId", &PostRace::dareDevilId),
    Mapped("DerbyDamagePoints", &PostRace::derbyDamagePoints),
    Mapped("DerbyWreckPoints", &PostRace::derbyWreckPoints),
    Mapped("DerbyRankPoints", &PostRace::derbyRankPoints),
    Mapped("StuntFinalScore", &PostRace::stuntFinalScore),
    kMappedEnd,
};

const MappedProperty kPlayerInfoRows[] = {
    Mapped("Name", &PlayerInfo::name),
    Mapped("Car", &PlayerInfo::car),
    Mapped("CarSkin", &PlayerInfo::carSkin),
    Mapped("CarUpgrades", &PlayerInfo::carUpgrades),
    Mapped("Type", &PlayerInfo::type),
    Mapped("Controller", &PlayerInfo::controller),
    Mapped("CharType", &PlayerInfo::charType),
    Mapped("PeerId", &PlayerInfo::peerId),
    Mapped("NetworkId", &PlayerInfo::networkId),
    Mapped("Primary", &PlayerInfo::primary),
    kMappedEnd,
};

const MappedProperty kAwardsRows[] = {
    Mapped("AwardCar", &Awards::awardCar),
    Mapped("NumUnlockCar", &Awards::numUnlockCar),
    Mapped("UnlockCar", &Awards::unlockCar),
    Mapped("UnlockClass", &Awards::unlockClass),
    Mapped("UnlockSubClass", &Awards::unlockSubClass),
    Mapped("UnlockEvent", &Awards::unlockEvent),
    Mapped("UnlockProfile", &Awards::unlockProfile),
    Mapped("UnlockFinals", &Awards::unlockFinals),
    Mapped("FinalCompleted", &Awards::finalCompleted),
    Mapped("OMGGameCompletedGratzDING", &Awards::gameCompleted),
    Mapped("RaceWinnings", &Awards::raceWinnings),
    Mapped("CupWinnings", &Awards::cupWinnings),
    Mapped("ClassWinnings", &Awards::classWinnings),
    Mapped("SubClassWinnings", &Awards::subClassWinnings),
    Mapped("CrashWinnings", &Awards::crashWinnings),
    Mapped("SuperFlip", &Awards::superFlip),
    Mapped("Whammo", &Awards::whammo),
    Mapped("PowerHit", &Awards::powerHit),
    Mapped("BlastOut", &Awards::blastOut),
    Mapped("Wrecked", &Awards::wrecked),
    Mapped("Ragdolled", &Awards::ragdolled),
    Mapped("BigAir", &Awards::bigAir),
    Mapped("NumSuperFlip", &Awards::numSuperFlip),
    Mapped("NumWhammo", &Awards::numWhammo),
    Mapped("NumPowerHit", &Awards::numPowerHit),
    Mapped("NumBlastOut", &Awards::numBlastOut),
    Mapped("NumWrecked", &Awards::numWrecked),
    Mapped("NumRagdolled", &Awards::numRagdolled),
    Mapped("NumBigAir", &Awards::numBigAir),
    Mapped("BestWrecker", &Awards::bestWrecker),
    Mapped("BlastMaster", &Awards::blastMaster),
    Mapped("FastestLap", &Awards::fastestLap),
    Mapped("DareDevil", &Awards::dareDevil),
    Mapped("TotalCashAwarded", &Awards::totalCashAwarded),
    kMappedEnd,
};

// The brackets are part of the table's name.
std::string PlayerInfoPath(int player)
{
    return "GameFlow.PlayerInfo[" + std::to_string(player) + "]";
}
} // namespace

int PointsForPlace(int place)
{
    constexpr int kPoints[kMaxPlayers] = {10, 8, 6, 5, 4, 3, 2, 1};
    return place >= 1 && place <= kMaxPlayers ? kPoints[place - 1] : 0;
}

void RaceRecords::Reset()
{
    preRace = {};
    postRace = {};
    for (PlayerInfo& player : playerInfo)
        player = {};
    awards = {};
}

void RaceRecords::BindToDatabase()
{
    Reset();
    PropertyDb* root = PropertyDb::GetRoot();
    root->AddMappedTable("GameFlow.PreRace", kPreRaceRows, TABLE_RUNTIME, &preRace);
    root->AddMappedTable("GameFlow.PostRace", kPostRaceRows, TABLE_RUNTIME, &postRace);
    for (int i = 0; i < kMaxPlayers; ++i)
        root->AddMappedTable(PlayerInfoPath(i).c_str(), kPlayerInfoRows, TABLE_RUNTIME, &playerInfo[i]);
    root->AddMappedTable("GameFlow.Awards", kAwardsRows, TABLE_RUNTIME, &awards);
    bound = true;
}

void RaceRecords::UnbindFromDatabase()
{
    if (!bound)
        return;
    PropertyDb::GetRoot()->RemoveTreeByPath("GameFlow");
    bound = false;
}
