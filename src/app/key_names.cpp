#include "app/key_names.h"

#include "app/phrases.h"
#include "app/translator.h"
#include "core/controller.h"
#include "core/wide_text.h"

#include <algorithm>
#include <string_view>

namespace
{
constexpr struct
{
    std::string_view name;
    int phrase;
} kKeys[] = {
    {"SPACE", PHRASE_NAMED_SPACE},
    {"CONTROL", PHRASE_NAMED_CONTROL},
    {"RETURN", PHRASE_NAMED_RETURN},
    {"ESCAPE", PHRASE_NAMED_ESCAPE},
    {"UP", PHRASE_NAMED_UP},
    {"DOWN", PHRASE_NAMED_DOWN},
    {"LEFT", PHRASE_NAMED_LEFT},
    {"RIGHT", PHRASE_NAMED_RIGHT},
    {"SHIFT", PHRASE_NAMED_SHIFT},
    {"HOME", PHRASE_NAMED_HOME},
    {"END", PHRASE_NAMED_END},
    {"PAGE UP", PHRASE_NAMED_PAGE_UP},
    {"PAGE DOWN", PHRASE_NAMED_PAGE_DOWN},
    {"INSERT", PHRASE_NAMED_INSERT},
    {"DELETE", PHRASE_NAMED_DELETE},
};
} // namespace

std::u16string TranslateKeyName(const std::string& name)
{
    const auto* key = std::ranges::find(kKeys, name, [](const auto& row) { return row.name; });
    return key == std::end(kKeys) ? Utf8ToWide(name) : Translator::Lookup(key->phrase);
}

std::u16string NameOfControl(const Controller& controller, int control)
{
    return TranslateKeyName(controller.GetBindingName(controller.RowOf(control)));
}
