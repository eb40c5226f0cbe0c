/*
 * Exercises the property database: reading and writing typed values, finding tables by path and
 * through references, making tables at run time, and tying properties to C++ variables. Most tests
 * build a TestDatabase from the same source text, keep it as a local for the length of the test,
 * and reach its tables through the global root. While a table is mapped, its properties and the
 * variables share their values; on release the database's own values show again.
 */
#include "core/mapped_property.h"
#include "core/property_image_format.h"

#include "support/database.h"
#include "support/fatal.h"
#include "writers/byte_writer.h"

#include <array>
#include <optional>

namespace
{
// Some rows are there for their edges: Upgrades gives three values for four bytes, Name has room
// for 8 bytes, and Car declares three references but names two, the first being none.
constexpr std::string_view kSource = R"(
Data.Physics.Road {
    byte[4] Upgrades = 1 2 3
    string[8] Name = "Road"
    wstring[16] Title = "Köln"
    bool Used = true
    int Laps = -3
    float[] Ratios = -3.1 0 2.9 1.8
    color Tint = #ff8040ff
    vector2 Size = 1 2
    vector3[] Path = 1 2 3, 4 5 6
    vector4 Plane = 1 2 3 4
    ref Self = Data.Physics.Road
    ref[3] Car = none, Cars.Compact
}
Cars.Compact { Wheels { float Radius = 0.3 } }
Cars.Coupe { }
)";

PropertyDb* Root()
{
    return PropertyDb::GetRoot();
}
} // namespace

TEST(PropertyDb, ReadsEveryTypeAndRefusesTheOthers)
{
    const TestDatabase database(kSource);
    // Tables and properties are found without regard to case.
    PropertyDb* road = Root()->GetTable("data.PHYSICS.road");
    EXPECT_EQ(road->GetByte("upgrades", 2), 3);
    EXPECT_STREQ(road->GetString("Name"), "Road");
    EXPECT_EQ(road->GetWString("Title"), u"Köln");
    EXPECT_TRUE(road->GetBool("Used"));
    EXPECT_EQ(road->GetInt("Laps"), -3);
    EXPECT_FLOAT_EQ(road->GetFloat("Ratios", 3), 1.8f);
    EXPECT_EQ(road->GetColor("Tint"), 0xFF8040FFu);
    EXPECT_EQ(road->GetVector2("Size").y, 2.0f);
    EXPECT_EQ(road->GetVector3("Path", 1), (Vector3{4, 5, 6}));
    EXPECT_EQ(road->GetVector4("Plane").w, 4.0f);
    EXPECT_EQ(road->GetTableRef("Self"), road);
    // Element 0 of Car is none, which reads as null rather than as an error.
    EXPECT_EQ(road->GetTableRef("Car"), nullptr);
    EXPECT_EQ(road->GetTableRefPath("Car", 1), "Cars.Compact");

    EXPECT_EQ(road->GetNumProperties(), 12);
    // Properties keep the order of the source, so index 4 is the fifth row, Laps. An index equal
    // to the count gives null and is not fatal.
    EXPECT_STREQ(road->GetPropertyNameByIndex(4), "Laps");
    EXPECT_EQ(road->GetPropertyNameByIndex(12), nullptr);
    // For a text, the array size is its declared room, not the four characters stored.
    EXPECT_EQ(road->GetPropertyArraySize("Title"), 16);
    // Two vectors of three 4-byte floats take 2 * 12 = 24 bytes.
    EXPECT_EQ(road->GetPropertySize("Path"), 24);
    EXPECT_EQ(road->GetPropertyFlags("Path"), PROP_ARRAY);

    // The type asked for comes first in the message, then the stored one. The table is given by
    // its last name, Road, not by its full path.
    EXPECT_FATAL(road->GetInt("Ratios"),
                 "property 'Ratios' in table 'Road' is of wrong type (code: 6, database: 7)");
    EXPECT_FATAL(road->GetFloat("Drag"), "could not found property 'Drag' in table 'Road'");
    // Ratios has four elements, so these are the nearest indices outside either end. Reading and
    // writing are both fatal there.
    for (int i : {-1, 4})
    {
        EXPECT_FATAL(road->GetFloat("Ratios", i), "out-of-bounds access of property 'Ratios'");
        EXPECT_FATAL(road->SetFloat("Ratios", 0.0f, i), "out-of-bounds access of property 'Ratios'");
    }
}

