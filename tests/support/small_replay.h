#pragma once

#include "core/wide_text.h"
#include "replay/race_recorder.h"
#include "replay/replay_file.h"

#include <memory>

// A recording of two players: both cars drive in a straight line, the second driver falls. Between them is a
// record without a car.
struct SmallRecording
{
    SmallRecording()
    {
        KeyFramer::InitMemoryPool(2, 10, 2, 10);
        for (const int record : {0, 2})
        {
            recorder.participants[record] = std::make_unique<RaceRecorder::Participant>();
            KeyTape<CarKeyFrame>& tape = recorder.participants[record]->car.tape;
            tape.Clear();
            CarKeyFrame key;
            key.marks[CarKeyFrame::VALID] = 1;
            for (; key.time <= 1000; key.time += 200)
            {
                key.motion.position = {static_cast<float>(record), 0.5f,
                                       0.01f * static_cast<float>(key.time)};
                tape.Append(key);
            }
        }
        KeyTape<RagdollKeyFrame>& driver = recorder.participants[2]->driver.tape;
        driver.Clear();
        RagdollKeyFrame fall;
        for (fall.time = 500; fall.time < 1000; fall.time += 150)
        {
            fall.motion.positions[0].y = 3.0f - 0.001f * static_cast<float>(fall.time);
            driver.Append(fall);
        }

        head.race = {.mode = GM_SINGLE_RACE, .level = 1, .laps = 3, .numPlayers = 1};
        head.numPlayers = 3;
        head.players[0].type = PLAYERTYPE_LOCAL;
        head.players[2].type = PLAYERTYPE_AI;
        head.players[2].car = 4;
    }

    Bytes Write() const { return ReplayFile::Write(head, recorder); }

    RaceRecorder recorder;
    ReplayFile::Head head;
};
