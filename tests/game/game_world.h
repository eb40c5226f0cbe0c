#pragma once

#include "app/event_manager.h"
#include "app/fonts.h"
#include "app/palette.h"
#include "app/settings.h"
#include "app/translator.h"
#include "audio/sound_system.h"
#include "career/car_database.h"
#include "career/save_device.h"
#include "core/command_line.h"
#include "core/file.h"
#include "core/input_manager.h"
#include "game/command_line_table.h"
#include "game/game_flow.h"
#include "game/race_state.h"
#include "race/game_mode.h"
#include "render/texture_manager.h"
#include "script/script_host.h"
#include "support/database.h"
#include "support/race_result.h"
#include "support/recording_device.h"
#include "support/scripts.h"
#include "support/work_folder.h"
#include "vehicle/player.h"
#include "world/particle_manager.h"
#include "world/track_ai.h"
#include "writers/font_writer.h"
#include "writers/tga_writer.h"

#include <fstream>
#include <optional>

struct GameWorldExtras
{
    int pads = 1;
    std::string archive = {};         // its files may hide those of the data set
    std::filesystem::path saves = {}; // folders from an earlier evening
    std::filesystem::path replays = {};
};

// The game without a window, from its start in the menus on: a race, a derby, a stunt, and a
// small career. Each pass of its loop takes 10 ms. It draws on whatever device there is.
class GameWorld
{
public:
    enum Data
    {
        SMALL, // levels without a stage: their races have no cars, and are entered at once
        WHOLE, // the data set, from the archive beside the tests' folder
    };

    static constexpr int kRace = 1, kDerby = 2, kStunt = 3; // levels
    // Cars. The first three are open from the start.
    static constexpr int kMouse = 0, kFox = 1, kWolf = 2, kBathtub = 3, kHare = 4;

