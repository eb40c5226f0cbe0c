#include "ai/ai_profile.h"

#include "core/mapped_property.h"

#include <string>

namespace
{
const MappedProperty kFields[] = {
    Mapped("CarNum", &AIProfile::carNum),
    Mapped("Skin", &AIProfile::skin),
    Mapped("CharacterType", &AIProfile::characterType),
    Mapped("CharacterSkinId", &AIProfile::characterSkinId),
    Mapped("CatchUpMul", &AIProfile::catchUpMul),
    Mapped("HandicapMul", &AIProfile::handicapMul),
    Mapped("MagnetSpeedLimit", &AIProfile::magnetSpeedLimit),
    Mapped("MagnetDistanceLimitAhead", &AIProfile::magnetDistanceLimitAhead),
    Mapped("MagnetDistanceLimitBehind", &AIProfile::magnetDistanceLimitBehind),
    Mapped("MagnetSpeedRatio", &AIProfile::magnetSpeedRatio),
    Mapped("RLMagnetSpeedLimit", &AIProfile::rlMagnetSpeedLimit),
    Mapped("RLMagnetMul", &AIProfile::rlMagnetMul),
    Mapped("Aggression", &AIProfile::aggression),
    Mapped("BumpAggression", &AIProfile::bumpAggression),
    Mapped("BlockAggression", &AIProfile::blockAggression),
    Mapped("OvertakeAggression", &AIProfile::overtakeAggression),
    Mapped("ThrottleLimit", &AIProfile::throttleLimit),
    Mapped("HandicapRacing", &AIProfile::handicapRacing),
    Mapped("HandicapOffTrack", &AIProfile::handicapOffTrack),
    Mapped("HandicapAirborne", &AIProfile::handicapAirborne),
    Mapped("CatchUpRacing", &AIProfile::catchUpRacing),
    Mapped("CatchUpOffTrack", &AIProfile::catchUpOffTrack),
    Mapped("CatchUpAirborne", &AIProfile::catchUpAirborne),
    Mapped("NitroUsage", &AIProfile::nitroUsage),
    Mapped("NitroScan", &AIProfile::nitroScan),
    Mapped("Avoidance", &AIProfile::avoidance),
    Mapped("DamageReaction", &AIProfile::damageReaction),
    Mapped("DamageRecovery", &AIProfile::damageRecovery),
    Mapped("LookAheadMin", &AIProfile::lookAheadMin),
    Mapped("LookAheadMax", &AIProfile::lookAheadMax),
    Mapped("LookAheadModifier", &AIProfile::lookAheadModifier),
    Mapped("UseAltRoute", &AIProfile::useAltRoute),
    Mapped("UnderSteerRange", &AIProfile::underSteerRange),
    Mapped("OverSteerRange", &AIProfile::overSteerRange),
    Mapped("SpinOutRange", &AIProfile::spinOutRange),
    Mapped("NeutralSlide", &AIProfile::neutralSlide),
    Mapped("NeutralBrakeTime", &AIProfile::neutralBrakeTime),
    Mapped("MinBrakeTime", &AIProfile::minBrakeTime),
    Mapped("MaxBrakeTime", &AIProfile::maxBrakeTime),
    Mapped("SlideFrictionScale", &AIProfile::slideFrictionScale),
    Mapped("BrakeFrictionScale", &AIProfile::brakeFrictionScale),
    Mapped("FrictionAdjust", &AIProfile::frictionAdjust),
    Mapped("HandicapAhead", &AIProfile::handicapAhead),
    Mapped("HandicapBehind", &AIProfile::handicapBehind),
    Mapped("CoefP", &AIProfile::coefP),
    Mapped("CoefI", &AIProfile::coefI),
    Mapped("CoefD", &AIProfile::coefD),
    Mapped("DerbyFavourCenter", &AIProfile::derbyFavourCenter),
    Mapped("DerbyTargetPlayer", &AIProfile::derbyTargetPlayer),
    Mapped("DerbyExitCruiseSpeed", &AIProfile::derbyExitCruiseSpeed),
    Mapped("DefaultTurbo", &AIProfile::defaultTurbo),
    kMappedEnd,
};
} // namespace

void AIProfile::Read(int profile, int skill)
{
    const std::string path =
        "Rallion2.Profiles.Profile[" + std::to_string(profile) + "].Class[" + std::to_string(skill) + "]";
    // Mapped only while reading: all drivers read the same profiles for catching up and waiting.
    const MappedTable values(path, kFields, this);
}

void AIProfile::TakeIdentity(const AIProfile& own)
{
    carNum = own.carNum;
    skin = own.skin;
    characterType = own.characterType;
    characterSkinId = own.characterSkinId;
    coefP = own.coefP;
    coefI = own.coefI;
    coefD = own.coefD;
}
