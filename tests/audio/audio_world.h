#pragma once

#include "app/event_manager.h"
#include "app/settings.h"
#include "audio/arena_sounds.h"
#include "audio/collision_sounds.h"
#include "audio/sound_system.h"
#include "core/file.h"
#include "core/timer.h"
#include "script/script_host.h"
#include "support/heard.h"
#include "support/work_folder.h"
#include "writers/ogg_writer.h"
#include "writers/wav_writer.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

// The sound system with a small data set, no device, and a clock that only advances while somebody listens.
class AudioWorld : public testing::Test
{
protected:
    AudioWorld()
    {
        now = 0;
        Timer::SetClock([] { return now; });
        AcquireEventManager();
        AcquireScriptHost();
        GetScriptHost()->Startup();
        SoundSystem::InitAudioScriptFunctions(*GetScriptHost()->GetState());
        GetSettings().audio.sfxVolume = 100;
        GetSettings().audio.musicVolume = 100;
    }

    ~AudioWorld() override
    {
        ArenaSounds::Free();
        CollisionSounds::Free();
        SoundSystem::Shutdown();
        ReleaseScriptHost();
        ReleaseEventManager();
        Settings::SetDefaults();
        Timer::SetClock(nullptr);
    }

    static void Write(const std::string& path, const Bytes& bytes)
    {
        ASSERT_TRUE(KCORE::WriteWholeFile(path, bytes)) << path;
    }
    static void WriteText(const std::string& path, const std::string& text)
    {
        const auto* bytes = reinterpret_cast<const std::byte*>(text.data());
        Write(path, Bytes(bytes, bytes + text.size()));
    }

    static void EnterStuntArena()
    {
        WriteText("data/sound/collision_sounds.ked", "CollisionSoundTypes = {}");
        CollisionSounds::Load(true);
        ArenaSounds::Load();
    }

    // Runs the game for this long and returns what it plays.
    static Heard Hear(int ms)
    {
        Heard heard;
        for (int left = ms; left > 0; left -= 10)
        {
            now += 10'000'000;
            SoundSystem::Update();
            const Heard step = Listen(SoundSystem::GetMixer(), 441);
            heard.left.insert(heard.left.end(), step.left.begin(), step.left.end());
            heard.right.insert(heard.right.end(), step.right.begin(), step.right.end());
        }
        return heard;
    }

    inline static uint64_t now = 0;
    WorkFolder folder;
};
