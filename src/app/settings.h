#pragma once

#include "core/controller_settings.h"

#include <cstdint>
#include <string>

class ScriptState;

// Rules shared by all kinds of events: the database table Settings.GlobalRules.
struct GlobalRules
{
    int32_t ghostTimeMs = 5000;            // others drive through a car that was just reset
    float playerDamageRate = 1.0f;         // for human players
    float maxSpeedWhenResetAllowed = 2.8f; // m/s; a faster car cannot be reset
    float resetSpeed = 20.0f;              // m/s after a reset
    float globalCarMassFudgeFactor = 2.5f; // scales the cars' mass against loose objects
    float playerVsAIMassFudgeFactor = 1.0f;
    // When a player counts as stuck in a derby.
    int32_t derbyStandingStillResetTimeMs = 8000;
    float derbyStandingStillSpeed = 3.0f; // km/h
    int32_t derbyStartImmunityTimeMs = 15000;
    float derbyResetThrottleThreshold = 0.5f;
    int32_t derbyResetThrottleTimeMs = 1000;
    int32_t tireContactSwitchTimeMs = 500; // shorter hops still count as being on the ground
};

// The player's options, read directly by the whole game. A single table in settings.cpp holds each option's
// name, default and range, and serves both the options file and the script table `Settings`.
struct Settings
{
    static constexpr int kVersion = 15;
    static constexpr const char* kFile = "SaveGame/options.cfg";

    // These work on the global object.
    static void SetDefaults();
    // The file is a script that assigns the options. Defaults apply if it is missing.
    static void Load(const std::string& path = kFile);
    // False if the file cannot be written. The options still apply until the game ends.
    static bool Save(const std::string& path = kFile);
    // Creates the script table `Settings`.
    static void ScriptInit(ScriptState& script);

    int32_t version = 0;

    struct
    {
        bool imperialUnits;
        bool ingameMap;
        bool ragdoll; // crashes may throw the driver out
        bool manualTransmission;
        std::string defaultPlayerName; // 15 characters in UTF-8
        int32_t camera;
        bool showBonus;
        bool showTutorials;
        // No effect; kept for old files.
        bool overlayGauges;
        int32_t hud;
    } game{};

    ControllerSettings& control = GetControllerSettings();

    struct
    {
        bool alphaBlend;
        bool sunFlare;
        int32_t textureQuality;
        int32_t trackDetail;
        int32_t visibility; // percent
        // No effect; kept for old files.
        int32_t motionBlur;
    } visual{};

    // Scripts know two music volumes and two effects volumes; each pair shares one value.
    struct
    {
        int32_t musicVolume; // percent
        int32_t sfxVolume;
        bool dopplerEffects;
        // No effect; kept for old files.
        int32_t channelMode;
    } audio{};

    // No effect; kept for old files.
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

    // Only for this session.
    int32_t productVersion = 0; // a ProductVersion
    int32_t language = 0;
    int32_t numPlayers = 8;
    int32_t numCars = 6;
    int32_t numAIProfiles = 8;
    bool computerDrives = false; // for the local players too
};

// The global object, with the defaults until options are loaded.
Settings& GetSettings();

// In whole km/h, or mph with imperial units.
int ToPlayersSpeed(float metresPerSecond);
