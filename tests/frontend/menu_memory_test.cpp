#include "frontend/menu_memory.h"

#include "core/file.h"
#include "core/own_file.h"
#include "core/property_db.h"
#include "support/database.h"
#include "support/work_folder.h"

#include <gtest/gtest.h>

TEST(MenuMemory, FillsTheTablesOfTheSameDataSet)
{
    constexpr const char* kTables =
        "Menus { int Replay = 0; Friends { int Players = 2; wstring[8] Name = \"\" } }";
    const WorkFolder folder;
    {
        const TestDatabase database(kTables);
        MenuMemory memory;
        memory.Load();
        PropertyDb::GetRoot()->GetTable("Menus")->SetInt("Replay", 3);
        PropertyDb::GetRoot()->GetTable("Menus.Friends")->SetInt("Players", 5);
        PropertyDb::GetRoot()->GetTable("Menus.Friends")->SetWString("Name", u"Zoë");
        memory.Save();
    }
    const auto expect = [](const char* tables, int players, const std::u16string& name)
    {
        const TestDatabase database(tables);
        MenuMemory().Load();
        EXPECT_EQ(PropertyDb::GetRoot()->GetTable("Menus.Friends")->GetInt("Players"), players);
        EXPECT_EQ(PropertyDb::GetRoot()->GetTable("Menus.Friends")->GetWString("Name"), name);
        EXPECT_EQ(PropertyDb::GetRoot()->GetTable("Menus")->GetInt("Replay"), 0) << "ends with the session";
    };
    expect(kTables, 5, u"Zoë");
    expect("Menus { int Replay = 0; Friends { int Players = 3; wstring[8] Name = \"\" } }", 3, u"");

    Bytes damaged = ReadOwnFile(MenuMemory::kFile);
    damaged.back() ^= std::byte{1};
    ASSERT_TRUE(KCORE::WriteWholeFile(MenuMemory::kFile, damaged));
    expect(kTables, 2, u"");
}
