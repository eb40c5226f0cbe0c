#include "support/game_world.h"

#include "core/kfs_stream.h"
#include "support/mounted_archive.h"

namespace
{
constexpr const char* kTables = R"(
    Settings { GlobalRules {} Races {} Derbies {} HunterPrey {} Stunt {} MultiplayerResultsUI {} }
    Data.Stunt.Stunt[2] {}
    Settings.MenuTabs { CurrentResults {} FinalResults {} SoundOptions {} }
    Settings.FunnyMissions { int NumFastestLap = 2; int NumBestWrecker = 1; int NumDerbyWin = 1 }
    Settings.UpgradeLevels { float SingleRaceAI = 0.25 }
    Data.Cars.Beginner.Mouse { byte[16] Upgrades = 0; string DataPath = "mouse/" }
    Data.Cars.Amateur.Fox { byte[16] Upgrades = 0 }
    Data.Cars.Professional.Wolf { byte[16] Upgrades = 0 }
    Data.Cars.Bonus.Bathtub { byte[16] Upgrades = 0 }
    Data.Cars.Beginner.Hare { byte[16] Upgrades = 0 }
    Rallion2.Cars { ref[] Car = Data.Cars.Beginner.Mouse, Data.Cars.Amateur.Fox, Data.Cars.Professional.Wolf,
                                Data.Cars.Bonus.Bathtub, Data.Cars.Beginner.Hare }
    Rallion2.Upgrades {}
)";

constexpr const char* kLevels = R"(
    Levels = { { Name = "Race", TrackPath = "race/", Rules = 1, Laps = 3 },
               { Name = "Derby", TrackPath = "derby/", Rules = 3 },
               { Name = "Stunt", TrackPath = "stunt/", Rules = 2, StuntType = 3 } }
)";

// Places 1 to 3 pay 800, 500 and 300 in a race, 2000, 1000 and 500 in a cup.
constexpr const char* kClasses = R"(
    local function Cup(more)
        local cup = { Name = "Cup", Races = { { Level = 1, Laps = 2 }, { Level = 1, Laps = 5 } },
                      RaceWinnings = { 800, 500, 300 }, CupWinnings = { 2000, 1000, 500 },
                      CrashBonuses = { Whammo = 10, BigAir = 7 },
                      TopDrivers = { BestWrecker = 50, FastestLap = 70 } }
        for name, value in pairs(more or {}) do cup[name] = value end
        return cup
    end
    ClassC = { Cups = { Cup({ CarUnlock = 4 }), Cup({ CarAward = 3 }) }, Events = { Cup() },
               InitialGarage = { 0 },
               SubClasses = { { Cups = { 1 }, MoneyAward = 1500 }, { Cups = { 2 }, MoneyAward = 2500 } } }
    ClassB = { Cups = { Cup() }, InitialGarage = { 1 }, SubClasses = { { Cups = { 1 } } } }
    ClassA = { Cups = { Cup({ Races = { { Level = 2 } } }) }, InitialGarage = { 2 }, SubClasses = { { Cups = { 1 } } } }
    Finals = { Cups = { Cup(), Cup(), Cup(), Cup() }, SubClasses = { { Cups = { 1, 2, 3, 4 } } } }
)";

// A record for each of the seven computer drivers, their two substitutes, and each class of cars.
std::string Tables()
{
    std::string tables = kTables;
    for (int driver = 0; driver < 9; ++driver)
        for (int carClass = 0; carClass < 3; ++carClass)
            tables += "Rallion2.Profiles.Profile[" + std::to_string(driver) + "].Class[" +
                      std::to_string(carClass) + "] { int CarNum = 1; int Skin = 2 }\n";
    return tables;
}

void StartAsProgram()
{
    Settings::SetDefaults();
    Settings::Load();
    GetSettings().game.showTutorials = false; // otherwise stunts begin with them
    Translator::ReadLanguageNames();
    Translator::Open(0);
    static const CommandLineArgs kNone("");
    SetCommandLine(&kNone);
    ReadPaletteFile("data/global/overlay/palette.act");
    ParticleManager::Startup();
}

// Every sheet has an image for any name, and every font the same letter.
void WriteLook()
{
    const uint32_t white[] = {0xFFFFFFFF};
    const Bytes picture = WriteTga(1, 1, white), letters = WriteFont({});
    std::filesystem::create_directories("data/menu");
    std::filesystem::create_directories("data/global/overlay");
    for (const std::string sheet : {"menu/pc_buttons", "menu/control_keys", "menu/ingame_box_pieces",
                                    "menu/backdrops3", "global/overlay/ingame_options"})
    {
        const std::string name = sheet.substr(sheet.rfind('/') + 1);
        GameWorld::Write("data/" + sheet + ".ked",
                         name + "_size = { 1, 1 }\n" + name +
                             " = setmetatable({}, { __index = function() return { 0, 0, 1, 1 } end })");
        ASSERT_TRUE(KCORE::WriteWholeFile("data/" + sheet + ".tga", picture));
    }
    ASSERT_TRUE(KCORE::WriteWholeFile("data/letters.tga", picture));
    ASSERT_TRUE(KCORE::WriteWholeFile("data/letters.font", letters));
    GameWorld::Write("data/language/languages.ked", "");
    GameWorld::Write("data/loading.ked", "Background = '' ItemCount = 0");
    GameWorld::Write("data/scripts/LoadingScreens/LoadingScreenList.ked",
                     "Default = 'data/loading.ked'"
                     "Generic = { Count = 1, Files = { { Name = Default } } } Race, Stunt, Derby = Generic, "
                     "Generic, Generic"
                     " BackgroundCount = 0");
    std::string fonts = "Fonts = {";
    for (const char* name : {"Title", "HUDNumbers", "FontLarge", "FontMedium", "FontSmall", "FontTiny"})
        fonts += std::string(name) + " = { Texture = 'data/letters.tga', Data = 'data/letters.font' }, ";
    GameWorld::Write("data/global/Fonts/fonts.ked", fonts + "}");
}

