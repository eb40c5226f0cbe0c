#include "hud/hud_sprites.h"

#include "app/race_records.h"
#include "render/sprite_sheet.h"

#include <initializer_list>

namespace
{
constexpr BlendMode kCovers = BLEND_ALPHA, kAdds = BLEND_ADD_ALPHA;

void Load(const char* sheet, BlendMode blending, std::initializer_list<SpriteSheetRegistry::Request> pictures)
{
    GetSpriteSheetRegistry()->Load("data/global/overlay", sheet, {pictures.begin(), pictures.size()},
                                   blending);
}
} // namespace

HudSprites::HudSprites(int rules, bool splitScreen)
{
    Load("HUD", kCovers,
         {{"HUD_player_list_icon", &listIcon},
          {"HUD_player_list_speaker", &unused_},
          {"HUD_speedometer_nitro", &nitro},
          {"HUD_speedometer_meter", &meter},
          {"HUD_speedometer_needle", &needle},
          {"HUD_speedometer_kph", &kph},
          {"HUD_speedometer_mph", &mph},
          {"HUD_bonus_icon", &bonusIcon},
          {"HUD_border3_left", &rightBarBegin},
          {"HUD_border1_center", &leftBar},
          {"HUD_border1_right", &leftBarEnd},
          {"HUD_border2_left", &middleBarBegin},
          {"HUD_border2_center", &middleBar},
          {"HUD_border4_right", &middleBarEnd}});
    Load("HUD", kAdds,
         {{"HUD_speedometer_nitro_additive", &nitroGlow}, {"HUD_bonus_icon_additive", &bonusGlow}});
    Load("HUD_nitro_flame", kAdds, {{"nitro_flame", &flame}});
    Load("HUD_nitro_text", kCovers, {{"HUD_nitro_text", &nitroText}});
    Load("HUD_nitro_text", kAdds, {{"HUD_nitro_text_additive", &unused_}});

    const bool derby = rules == GR_DERBY, stunt = rules == GR_STUNT;
    if (derby)
        Load("HUD_derby", kCovers, {{"HUD_derby_vehicle_damage_triangle", &derbyMark}});
    if (!stunt && rules != GR_TEST)
    {
        Load("ai_damage_meter", kCovers,
             {{"ai_damage_bar_name_bg", &namePlate},
              {"ai_damage_bar_bg", &healthBack},
              {"ai_damage_bar_face_bg_flat", &facePlate},
              {"ai_damage_bar", &health},
              {"ai_damage_bar_cap", &unused_},
              {"ai_face_0", &faces[0]},
              {"ai_face_1", &faces[1]},
              {"ai_face_2", &faces[2]},
              {"ai_face_3", &faces[3]},
              {"ai_face_4", &faces[4]},
              {"ai_face_5", &faces[5]},
              {"ai_face_6", &faces[6]},
              {"ai_face_player", &faces[kPlayerFace]}});
        Load("ai_damage_meter", kAdds, {{"ai_damage_bar_additive", &healthGlow}});
    }
    if (stunt)
    {
        Load("HUD_stunt", kCovers,
             {{"HUD_stunt_meter", &stuntMeter},
              {"HUD_stunt_meter_needle", &stuntNeedle},
              {"HUD_stunt_meter_base", &stuntBase},
              {"HUD_stunt_numbers", &stuntNumbers},
              {"HUD_stunt_numbers_dark", &stuntNumbersDark},
              {"HUD_stunt_aerobatics_up", &arrows[0]},
              {"HUD_stunt_aerobatics_right", &arrows[1]},
              {"HUD_stunt_aerobatics_down", &arrows[2]},
              {"HUD_stunt_aerobatics_left", &arrows[3]},
              {"HUD_stunt_aerobatics_up_hilight", &litArrows[0]},
              {"HUD_stunt_aerobatics_right_hilight", &litArrows[1]},
              {"HUD_stunt_aerobatics_down_hilight", &litArrows[2]},
              {"HUD_stunt_aerobatics_left_hilight", &litArrows[3]}});
        Load("HUD_stunt_color", kCovers, {{"HUD_stunt_color", &stuntColour}});
        Load("HUD_stunt_elements_1", kCovers,
             {{"bowling_empty", &pinDown},
              {"bowling_full", &pin},
              {"curling_player", &stone},
              {"soccer", &goal},
              {"soccer_goalie", &goalie},
              {"soccer_current_hit", &currentHit},
              {"soccer_previous_hit", &previousHit},
              {"card_empty", &noCard},
              {"card_bg", &card},
              {"card_suit", &suit},
              {"card_number", &cardValue},
              {"darts_valid", &dartRing},
              {"darts_target", &dartTarget}});
        Load("HUD_stunt_elements_2", kCovers, {{"curling", &house}, {"darts", &dartboard}});
        Load("HUD_stunt_elements_1", kAdds, {{"card_bg", &cardGlow}, {"darts_target_glow", &dartGlow}});
    }
    if (splitScreen || derby)
        Load("splitscreen_nitro", kCovers,
             {{"splitscreen_nitro_bg", &nitroBarBack}, {"splitscreen_nitro", &nitroBar}});
}
