#pragma once

#include "core/mapped_property.h"

// Where the displays of a race stand and how they move: Settings.HUD of the property database, which
// tells the units. A key that is missing there is 0.
struct HudSettings
{
    // The view
    int viewportPadding = 0;

    // Speedometer; angles at 0 and 10,000 rpm, and of an empty and a full tank
    Vector2 meterOffset;
    Vector2 meterCenterOffset;
    Vector2 needlePivot;
    Vector2 needleAngleMinMax;
    Vector2 nitroBarPivot;
    Vector2 nitroBarAddPivot;
    Vector2 nitroBarAngleMinMax;
    float nitroEmitDist = 0.0f;

    // Flames along the tank, at its start and its end
    float nitroFlameDist = 0.0f;
    Vector2 nitroFlameScale;
    float nitroFlameDensity = 0.0f;
    float nitroFlameRate = 0.0f;
    float nitroFlameStartOffset = 0.0f;
    float nitroFlameEndOffset = 0.0f;
    Vector2 ssNitroFlameScale;
    float ssNitroFlameStartOffset = 0.0f;
    float ssNitroFlameEndOffset = 0.0f;
    Vector4 nitroFlameStart;
    Vector4 nitroFlameEnd;
    float nitroFlameDistort = 0.0f;
    Vector2 nitroGainOffset;
    Vector2 gearOffset;
    Vector2 speedOffset;
    Vector2 unitTopOffset;
    Vector2 unitBottomOffset;
    Vector2 ssMeterOffset;
    Vector2 ssSpeedOffset;

    // Who is near, and how much is left of him
    Vector2 damageOffset;
    Vector2 damageBaseOffset[3] = {};
    Vector2 damageFaceOffset;
    Vector2 damageNameOffset;
    Vector2 damageBarOffset;
    int damageFadeTime = 0;
    float damageFadeSize = 0.0f;
    int damageMinTime = 0;
    int damageDestroyDelay = 0;
    float damageScanDist = 0.0f;
    float damageScanAngle = 0.0f;
    float damageScanCloseDist = 0.0f;

    // Crash bonuses
    Vector2 crashOffset;
    float crashIconYOffset = 0.0f;

    // Launch angle of a stunt, and the keys of the flight
    Vector2 stuntOffset;
    Vector2 stuntBaseOffset;
    Vector2 stuntMeterOffset;
    Vector2 stuntMeterAngleOffset;
    Vector2 stuntNeedleOffset;
    Vector2 stuntNeedlePivot;
    Vector2 stuntAngleMinMax;
    Vector2 stuntAngleOffset;
    Vector2 stuntAngleNumberOffset[5] = {};
    Vector2 stuntControlsOffset;
    Vector2 stuntAftertouchOffset;
    Vector2 stuntArrowOffset[4] = {};
    Vector2 stuntNudgeOffset;
    Vector2 stuntNudgeButtonOffset;

    // Maps: radius in metres
    Vector2 raceMapOffset;
    Vector2 raceMapSize;
    float raceMapIconSize = 0.0f;
    float raceMapViewDistance = 0.0f;
    Vector2 derbyMapOffset;
    Vector2 derbyMapSize;
    float derbyMapIconSize = 0.0f;
    float derbyMapViewDistance = 0.0f;

    // Player list
    Vector2 playerListOffset;
    float playerListNameYSize = 0.0f;
    float playerListYExtra = 0.0f;
    int playerListVoiceShowDelay = 0;
    int playerListVoiceHideDelay = 0;

    // Marks over the cars of a derby
    float damageIndicatorMaxDist = 0.0f;
    float damageIndicatorScale = 0.0f;
    float damageIndicatorYOffset = 0.0f;
    float damageIndicatorAlpha = 0.0f;

    // Bars behind the texts: for two rows each
    float bgBarLeftWidth[2] = {};
    float bgBarRightWidth[2] = {};
    float bgStuntBarLeftWidth[2] = {};
    float bgStuntBarRightWidth[2] = {};
    float bgDerbyBarLeftWidth[2] = {};
    float bgDerbyBarRightWidth[2] = {};
    float bgTestBarLeftWidth[2] = {};
    float bgTestBarRightWidth[2] = {};
    float bgBarYOffset[2] = {};
    float ssBGBarYOffset[2] = {};
    float bgBarPadding = 0.0f;

    // Race
    Vector2 racePositionTitleOffset;
    Vector2 racePositionOffset;
    Vector2 raceLapTitleOffset;
    Vector2 raceLapOffset;
    float raceBigFontYOffset = 0.0f;
    int raceLapTime = 0;
    float raceLapDistance = 0.0f;
    float raceInfoYOffset = 0.0f;

    // Stunt
    Vector2 stuntRoundTitleOffset;
    Vector2 stuntRoundOffset;
    Vector2 stuntScoreTitleOffset;
    Vector2 stuntScoreOffset;

    // Messages
    int bonusMessageTime = 0;

    // What stunts are thrown at
    Vector2 bowlingOffset;
    Vector2 curlingOffset;
    Vector2 soccerOffset;
    Vector4 soccerGoalRect;
    Vector2 soccerGoalieXRange;
    float soccerGoalieYOffset = 0.0f;
    Vector2 cardsOffset;
    Vector2 cardSuitOffset;
    Vector2 cardNumberOffset;
    Vector2 cardBonusOffset;
    int cardBonusWidth = 0;
    int cardBonusYSize = 0;
    Vector2 dartsOffset;
    Vector2 dartsSinglePivot;
    Vector2 dartsDoublePivot;
    Vector2 dartsTriplePivot;
    Vector2 dartsSingleHilitePivot;

    // Derby
    Vector2 dartsDoubleHilitePivot;
    Vector2 dartsTripleHilitePivot;
    Vector2 derbyMeterOffset;
    Vector2 derbyDamageOffset;
    Vector2 derbyNitroOffset;
    Vector2 derbySpeedOffset;
    Vector2 derbyBGOffset;
    Vector2 derbyRemainingTitleOffset;
    Vector2 derbyRemainingOffset;
    Vector2 derbyTimeTitleOffset;
    Vector2 derbyTimeOffset;

    // Top-speed test
    Vector2 testCarTitleOffset;
    Vector2 testCarOffset;
    Vector2 testTopSpeedTitleOffset;
    Vector2 testTopSpeedOffset;

    // Texts in the middle, and online play
    int connectMessageTime = 0;
    int derbyTimeLeftTime = 0;
    Vector2 stuntTutorialHeaderPos;
    Vector2 stuntBufferingOffset;
    Vector2 stuntBufferingIconOffset;
};

// Shares them with the database while a race runs.
class HudSettingsTable
{
public:
    HudSettingsTable();
    const HudSettings& operator*() const { return settings_; }
    const HudSettings* operator->() const { return &settings_; }

private:
    HudSettings settings_;
    MappedTable table_;
};
