#include "formats/format.h"

#include "core/fatal_error.h"
#include "support/small_replay.h"

namespace
{
const FormatRegistration replay({
    "replay",
    [] { return SmallRecording().Write(); },
    [](ByteView bytes)
    {
        std::string message;
        const auto file = ReplayFile::Read({bytes.begin(), bytes.end()}, "test.rep", message);
        if (!file)
            FatalError("%s", message.c_str()); // the game shows it in the menu instead
        SmallRecording recording;
        file->LoadInto(recording.recorder);
        // Whatever the file says, a car must be able to drive by it.
        CarKeyFrame key, next;
        KeyTape<CarKeyFrame>::Reader reader(recording.recorder.participants[0]->car.tape);
        for (; reader.Next(next); key = next)
            if (next.time > key.time)
                InterpolateCar(key, next, 0.5f);
    },
});
} // namespace
