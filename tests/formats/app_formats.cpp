/*
 * Registers four formats of the application: the palette, the translated texts, the menus' memory
 * and the key bindings. Each has a name, a function that makes valid bytes and a function that
 * reads the bytes it is given. Most readers put the bytes into the file where the application
 * looks for them, and some go on to use what was loaded, so that bad content is met in use as
 * well.
 */
#include "formats/format.h"

#include "app/palette.h"
#include "app/translator.h"
#include "core/file.h"
#include "core/keyboard_controller.h"
#include "core/own_file.h"
#include "core/wide_text.h"
#include "frontend/menu_memory.h"
#include "script/script_state.h"
#include "support/database.h"
#include "writers/language_writer.h"

#include <filesystem>

namespace
{
const FormatRegistration palette({
    "palette",
    [] { return Bytes(256 * 3, std::byte{0x80}); },
    [](ByteView bytes) { ReadPaletteFile(FileWith(bytes)); },
});

// The phrase numbers 1 and 3 leave a gap at 2, which the reader's loop also asks for.
LanguageSource SmallLanguage()
{
    return ReadLanguageSource("languages\n    English\n1 LAPS\n    %d lap\n3 FIVE\n    five\n", "test");
}

const FormatRegistration texts({
    "texts",
    []
    {
        std::filesystem::create_directories("data/language");
        FileWith(WriteLanguageNames(SmallLanguage()), "data/language/languages.dat");
        // The names are read here; the reader below opens language 0 without reading them again.
        Translator::ReadLanguageNames();
        return WritePhrases(SmallLanguage(), 0);
    },
    [](ByteView bytes)
    {
        FileWith(bytes, "data/language/language0.dat");
        Translator::Open(0);
        // The range runs past the known phrases at both ends. Each text serves as a format, so its
        // conversions, damaged or not, meet an integer, a float and a narrow text.
        for (int phrase = -1; phrase < 10; ++phrase)
            FormatWide(Translator::Lookup(phrase), phrase, 0.5f, "text");
        Translator::Close();
    },
});

// What the menus remember.
constexpr const char* kMenus = "Menus.Friends { int Players = 2; wstring[8] Name = \"Al\" }";
const FormatRegistration menus({
    "menus",
    []
    {
        const TestDatabase database(kMenus);
        MenuMemory memory;
        // Loading and then saving produces a file from the values in kMenus.
        memory.Load();
        memory.Save();
        return ReadOwnFile(MenuMemory::kFile);
    },
    [](ByteView bytes)
    {
        const TestDatabase database(kMenus);
        FileWith(bytes, MenuMemory::kFile);
        MenuMemory().Load();
    },
});

// Each controller's own file.
const FormatRegistration bindings({
    "bindings",
    []
    {
        KeyboardController keyboard;
        keyboard.SetDefaultBindings();
        static_cast<void>(keyboard.SaveActionMap());
        return KCORE::File::ReadAll("Savegame/am" + GuidToHex(keyboard.GetGuid()) + ".dat");
    },
    [](ByteView bytes)
    {
        KeyboardController keyboard;
        // The file name contains the controller's GUID, so the bytes must go to exactly the name
        // that this controller will load.
        FileWith(bytes, "Savegame/am" + GuidToHex(keyboard.GetGuid()) + ".dat");
        keyboard.LoadActionMap();
        for (int control = 0; control < CONTROL_COUNT; ++control)
        {
            // Each control is looked up through the loaded bindings, both for its name and for its
            // state.
            keyboard.GetBindingName(keyboard.RowOf(control));
            keyboard.IsControlDown(control);
        }
    },
});
} // namespace
