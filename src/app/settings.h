#pragma once

#include "core/controller_settings.h"

#include <cstdint>
#include <string>

class ScriptState;

// The rules that all kinds of events share: the database's table Settings.GlobalRules.
struct GlobalRules
{
    int32_t ghostTimeMs = 5000;            // others drive through who was put back
    float playerDamageRate = 1.0f;         // of everybody but the computer's drivers
    float maxSpeedWhenResetAllowed = 2.8f; // m/s on the road
    float resetSpeed = 20.0f;              // m/s with which one is put back
    float globalCarMassFudgeFactor = 2.5f; // how heavy cars are for loose things
    float playerVsAIMassFudgeFactor = 1.0f;
    // Who is stuck where players are put back anywhere
    int32_t derbyStandingStillResetTimeMs = 8000;
    float derbyStandingStillSpeed = 3.0f; // km/h
    int32_t derbyStartImmunityTimeMs = 15000;
    float derbyResetThrottleThreshold = 0.5f;
    int32_t derbyResetThrottleTimeMs = 1000;
    int32_t tireContactSwitchTimeMs = 500; // shorter hops leave a car on the ground
};

// The player's options, read directly by the whole game. One table in settings.cpp
// names each option with its default and range; it serves the options file and the
// scripts' table `Settings`.
struct Settings
{
    static constexpr int kVersion = 15;
    static constexpr const char* kFile = "SaveGame/options.cfg";

    // These act on the one object.
    static void SetDefaults();
    // The file is a script that assigns the options; a missing one gives the defaults.
    static void Load(const std::string& path = kFile);
    // False when the file cannot be written. The options still hold until the end of the game.
    static bool Save(const std::string& path = kFile);
    // Makes the script table `Settings`.
    static void ScriptInit(ScriptState& script);

    int32_t version = 0;

    struct
    {
        bool imperialUnits;
        bool overlayGauges;
        bool ingameMap;
        bool ragdoll; // crashes may throw drivers out
        bool manualTransmission;
        std::string defaultPlayerName; // at most 15 characters of one byte
        int32_t camera;
        int32_t hud;
        bool showBonus;
        bool showTutorials;
        int32_t lessonsSeen; // a bit for each stunt
    } game{};

    ControllerSettings& control = GetControllerSettings();

    struct
    {
        bool alphaBlend;
        bool sunFlare;
        int32_t textureQuality;
        int32_t trackDetail;
        int32_t motionBlur;
        int32_t visibility; // percent
    } visual{};

    // The menus know two music volumes and two effects volumes; each pair is one.
    struct
    {
        int32_t musicVolume; // percent
        int32_t sfxVolume;
        bool dopplerEffects;
        int32_t channelMode;
    } audio{};

    struct
    {
        int32_t port;
        int32_t broadcastPort;
        bool mutePlayerVoice;
        bool muteVoiceIngame;
        int32_t voiceOutputVolume;
        float voiceTalkingLevel;
        int32_t voiceJitterMaxDelay;
        int32_t voiceJitterMaxVariation;
        int32_t voiceJitterInitialVariation;
    } network{};

    GlobalRules rules; // neither reset nor saved

    // Known only while the program runs
    int32_t productVersion = 0; // 1 United States, 2 Germany, others Europe
    int32_t language = 0;
    int32_t numPlayers = 8;
    int32_t numCars = 6;
    int32_t numAIProfiles = 8;
    bool computerDrives = false; // also for the local players
};

// The one object of the program, with the defaults until something else was set.
Settings& GetSettings();

// Whole km/h, or mph where the player counts in miles.
int ToPlayersSpeed(float metresPerSecond);
