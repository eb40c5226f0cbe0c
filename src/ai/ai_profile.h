#pragma once

#include <cstdint>

// How a computer driver drives. The database has each profile once per car class;
// content/database/drivers.txt explains the values.
struct AIProfile
{
    // Profiles count from 0, skills from 0.
    void Read(int profile, int skill);
    // Copies what a driver keeps while another profile is driving.
    void TakeIdentity(const AIProfile& own);

    int carNum = 1; // from 1
    int skin = 0;
    int characterType = 0;
    int characterSkinId = 0;

    float catchUpMul = 1.0f;
    float handicapMul = 1.0f;
    float magnetSpeedLimit = 10.0f;
    float magnetDistanceLimitAhead = 15.0f;
    float magnetDistanceLimitBehind = 15.0f;
    float magnetSpeedRatio = 1.1f;
    float rlMagnetSpeedLimit = 30.0f;
    float rlMagnetMul = 0.0f;

    float aggression = 0.0f;
    float bumpAggression = 0.0f;
    float blockAggression = 0.0f;
    float overtakeAggression = 0.0f;
    float throttleLimit = 1.0f;
    float handicapRacing = 0.0f;
    float handicapOffTrack = 0.0f;
    float handicapAirborne = 0.0f;
    float catchUpRacing = 0.0f;
    float catchUpOffTrack = 0.0f;
    float catchUpAirborne = 0.0f;
    float nitroUsage = 0.0f;
    int nitroScan = 0;
    float avoidance = 0.0f;
    float damageReaction = 0.0f;
    float damageRecovery = 0.0f;
    float lookAheadMin = 0.0f;
    float lookAheadMax = 0.0f;
    float lookAheadModifier = 0.0f;
    float useAltRoute = 0.0f;
    float underSteerRange = 1.0f;
    float overSteerRange = 1.0f;
    float spinOutRange = 1.0f;
    float neutralSlide = 0.0f;
    float neutralBrakeTime = 0.0f;
    float minBrakeTime = 0.0f;
    float maxBrakeTime = 0.0f;
    float slideFrictionScale = 0.0f;
    float brakeFrictionScale = 0.0f;
    float frictionAdjust = 0.0f;
    float handicapAhead = 0.0f;  // no effect
    float handicapBehind = 0.0f; // no effect
    float coefP = 0.0f;
    float coefI = 0.0f;
    float coefD = 0.0f;
    float derbyFavourCenter = 0.0f;
    float derbyTargetPlayer = 0.0f;
    float derbyExitCruiseSpeed = 0.0f;
    float defaultTurbo = 0.0f;
};