// Other tools write them this way. The offset of a name that precedes its property wraps around.
TEST(PropertyDb, ReadsNamesThatLieBeforeTheProperties)
{
    // The image is laid out as header, table, name, property and value. The 5 is the length of
    // "Grip" with its terminating zero, which the WriteText call below must match.
    constexpr uint32_t kTable = sizeof(PropertyImageHeader), kName = kTable + sizeof(PropertyImageTable),
                       kProperty = kName + 5;
    ByteWriter image;
    image.Write(PropertyImageHeader{.numTables = 1});
    image.Write(PropertyImageTable{.numProperties = 1, .properties = kProperty - kTable});
    image.WriteText(std::string_view("Grip", 5));
    // The name's offset counts from the property's own record: kName - kProperty is -5, stored as
    // 4294967291, and adding it to the record's position wraps back to the name. The value follows
    // the record directly.
    image.Write(PropertyImageRecord{.name = kName - kProperty, .typeCode = PROPTYPE_INT | 4 << 8});
    image.Write(7);
    PropertyDb::LoadBinaryDatabase(image.Take(), "other.db");
    EXPECT_EQ(Root()->GetInt("Grip"), 7);
    // This test loads its image without a TestDatabase, so it has to unload it itself.
    PropertyDb::Shutdown();
}

TEST(PropertyDb, FindsTablesByPathAndThroughReferences)
{
    const TestDatabase database(kSource);
    PropertyDb* compact = Root()->GetTable("Cars.Compact");
    // Car[1] is a reference property, not a child table. The path continues through it into
    // Cars.Compact, and can go on from there to that table's children.
    EXPECT_EQ(Root()->FindTable("Data.Physics.Road.Car[1]"), compact);
    EXPECT_EQ(Root()->FindTable("Data.Physics.Road.Car[1].Wheels"), compact->GetChildByIndex(0));
    EXPECT_EQ(Root()->FindTable("Data.Physics.Road.Car"), nullptr);
    // A table that is not found gives null from FindTable, but an index outside Car's three
    // elements is fatal. GetTable is fatal for a missing table as well.
    EXPECT_FATAL(Root()->FindTable("Data.Physics.Road.Car[3]"), "out-of-bounds access of property 'Car'");
    EXPECT_FATAL(Root()->FindTable("Data.Physics.Road.Car[-1]"), "out-of-bounds access of property 'Car'");
    EXPECT_FATAL(Root()->GetTable("Cars.Van"), "Table 'Cars.Van' not found!");

    // An empty path names the table the search starts from.
    EXPECT_EQ(Root()->FindTable(""), Root());
    EXPECT_EQ(Root()->GetFullPath(), "");
    EXPECT_EQ(compact->GetFullPath(), "Cars.Compact");
    EXPECT_EQ(compact->GetParent()->GetNumChildren(), 2);
    // Compact has one child, Wheels, so index 1 is already outside.
    EXPECT_FATAL(compact->GetChildByIndex(1), "Out-of-bounds child access (Compact, 1)");
    EXPECT_FATAL(compact->GetChildByIndex(-1), "Out-of-bounds child access (Compact, -1)");
}

TEST(PropertyDb, KeepsTextsInsideTheirRoom)
{
    const TestDatabase database(kSource);
    PropertyDb* road = Root()->GetTable("Data.Physics.Road");
    // Name has 8 bytes of room: the text is cut to 7 characters and the terminating zero.
    road->SetString("Name", "Boulevard");
    EXPECT_STREQ(road->GetString("Name"), "Bouleva");
    road->SetWString("Title", u"fifteen letters");
    EXPECT_EQ(road->GetWString("Title"), u"fifteen letters");
    // Title has room for 16 units, one of them for the terminator, so 15 letters fit and 16 do
    // not. Unlike SetString, SetWString refuses a long text instead of cutting it.
    EXPECT_FATAL(road->SetWString("Title", u"sixteen letters!"), "too long wstring to 'Title'");

    const std::string bytes(9, 'x');
    road->SetBytes("Name", bytes.data(), 8);
    // Eight bytes were written, but the last one is kept as the terminator.
    EXPECT_STREQ(road->GetString("Name"), "xxxxxxx");
    EXPECT_FATAL(road->SetBytes("Name", bytes.data(), 9), "out-of-bounds access of property 'Name'");
    // The exact variant accepts only the property's full size, so 7 bytes for a room of 8 are
    // refused, by return value and not fatally.
    EXPECT_FALSE(road->SetBytesExact("Name", bytes.data(), 7));
    EXPECT_TRUE(road->GetBool("Used"));
}