    explicit GameWorld(Data data = SMALL, const GameWorldExtras& extras = {})
    {
        for (const auto& [kept, folder] :
             {std::pair(&extras.saves, "Savegame"), {&extras.replays, "Replays"}})
            if (!kept->empty())
                std::filesystem::copy(*kept, folder, std::filesystem::copy_options::recursive);
        if (data == WHOLE)
        {
            KCORE::File::UseKFS((folder_.StartFolder() / "../demo.kfs").c_str());
            if (!extras.archive.empty())
                KCORE::File::UseKFS(extras.archive.c_str());
            database_.emplace(TestDatabase::FromArchive());
        }
        else
            WriteData();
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

    ~GameWorld()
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

    static void Write(const std::filesystem::path& path, std::string_view text)
    {
        std::filesystem::create_directories(path.parent_path());
        std::ofstream(path) << text;
    }

    static void Post(const GameEvent& event) { GetEventManager()->PostEvent(event); }
    void RunPass()
    {
        timeNs += 10'000'000;
        flow->RunPass();
    }
    void RunUntil(GameFlow::State state)
    {
        for (int pass = 0; pass < 100 && flow->GetState() != state; ++pass)
            RunPass();
        ASSERT_EQ(flow->GetState(), state);
    }

    std::string Evaluate(const std::string& expression)
    {
        return scripts::Evaluate(*GetScriptHost()->GetState(), expression);
    }

    // A screen of the menus, by the name of its table. Its keys can be pressed then.
    void Menu(const char* screen)
    {
        WaitForMenu();
        Post({.id = EVENT_MENU_ENTERMENU, .text = screen});
        RunPass();
        WaitForMenu();
    }
    void WaitForMenu()
    {
        constexpr int kFadeIn = 35; // passes, of the first menu
        for (int pass = 0; pass < 500 && (pass < kFadeIn || Evaluate("GUI:IsMenuAnimating()") == "true");
             ++pass)
            RunPass();
    }

    PreRace& Next() { return flow->records.preRace; }
    void EnterRace()
    {
        Post({.id = EVENT_RACE_BEGIN});
        RunUntil(GameFlow::STATE_RACE);
    }
    // Everybody is over the line: the first player at this place, the others in their order.
    void FinishRace(int place)
    {
        FinishAt(*flow->race->mode, place, flow->race->event.level.rules == GR_DERBY);
    }
    void BackToMenus()
    {
        Post({.id = EVENT_RACE_LEAVE});
        RunUntil(GameFlow::STATE_FRONT_END);
    }
    void Race(int place)
    {
        EnterRace();
        FinishRace(place);
        BackToMenus();
    }

    // The button of each driving input has its number.
    struct Pad : RecordingDevice
    {
        platform::DeviceInput GetDefaultInput(platform::DrivingInput input) const override
        {
            using Kind = platform::DeviceInput::Kind;
            switch (input)
            {
            case platform::DrivingInput::Steer:
                return {Kind::Axis, 0};
            case platform::DrivingInput::Accelerate:
                return {Kind::Axis, 1};
            case platform::DrivingInput::Brake:
                return {Kind::Axis, 2};
            case platform::DrivingInput::AccelerateAndBrake:
                return {};
            default:
                return {Kind::Button, static_cast<int>(input)};
            }
        }
        bool Read(platform::GameDeviceState& now) override { return RecordingDevice::Read(now) && pluggedIn; }
        bool pluggedIn = true;
    };

    // What the game tells from now on, in order; `kinds` are EVENTTYPE_ bits.
    void Listen(uint32_t kinds)
    {
        heard.clear();
        GetEventManager()->RemoveListener(OnEvent);
        GetEventManager()->AddListener(OnEvent, kinds, this);
    }

    static inline uint64_t timeNs = 1'000'000'000;

private:
    static void StartAsProgram()
    {
        Settings::SetDefaults();
        Settings::Load();
        GetSettings().game.showTutorials = false; // else stunts begin with them
        Translator::ReadLanguageNames();
        Translator::Open(0);
        static const CommandLineArgs kNone("");
        SetCommandLine(&kNone);
        ReadPaletteFile("data/global/overlay/palette.act");
        ParticleManager::Startup();
    }

    void WriteData()
    {
        Write("data/scripts/Levels.ked", kLevels);
        Write("data/scripts/Classes.ked", kClasses);
        Write("data/settings/game.ini", "ResetTimeAir = 4");
        WriteLook();
        for (const char* checked :
             {"Database/Rallion2.db", "Global/Dynamics/Dynamic_Objects.ked", "Global/Dynamics/Surfaces.ked"})
            Write(std::string("data/") + checked, "");
        database_.emplace(Tables());
    }

    static int OnEvent(const GameEvent* event, void* world)
    {
        static_cast<GameWorld*>(world)->heard.push_back(event->id);
        return 0;
    }

    // Every sheet has a picture of any name, and every font the same letter.
    static void WriteLook()
    {
        const uint32_t white[] = {0xFFFFFFFF};
        const Bytes picture = WriteTga(1, 1, white), letters = WriteFont({});
        std::filesystem::create_directories("data/menu");
        std::filesystem::create_directories("data/global/overlay");
        for (const std::string sheet : {"menu/pc_buttons", "menu/control_keys", "menu/ingame_box_pieces",
                                        "menu/backdrops3", "global/overlay/ingame_options"})
        {
            const std::string name = sheet.substr(sheet.rfind('/') + 1);
            Write("data/" + sheet + ".ked",
                  name + "_size = { 1, 1 }\n" + name +
                      " = setmetatable({}, { __index = function() return { 0, 0, 1, 1 } end })");
            ASSERT_TRUE(KCORE::WriteWholeFile("data/" + sheet + ".tga", picture));
        }
        ASSERT_TRUE(KCORE::WriteWholeFile("data/letters.tga", picture));
        ASSERT_TRUE(KCORE::WriteWholeFile("data/letters.font", letters));
        Write("data/language/languages.ked", "");
        Write("data/loading.ked", "Background = '' ItemCount = 0");
        Write("data/scripts/LoadingScreens/LoadingScreenList.ked",
              "Default = 'data/loading.ked'"
              "Generic = { Count = 1, Files = { { Name = Default } } } Race, Stunt, Derby = Generic, "
              "Generic, Generic"
              " BackgroundCount = 0");
        std::string fonts = "Fonts = {";
        for (const char* name : {"Title", "HUDNumbers", "FontLarge", "FontMedium", "FontSmall", "FontTiny"})
            fonts += std::string(name) + " = { Texture = 'data/letters.tga', Data = 'data/letters.font' }, ";
        Write("data/global/Fonts/fonts.ked", fonts + "}");
    }

    static constexpr const char* kTables = R"(
        Settings { GlobalRules {} Races {} Derbies {} HunterPrey {} Stunt {} MultiplayerResultsUI {} }
        Data.Stunt.Stunt[2] {}
        Settings.MenuTabs { CurrentResults {} FinalResults {} SoundOptions {} }
        Settings.FunnyMissions { int NumFastestLap = 2; int NumBestWrecker = 1; int NumDerbyWin = 1 }
        Settings.UpgradeLevels { float SingleRaceAI = 0.25 }
        Data.Cars.Beginner.Mouse { byte[16] Upgrades = 0 }
        Data.Cars.Amateur.Fox { byte[16] Upgrades = 0 }
        Data.Cars.Professional.Wolf { byte[16] Upgrades = 0 }
        Data.Cars.Bonus.Bathtub { byte[16] Upgrades = 0 }
        Data.Cars.Beginner.Hare { byte[16] Upgrades = 0 }
        Rallion2.Cars { ref[] Car = Data.Cars.Beginner.Mouse, Data.Cars.Amateur.Fox, Data.Cars.Professional.Wolf,
                                    Data.Cars.Bonus.Bathtub, Data.Cars.Beginner.Hare }
        Rallion2.Upgrades {}
    )";

    static constexpr const char* kLevels = R"(
        Levels = { { Name = "Race", TrackPath = "race/", Rules = 1, Laps = 3 },
                   { Name = "Derby", TrackPath = "derby/", Rules = 3 },
                   { Name = "Stunt", TrackPath = "stunt/", Rules = 2, StuntType = 3 } }
    )";

    // Places 1 to 3 pay 800, 500 and 300 in a race, 2000, 1000 and 500 in a cup.
    static constexpr const char* kClasses = R"(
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

    // One record for each of the computer's seven drivers, the two that stand in for them, and each class of
    // cars.
    static std::string Tables()
    {
        std::string tables = kTables;
        for (int driver = 0; driver < 9; ++driver)
            for (int carClass = 0; carClass < 3; ++carClass)
                tables += "Rallion2.Profiles.Profile[" + std::to_string(driver) + "].Class[" +
                          std::to_string(carClass) + "] { int CarNum = 1; int Skin = 2 }\n";
        return tables;
    }

    struct CarDatabaseUse
    {
        explicit CarDatabaseUse(Garage& garage) { AcquireCarDatabase(garage); }
        ~CarDatabaseUse() { ReleaseCarDatabase(); }
    };

    WorkFolder folder_;
    std::optional<TestDatabase> database_;
    std::optional<CarDatabaseUse> cars_;
    SaveDevice saves_;

public:
    GameFlow* flow = nullptr;
    std::vector<Pad*> pads; // controllers 1 and up, beside the keyboard
    std::vector<int> heard;
};
