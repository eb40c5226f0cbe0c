#include "ui/description_key.h"

#include "app/translator.h"
#include "ui/script_colour.h"
#include "ui/window_manager.h"

#include <algorithm>

namespace
{
void SetColour(Window& window, ScriptColour colour)
{
    if (colour.argb)
        window.SetColour(*colour.argb);
}

void SetParent(Window& window, ScriptValueRef value)
{
    Window* parent = value.IsString() ? GetWindowManager()->FindWindow(value.ToString())
                                      : ScriptArgument<Window*>::Read(value.Interpreter(), value.Slot());
    if (parent)
        parent->AddChild(window);
}

// Scripts cannot turn off what a control sets itself.
template <bool WindowOptions::*option> void TurnOn(Window& window, bool on)
{
    window.options.*option |= on;
}

// The keys of every window, each after those it depends on.
const DescriptionKey kWindowKeys[] = {
    Key<&Window::name>("Name"),
    Key<TurnOn<&WindowOptions::useVertexColours>>("UseVertexColors"),
    Key<SetColour>("Color"),
    Key<&Window::SetAlpha>("Alpha"),
    Key<[](Window& window, const ScreenText& text) { window.title = text; }>("Title"),
    Key<[](Window& window, int centring) { window.options.centring = centring & 3; }>("TitleCentering"),
    Key<&Window::fontScale>("FontScale"),
    Key<&Window::textLineAdjust>("TextLineAdjust"),
    Key<TurnOn<&WindowOptions::wordWrap>>("WordWrap"),
    Key<&Window::position>("Position"),
    Key<&Window::size>("Size"),
    Key<[](Window& window, int layer) { window.options.layer = layer & 7; }>("Layer"),
    Key<TurnOn<&WindowOptions::showBorders>>("ShowBorders"),
    Key<TurnOn<&WindowOptions::drawBackgroundColour>>("DrawBackgroundColor"),
    Key<TurnOn<&WindowOptions::ignoreGlobalAlpha>>("IgnoreGlobalAlpha"),
    Key<SetParent>("Parent"),
};
} // namespace

void ReadDescription(Window& window, const ScriptValueRef& description, std::span<const DescriptionKey> own)
{
    if (!description.IsTable())
        return;
    const auto read = [&](const DescriptionKey& key)
    {
        const ScriptStackGuard guard(description.Interpreter());
        if (const ScriptValueRef value = description.GetField(key.name); !value.IsNil())
            key.read(window, value);
    };
    for (const DescriptionKey& key : own)
        read(key);
    for (const DescriptionKey& key : kWindowKeys)
        if (std::ranges::find(own, std::string_view(key.name), &DescriptionKey::name) == own.end())
            read(key);
}