TEST(PropertyDb, MakesAndRemovesTablesAtRunTime)
{
    const TestDatabase database(kSource);
    // With true as the second argument, each missing table on the path is made: Game, Player[0]
    // and Car.
    PropertyDb* made = Root()->FindTable("Game.Player[0].Car", true);
    EXPECT_EQ(made->GetTableKind(), 2);
    EXPECT_EQ(made->GetFullPath(), "Game.Player[0].Car");
    // The new table comes ahead of those from the database, so Game is child 0, before Data.
    EXPECT_EQ(Root()->GetChildByIndex(0)->GetFullPath(), "Game");

    PropertyDb* road = Root()->GetTable("Data.Physics.Road");
    road->SetTableRef("Self", "Game.Player[0]");
    EXPECT_EQ(road->GetTableRef("Self"), made->GetParent());

    // The tree is freed from its leaves up, and its slots are reused.
    Root()->RemoveTreeByPath("Game");
    EXPECT_FALSE(Root()->HasTable("Game"));
    // A reference to a removed table reads as null instead of pointing at a freed slot.
    EXPECT_EQ(road->GetTableRef("Self"), nullptr);
    // All 256 slots must be free again. Had the tables under Game kept theirs, the loop would hit
    // the limit before its end, instead of the one extra table after it.
    for (int i = 0; i < 256; ++i)
        Root()->FindTable("Table" + std::to_string(i), true);
    EXPECT_FATAL(Root()->FindTable("Last", true), "max # of runtime tables exceeded");
}

TEST(PropertyDb, VisitsTablesInOrder)
{
    const TestDatabase database(kSource);
    // Collects the names in the order of the visit. A depth of -1 means no limit, and 1 stops at
    // the direct children. The table on which the visit starts is not visited itself.
    const auto visited = [](bool postOrder, bool includeEmpty, int depth)
    {
        std::string names;
        Root()->Visit([&](PropertyDb* table) { names += std::string(table->GetName()) + " "; }, postOrder,
                      includeEmpty, depth);
        return names;
    };
    EXPECT_EQ(visited(false, true, -1), "Data Physics Road Cars Compact Wheels Coupe ");
    EXPECT_EQ(visited(true, true, -1), "Road Physics Data Wheels Compact Coupe Cars ");
    EXPECT_EQ(visited(false, true, 1), "Data Cars ");
    // Tables without properties of their own are left out, but their children are still visited:
    // Cars and Compact are skipped, Wheels is not.
    EXPECT_EQ(visited(false, false, -1), "Road Wheels ");
}

namespace
{
// Variables to map onto Data.Physics.Road. The first two have a property of that table to match,
// missing has none, and path is not in the rows below.
struct Tuning
{
    float ratios[4] = {};
    int32_t laps = 7;
    int32_t missing = 8;
    Vector3* path = nullptr;
};

// The rows name members, not addresses, so the same rows serve any Tuning; the object is chosen
// when the table is mapped. kMappedEnd has to close the list.
const MappedProperty kTuningRows[] = {
    Mapped("Ratios", &Tuning::ratios),
    Mapped("Laps", &Tuning::laps),
    Mapped("Missing", &Tuning::missing),
    kMappedEnd,
};
} // namespace

TEST(MappedTable, SharesItsValuesWithTheVariables)
{
    const TestDatabase database(kSource);
    std::array<Tuning, 2> tunings;
    PropertyDb* road =
        Root()->AddMappedTable("Data.Physics.Road", kTuningRows, TABLE_PERSISTENT, &tunings[1]);
    // Mapping copies the database's values into the variables. A variable without a matching
    // property, such as missing, keeps the value it had.
    EXPECT_FLOAT_EQ(tunings[1].ratios[2], 2.9f);
    EXPECT_EQ(tunings[1].laps, -3);
    EXPECT_EQ(tunings[1].missing, 8);
    EXPECT_EQ(tunings[0].laps, 7);

    road->SetInt("Laps", 12);
    EXPECT_EQ(tunings[1].laps, 12);
    tunings[1].ratios[3] = 0.5f;
    EXPECT_EQ(road->GetFloat("Ratios", 3), 0.5f);

    // Mapping again starts from the database's own values; the old variables are released.
    Root()->AddMappedTable("Data.Physics.Road", kTuningRows, TABLE_PERSISTENT, &tunings[0]);
    EXPECT_EQ(tunings[0].laps, -3);
    road->SetInt("Laps", 20);
    // The first mapping is released, so setting 20 reaches tunings[0] alone.
    EXPECT_EQ(tunings[1].laps, 12);
    road->RemoveTable();
    // Removing the mapping leaves the database's table in place. Its own value is still -3,
    // because 12 and 20 went to the variables, which keep what they last held.
    EXPECT_EQ(road->GetInt("Laps"), -3);
    EXPECT_EQ(tunings[0].laps, 20);
}