void WriteData()
{
    GameWorld::Write("data/scripts/Levels.ked", kLevels);
    GameWorld::Write("data/scripts/Classes.ked", kClasses);
    GameWorld::Write("data/settings/game.ini", "ResetTimeAir = 4");
    WriteLook();
    for (const char* checked :
         {"Database/Rallion2.db", "Global/Dynamics/Dynamic_Objects.ked", "Global/Dynamics/Surfaces.ked"})
        GameWorld::Write(std::string("data/") + checked, "");
}
} // namespace

GameWorld::GameWorld(Data data, const GameWorldExtras& extras)
{
    for (const auto& [kept, folder] : {std::pair(&extras.saves, "Savegame"), {&extras.replays, "Replays"}})
        if (!kept->empty())
            std::filesystem::copy(*kept, folder, std::filesystem::copy_options::recursive);
    if (data == WHOLE)
    {
        KCORE::KfsStream::mostEmptyPolls = 1;
        KCORE::File::UseKFS(DataSetPath().c_str());
        if (!extras.archive.empty())
            KCORE::File::UseKFS(extras.archive.c_str());
        database_.emplace(TestDatabase::FromArchive());
    }
    else
    {
        WriteData();
        database_.emplace(Tables());
    }
    AcquireTextureManager();
    AcquireTrackAI();
    Timer::SetClock([] { return timeNs; });
    AcquireScriptHost();
    GetScriptHost()->Startup();
    if (data == WHOLE)
        StartAsProgram();
    SetSaveDevice(&saves_);
    AcquireGameFlow();
    flow = GetGameFlow();
    if (data == WHOLE)
        cars_.emplace(flow->profile.garage);
    AcquireInputManager();
    std::vector<std::unique_ptr<platform::GameDevice>> devices;
    for (int i = 0; i < extras.pads; ++i)
    {
        devices.push_back(std::make_unique<Pad>());
        pads.push_back(static_cast<Pad*>(devices.back().get()));
    }
    GetInputManager()->Init(std::move(devices));
    AcquireFonts();
    flow->records.BindToDatabase();
    Post({.id = EVENT_MENU_BEGIN});
    RunUntil(GameFlow::STATE_FRONT_END);
}

GameWorld::~GameWorld()
{
    Post({.id = EVENT_QUIT});
    RunUntil(GameFlow::STATE_NONE);
    GetInputManager()->Shutdown();
    ReleaseInputManager();
    ReleaseFonts();
    cars_.reset();
    ReleaseGameFlow();
    SetSaveDevice(nullptr);
    ReleaseScriptHost();
    Timer::SetClock(nullptr);
    ReleaseTrackAI();
    ReleaseTextureManager();
    Translator::Close();
    SetCommandLine(nullptr);
    ParticleManager::Shutdown();
    KCORE::File::UseKFS(nullptr);
}

void GameWorld::Write(const std::filesystem::path& path, std::string_view text)
{
    std::filesystem::create_directories(path.parent_path());
    std::ofstream(path) << text;
}

void GameWorld::RunUntil(GameFlow::State state)
{
    for (int pass = 0; pass < 100 && flow->GetState() != state; ++pass)
        RunPass();
    ASSERT_EQ(flow->GetState(), state);
}

void GameWorld::Execute(const std::string& script)
{
    scripts::Execute(*GetScriptHost()->GetState(), script);
}

std::string GameWorld::Evaluate(const std::string& expression)
{
    return scripts::Evaluate(*GetScriptHost()->GetState(), expression);
}

void GameWorld::Menu(const char* screen)
{
    WaitForMenu();
    Post({.id = EVENT_MENU_ENTERMENU, .text = screen});
    RunPass();
    WaitForMenu();
}

void GameWorld::WaitForMenu()
{
    constexpr int kFadeIn = 35; // passes, of the first menu
    for (int pass = 0; pass < 500 && (pass < kFadeIn || Evaluate("GUI:IsMenuAnimating()") == "true"); ++pass)
        RunPass();
}

void GameWorld::EnterRace()
{
    Post({.id = EVENT_RACE_BEGIN});
    RunUntil(GameFlow::STATE_RACE);
}

void GameWorld::FinishRace(int place)
{
    GameMode& mode = *flow->race->mode;
    const int rules = flow->race->event.level.rules;
    rules == GR_STUNT ? ShareFirstPlace(mode) : FinishAt(mode, place, rules == GR_DERBY);
}

void GameWorld::BackToMenus()
{
    Post({.id = EVENT_RACE_LEAVE});
    RunUntil(GameFlow::STATE_FRONT_END);
}

void GameWorld::Race(int place)
{
    EnterRace();
    FinishRace(place);
    BackToMenus();
}

void GameWorld::Listen(uint32_t kinds)
{
    heard.clear();
    GetEventManager()->RemoveListener(OnEvent);
    GetEventManager()->AddListener(OnEvent, kinds, this);
}

void GameWorld::OnEvent(const GameEvent* event, void* world)
{
    static_cast<GameWorld*>(world)->heard.push_back(event->id);
}
