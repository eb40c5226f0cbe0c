#include "frontend/race_choice.h"

#include "app/button_text.h"
#include "app/palette.h"
#include "app/screen_pen.h"
#include "app/translator.h"
#include "audio/sound_system.h"
#include "core/input_manager.h"
#include "core/wide_text.h"
#include "render/render_device.h"
#include "render/screen.h"
#include "script/script_host.h"
#include "ui/menu_keys.h"

#include <utility>

namespace
{
enum Colours
{
    INK = 0,
    PAPER = 1,
    SUN = 3,
    SIGNAL = 4,
};

constexpr float kPlateMiddle = 333.0f;

// Calls a function of the table, which needs to be there; gives whether it did something.
bool Call(const ScriptValueRef& choice, const char* function, int down = 0, int right = 0)
{
    lua_State* state = choice.Interpreter();
    const ScriptStackGuard guard(state);
    choice.GetField(function);
    lua_pushinteger(state, down);
    lua_pushinteger(state, right);
    lua_call(state, 2, 1);
    return lua_toboolean(state, -1) != 0;
}

std::u16string Plain(const ScriptValueRef& value)
{
    const char* text = value.ToString();
    return EscapeButtonText(Utf8ToWide(text ? text : ""));
}

// A text of the script, a phrase by its number, or a table of a phrase and what its %1 and so on are.
std::u16string TextOf(const ScriptValueRef& value)
{
    if (!value.IsTable())
        return lua_type(value.Interpreter(), value.Slot()) == LUA_TNUMBER ? Translator::Lookup(value.ToInt())
                                                                          : Plain(value);
    const ScriptStackGuard guard(value.Interpreter());
    std::u16string text = Translator::Lookup(ScriptValueRef::FromIndex(value, 1).ToInt());
    for (int i = 1; i < value.Length(); ++i)
        if (const size_t place = text.find({u'%', static_cast<char16_t>(u'0' + i)}); place != text.npos)
            text.replace(place, 2, Plain(ScriptValueRef::FromIndex(value, i + 1)));
    return text;
}
} // namespace

void RaceChoice::Update()
{
    const ScriptStackGuard guard(*GetScriptHost()->GetState());
    const ScriptValueRef choice = GetScriptHost()->GetState()->GetGlobal("Choice");
    if (!choice.IsTable())
        return;
    const int down = MoveInMenu(CONTROLLER_BUTTON_UP, CONTROLLER_BUTTON_DOWN);
    const int right = MoveInMenu(CONTROLLER_BUTTON_LEFT, CONTROLLER_BUTTON_RIGHT);
    if (down != 0 || right != 0)
        Call(choice, "Move", down, right);
    else if (IsMenuKeyPressed(CONTROLLER_BUTTON_START))
        SoundSystem::PlayMenuSound(Call(choice, "Confirm") ? SoundSystem::MENUSFX_SELECT
                                                           : SoundSystem::MENUSFX_ERROR);
}

void RaceChoice::Draw()
{
    constexpr float kTitle = 40.0f, kTitleSize = 2.6f, kTitleRight = 580.0f, kKeys = 442.0f,
                    kKeysMiddle = 410.0f; // right of the film's car
    constexpr float kMiddle = 272.0f, kStep = 37.0f, kNoteStep = 17.0f;
    ScreenPen("Title", GetPaletteColour(SUN), TEXT_RIGHT, kTitleSize)
        .WriteWithKeys(kTitleRight, kTitle, u"RALLION 2");

    const ScriptStackGuard guard(*GetScriptHost()->GetState());
    const ScriptValueRef choice = GetScriptHost()->GetState()->GetGlobal("Choice");
    if (!choice.IsTable())
        return;
    ScreenPen("FontMedium", GetPaletteColour(PAPER), TEXT_CENTRED)
        .WriteWithKeys(kKeysMiddle, kKeys, TextOf(choice.GetField("Keys")));
    const int selected = choice.GetFieldInt("Selected");
    const ScriptValueRef rows = choice.GetField("Rows"), status = choice.GetField("Status"),
                         notes = choice.GetField("Notes");
    const int count = rows.Length() + status.IsTable();
    float top =
        kMiddle - (kStep * static_cast<float>(count) + kNoteStep * static_cast<float>(notes.Length())) / 2;
    for (int i = 1; i <= rows.Length(); ++i, top += kStep)
    {
        const ScriptStackGuard rowGuard(rows.Interpreter());
        DrawRow(top, ScriptValueRef::FromIndex(rows, i), i == selected);
    }
    if (status.IsTable())
        DrawRow(std::exchange(top, top + kStep), status, false);
    if (notes.Length() > 0)
        DrawPlate(top, kNoteStep * static_cast<float>(notes.Length()) + 8.0f, false);
    for (int i = 1; i <= notes.Length(); ++i, top += kNoteStep)
    {
        const ScriptStackGuard noteGuard(notes.Interpreter());
        ScreenPen("FontSmall", GetPaletteColour(PAPER), TEXT_CENTRED)
            .WriteWithKeys(kPlateMiddle, top + 5.0f, TextOf(ScriptValueRef::FromIndex(notes, i)));
    }
}

// Leans across the screen.
void RaceChoice::DrawPlate(float top, float height, bool selected)
{
    constexpr float kLean = 0.22f, kLeft = 80.0f, kRight = 580.0f;
    const uint32_t colour = WithAlpha(GetPaletteColour(selected ? SIGNAL : INK), selected ? 0.95f : 0.75f);
    const Vector2 scale = ScreenScale();
    const float lean = kLean * height, bottom = top + height;
    const auto corner = [&](float x, float y)
    { return SpriteVertex{x * scale.x, y * scale.y, 1.0f, colour, 0.0f, 0.0f}; };
    RenderDevice& device = *GetRenderDevice();
    device.Begin2D();
    device.SetSpriteMaterial(&plain_);
    device.AddQuad({corner(kLeft + lean, top), corner(kRight + lean, top), corner(kRight, bottom),
                    corner(kLeft, bottom)});
    device.End2D();
}

// The selected one shows the keys that change it, if it can be changed.
void RaceChoice::DrawRow(float top, const ScriptValueRef& row, bool selected)
{
    constexpr float kHeight = 30.0f, kLabel = 212.0f, kValue = 396.0f, kText = 4.0f;
    DrawPlate(top, kHeight, selected);
    std::u16string value = TextOf(row.GetField("Value"));
    if (const int note = row.GetFieldInt("Note"))
        value += u" " + Translator::Lookup(note);
    if (selected && row.GetField("Move").IsFunction())
        value = u"#PREV#" + value + u" #NEXT#";
    ScreenPen("FontMedium", GetPaletteColour(selected ? PAPER : SUN), TEXT_RIGHT)
        .WriteWithKeys(kLabel, top + kText, TextOf(row.GetField("Label")));
    ScreenPen("FontMedium", GetPaletteColour(PAPER), TEXT_CENTRED).WriteWithKeys(kValue, top + kText, value);
}
