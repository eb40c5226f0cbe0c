#include "frontend/race_choice.h"

#include "app/button_text.h"
#include "app/fonts.h"
#include "app/palette.h"
#include "app/translator.h"
#include "audio/sound_system.h"
#include "core/input_manager.h"
#include "core/wide_text.h"
#include "render/render_device.h"
#include "render/screen.h"
#include "script/script_host.h"

namespace
{
enum Colours
{
    INK = 0,
    PAPER = 1,
    SUN = 3,
    SIGNAL = 4,
};

// Places are units of the screen.
void Write(const char* fontName, uint32_t colour, uint32_t alignment, float x, float y,
           std::u16string_view text, float size = 1.0f)
{
    BitmapFont* font = GetFonts()->FindFont(fontName);
    if (!font)
        return;
    const Vector2 scale = ScreenScale();
    const FontDrawState state(*font, scale.x * size, scale.y * size, colour, alignment);
    DrawButtonText(*font, text, x * scale.x, y * scale.y);
}

int KeyStep(int back, int forward)
{
    InputManager& input = *GetInputManager();
    return input.IsMenuActionPressed(forward) - input.IsMenuActionPressed(back);
}

// Of the table; it needs to be there.
void Call(lua_State* state, const ScriptValueRef& choice, const char* function, int down, int right)
{
    choice.GetField(function);
    lua_pushinteger(state, down);
    lua_pushinteger(state, right);
    lua_call(state, 2, 0);
}

// A text of the script, or one of the language's by its number.
std::u16string TextOf(const ScriptValueRef& value)
{
    if (lua_type(value.Interpreter(), value.Slot()) == LUA_TNUMBER)
        return Translator::Lookup(value.ToInt());
    const char* text = value.ToString();
    return EscapeButtonText(Utf8ToWide(text ? text : ""));
}
} // namespace

void RaceChoice::Update()
{
    const ScriptStackGuard guard(*GetScriptHost()->GetState());
    const ScriptValueRef choice = GetScriptHost()->GetState()->GetGlobal("Choice");
    if (!choice.IsTable())
        return;
    const int down = KeyStep(CONTROLLER_BUTTON_UP, CONTROLLER_BUTTON_DOWN);
    const int right = KeyStep(CONTROLLER_BUTTON_LEFT, CONTROLLER_BUTTON_RIGHT);
    if (down != 0 || right != 0)
    {
        SoundSystem::PlayMenuSound(SoundSystem::MENUSFX_MOVE);
        Call(choice.Interpreter(), choice, "Move", down, right);
    }
    if (!GetInputManager()->IsMenuActionPressed(CONTROLLER_BUTTON_START))
        return;
    SoundSystem::PlayMenuSound(SoundSystem::MENUSFX_SELECT);
    Call(choice.Interpreter(), choice, "Begin", 0, 0);
}

void RaceChoice::Draw()
{
    constexpr float kTitle = 40.0f, kTitleSize = 2.6f, kTitleRight = 580.0f, kKeys = 442.0f,
                    kKeysMiddle = 410.0f; // right of the film's car
    constexpr int kKeysPhrase = 1;
    Write("Title", GetPaletteColour(SUN), TEXT_RIGHT, kTitleRight, kTitle, u"RALLION 2", kTitleSize);
    Write("FontMedium", GetPaletteColour(PAPER), TEXT_CENTRED, kKeysMiddle, kKeys,
          Translator::Lookup(kKeysPhrase));

    const ScriptStackGuard guard(*GetScriptHost()->GetState());
    const ScriptValueRef choice = GetScriptHost()->GetState()->GetGlobal("Choice");
    if (!choice.IsTable())
        return;
    const int selected = choice.GetFieldInt("Selected");
    const ScriptValueRef rows = choice.GetField("Rows");
    for (int i = 1; i <= rows.Length(); ++i)
    {
        const ScriptStackGuard rowGuard(rows.Interpreter());
        const ScriptValueRef row = ScriptValueRef::FromIndex(rows, i);
        std::u16string value = TextOf(row.GetField("Value"));
        if (const int note = row.GetFieldInt("Note"))
            value += u" " + Translator::Lookup(note);
        DrawRow(i, TextOf(row.GetField("Label")), value, i == selected);
    }
    if (const ScriptValueRef status = choice.GetField("Status"); status.IsTable())
        DrawRow(rows.Length() + 1, TextOf(status.GetField("Label")), TextOf(status.GetField("Value")), false);
}

// A leaning plate across the screen. The selected one shows the keys that change it.
void RaceChoice::DrawRow(int row, std::u16string_view label, std::u16string_view value, bool selected)
{
    constexpr float kFirst = 128.0f, kStep = 48.0f, kHeight = 36.0f, kLean = 8.0f, kLeft = 90.0f,
                    kRight = 560.0f, kLabel = 232.0f, kValue = 396.0f, kText = 6.0f;
    const float top = kFirst + kStep * static_cast<float>(row), bottom = top + kHeight;
    const uint32_t plate = WithAlpha(GetPaletteColour(selected ? SIGNAL : INK), selected ? 0.95f : 0.75f);
    const Vector2 scale = ScreenScale();
    const auto corner = [&](float x, float y)
    { return SpriteVertex{x * scale.x, y * scale.y, 1.0f, plate, 0.0f, 0.0f}; };
    RenderDevice& device = *GetRenderDevice();
    device.Begin2D();
    device.SetSpriteMaterial(&plain_);
    device.AddQuad({corner(kLeft + kLean, top), corner(kRight + kLean, top), corner(kRight, bottom),
                    corner(kLeft, bottom)});
    device.End2D();

    std::u16string shown(value);
    if (selected)
        shown = u"#PREV#" + shown + u" #NEXT#";
    Write("FontMedium", GetPaletteColour(selected ? PAPER : SUN), TEXT_RIGHT, kLabel, top + kText, label);
    Write("FontMedium", GetPaletteColour(PAPER), TEXT_CENTRED, kValue, top + kText, shown);
}
