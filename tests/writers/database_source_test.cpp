#include "writers/database_source.h"

#include "support/database.h"
#include "support/fatal.h"

TEST(DatabaseSource, CopiesTablesWithChangesFromAnyFile)
{
    DatabaseSource source;
    source.Read("a.txt", R"(
        # Profile[1] copies a table that the next file opens.
        Profiles.Profile[1] : Profiles.Profile[0] { int CarNum = 2; int New = 1; Skill { float Speed = 0.5 } }
        Profiles { Profile[2] : Profiles.Profile[1] { int[] CarNum = 4 5 } }
    )");
    source.Read("b.txt", R"(
        Profiles.Profile[0]
        {
            int CarNum = 1   # a comment
            float "max speed" = 7
            string Name = "Ann \"Ace\" # 1"
            Skill { float Speed = 1; float Nerve = 2 }
        }
    )");
    PropertyDb::LoadBinaryDatabase(WritePropertyDb(source.Finish()), "test");
    PropertyDb* profiles = PropertyDb::GetRoot()->GetTable("Profiles");
    EXPECT_EQ(profiles->GetTable("Profile[0]")->GetInt("CarNum"), 1);
    EXPECT_EQ(profiles->GetTable("Profile[1]")->GetInt("CarNum"), 2);
    EXPECT_EQ(profiles->GetTable("Profile[1].Skill")->GetFloat("Speed"), 0.5f);
    EXPECT_EQ(profiles->GetTable("Profile[2]")->GetInt("CarNum", 1), 5);
    EXPECT_EQ(profiles->GetTable("Profile[2].Skill")->GetFloat("Nerve"), 2.0f);
    EXPECT_EQ(profiles->GetTable("Profile[2]")->GetFloat("max speed"), 7.0f);
    EXPECT_STREQ(profiles->GetTable("Profile[2]")->GetString("Name"), "Ann \"Ace\" # 1");
    PropertyDb::Shutdown();
}

TEST(DatabaseSource, ReportsTheLineOfAMistake)
{
    const struct
    {
        const char* text;
        const char* message;
    } cases[] = {
        {"A {\n int Laps = many\n}",
         "test:2: expected a whole number from -2147483648 to 2147483647, got 'many'"},
        {"A { byte[2] B = 1 2 3 }", "test:1: 'B' has room for 2, got 3"},
        {"A { byte B = 256 }", "expected a whole number from 0 to 255, got '256'"},
        {"A { vector3 V = 1 2\n }", "test:1: expected a number, got the end of the line"},
        {"A { int I = 1 2 }", "expected the end of the line after 'I', got '2'"},
        {"A { number N = 1 }", "'number' is neither a type (byte, string,"},
        {"A { color C = 12 }", "expected a colour like #ff8040ff"},
        {"A { bool B = 1 }", "expected true or false, got '1'"},
        {"A { string S = \"open\n }", "the text \"open has no closing quote"},
        {"A { string[4] S = \"four\" }", "'S' has room for 4, got 5"},
        {"A {\n int I = 1\n int i = 2 }", "test:3: 'i' is already set, at test:2"},
        {"A {\n ref R = B.C\n}", "test:2: 'R' refers to 'B.C', but there is no such table"},
        {"A : B { }", "test:1: there is no table 'B' to copy"},
        {"A : B { }\nB : A { }", "'A' would copy itself"},
        {"A { int I = 1", "test:1: expected '}', got the end of the file"},
        {"A { } }", "test:1: one '}' too many"},
    };
    for (const auto& row : cases)
        EXPECT_FATAL(TestDatabase database(row.text), row.message);
}
