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
    std::filesystem::path saves = {}; // folders from an earlier session
    std::filesystem::path replays = {};
};

// The game without a window, starting in the menus, with a race, a derby, a stunt and a small career. Each
// pass of its loop takes 10 ms. It draws on whatever device exists.
class GameWorld
{
public:
    enum Data
    {
        SMALL, // levels without a stage: their races have no cars and start at once
        WHOLE, // the data set
    };

    static constexpr int kRace = 1, kDerby = 2, kStunt = 3; // levels
    // Cars. The first three are open from the start.
    static constexpr int kMouse = 0, kFox = 1, kWolf = 2, kBathtub = 3, kHare = 4;

    explicit GameWorld(Data data = SMALL, const GameWorldExtras& extras = {});
    ~GameWorld();

    static void Write(const std::filesystem::path& path, std::string_view text);
    static void Post(const GameEvent& event) { GetEventManager()->PostEvent(event); }
    void RunPass()
    {
        timeNs += 10'000'000;
        flow->RunPass();
    }
    void RunUntil(GameFlow::State state);

    static void Execute(const std::string& script);
    static std::string Evaluate(const std::string& expression);

    // Opens a menu screen by the name of its table, and returns once it takes keys.
    void Menu(const char* screen);
    void WaitForMenu();

    PreRace& Next() { return flow->records.preRace; }
    void EnterRace();
    // Everybody crosses the line: the first player in this place, the others in order. In a stunt, all are
    // first.
    void FinishRace(int place);
    void BackToMenus();
    void Race(int place);

    // The button of each driving input has the input's number.
    struct Pad : RecordingDevice
    {
        platform::DeviceInput GetDefaultInput(platform::DrivingInput input) const override
        {
            using Kind = platform::DeviceInput::Kind;
            switch (input)
            {
            case platform::DrivingInput::Steer:
            case platform::DrivingInput::Accelerate:
                return RecordingDevice::GetDefaultInput(input);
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

    // Records the events from here on, in order; `kinds` are EVENTTYPE_ bits.
    void Listen(uint32_t kinds);

    static inline uint64_t timeNs = 1'000'000'000;

private:
    static void OnEvent(const GameEvent* event, void* world);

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
    std::vector<Pad*> pads; // controllers 1 and up, besides the keyboard
    std::vector<int> heard;
};