TEST(MappedTable, EachReleasesOnlyItsOwnProperties)
{
    const TestDatabase database(kSource);
    struct Part
    {
        int32_t laps = 0;
        Vector2 size;
    } first, second;
    const MappedProperty laps[] = {Mapped("Laps", &Part::laps), kMappedEnd},
                         size[] = {Mapped("Size", &Part::size), kMappedEnd};
    // Both mappings cover the same table but different properties. They are declared after the
    // variables they write to, so they are released before those go away.
    const MappedTable stays("Data.Physics.Road", size, &second);
    // The optional lets this mapping end in the middle of the test.
    std::optional<MappedTable> goes(std::in_place, "Data.Physics.Road", laps, &first);
    PropertyDb* road = Root()->GetTable("Data.Physics.Road");
    road->SetInt("Laps", 9);
    goes.reset();
    EXPECT_EQ(first.laps, 9);
    EXPECT_EQ(road->GetInt("Laps"), -3);
    road->SetVector2("Size", {5, 6});
    EXPECT_EQ(second.size.y, 6);
}

TEST(MappedTable, BindsAPointerToTheDatabasesOwnValue)
{
    const TestDatabase database(kSource);
    Vector3* path = nullptr;
    // This row holds the address of the pointer itself, so no base object is passed. The pointer
    // is set to the database's storage, and writes through it are seen by the getter without any
    // further call.
    const MappedProperty rows[] = {{"Path", 0x0300040A, &path}, kMappedEnd};
    PropertyDb* road = Root()->AddMappedTable("Data.Physics.Road", rows, TABLE_PERSISTENT);
    ASSERT_NE(path, nullptr);
    path[1].z = 9.0f;
    EXPECT_EQ(road->GetVector3("Path", 1).z, 9.0f);
    EXPECT_EQ(road->GetPropertyFlags("Path"), PROP_ARRAY | PROP_ARRAY_PTR);
}

TEST(MappedTable, MakesARuntimeTableFromTheVariables)
{
    const TestDatabase database(kSource);
    Tuning tuning;
    PropertyDb* made = Root()->AddMappedTable("Game.Tuning[0]", kTuningRows, TABLE_RUNTIME, &tuning);
    // The database has no such table, so the values go the other way: the new table starts with
    // what the variables hold, here the 7 from Tuning's initializer.
    EXPECT_EQ(made->GetInt("Laps"), 7);
    EXPECT_EQ(made->GetPropertyFlags("Laps"), PROP_RUNTIME);
    made->SetInt("Laps", 5);
    EXPECT_EQ(tuning.laps, 5);

    // A table with children loses its properties but stays.
    Root()->FindTable("Game.Tuning[0].Child", true);
    made->RemoveTable();
    EXPECT_FALSE(made->HasProperty("Laps"));
    EXPECT_TRUE(Root()->HasTable("Game.Tuning[0].Child"));
}

TEST(MappedTable, RefusesMismatchedTables)
{
    const TestDatabase database(kSource);
    int variable = 0;
    // Each row breaks one rule: a persistent table has to exist, the type must match the stored
    // one (7 against 6), the size must cover the whole property (4 bytes against Path's 24), and a
    // runtime table cannot take a pointer row.
    const struct
    {
        const char* table;
        MappedProperty row;
        uint32_t flags;
        const char* message;
    } cases[] = {
        {"Data.Nowhere", {"Laps", 0x406, &variable}, TABLE_PERSISTENT, "Table 'Data.Nowhere' not found!"},
        {"Data.Physics.Road", {"Laps", 0x407, &variable}, TABLE_PERSISTENT, "mapping - (7,4) <> (6,4)"},
        {"Data.Physics.Road",
         {"Path", 0x40A, &variable},
         TABLE_PERSISTENT,
         "too small (4 < 24) for property 'Path'!"},
        {"Data.New",
         {"Laps", 0x02000406, &variable},
         TABLE_RUNTIME,
         "Table Data.New - ARRAY_PTRs not supported"},
    };
    for (const auto& row : cases)
    {
        const MappedProperty rows[] = {row.row, kMappedEnd};
        EXPECT_FATAL(Root()->AddMappedTable(row.table, rows, row.flags), row.message);
    }
}
