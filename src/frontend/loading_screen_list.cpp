#include "frontend/loading_screen_list.h"

#include "core/mersenne_twister.h"
#include "script/script_state.h"

#include <algorithm>

void LoadingScreenList::Load(const std::string& path)
{
    constexpr const char* kGroupNames[] = {"Generic", "Race", "Stunt", "Derby"};
    ScriptState script;
    script.RunFile(path);
    script.RunFile("data/language/languages.ked");
    // The definitions overwrite each other's globals, but not those of the list.
    const ScriptStackGuard guard(script);
    default_.Read(script, script.GetGlobal("Default").ToString());
    for (int group = 0; group < GROUPS; ++group)
    {
        const ScriptValueRef table = script.GetGlobal(kGroupNames[group]);
        const ScriptValueRef files = table.GetField("Files");
        for (int i = 1; i <= table.GetFieldInt("Count"); ++i)
        {
            const ScriptStackGuard fileGuard(script);
            const ScriptValueRef file = ScriptValueRef::FromIndex(files, i);
            Entry& entry = groups_[group].entries.emplace_back();
            entry.screen.Read(script, file.GetFieldString("Name"));
            if (!file.GetField("Level").IsNil())
                entry.level = file.GetFieldInt("Level");
        }
        EffectsRandom().Shuffle(groups_[group].entries);
    }
    const ScriptValueRef pictures = script.GetGlobal("Backgrounds");
    for (int i = 1; i <= script.GetGlobalInt("BackgroundCount"); ++i)
    {
        const ScriptStackGuard pictureGuard(script);
        const ScriptValueRef picture = ScriptValueRef::FromIndex(pictures, i);
        backgrounds_.push_back({picture.GetFieldString("Image"), picture.GetFieldInt("Level")});
    }
}

void LoadingScreenList::Step(Screens& screens)
{
    if (++screens.current < screens.entries.size())
        return;
    EffectsRandom().Shuffle(screens.entries);
    screens.current = 0;
}

LoadingScreenDef& LoadingScreenList::Pick(Group group, int level)
{
    Screens& screens = groups_[group];
    const auto fits = [level](const Entry& entry)
    { return entry.level == level || entry.level == kAnyLevel; };
    if (screens.entries.empty())
        return default_;
    const bool chooses = level != kAnyLevel && std::ranges::any_of(screens.entries, fits);
    do
        Step(screens);
    while (chooses && !fits(screens.entries[screens.current]));
    return screens.entries[screens.current].screen;
}

std::string LoadingScreenList::GetBackground(int level) const
{
    const auto found = std::ranges::find(backgrounds_, level, &Background::level);
    return found == backgrounds_.end() ? "" : found->picture;
}
