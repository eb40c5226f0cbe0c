#pragma once

#include "synth/wave.h"
#include "writers/sound.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

// One instrument's sound for a whole piece. The piece is a loop: what rings on past its
// end goes on at its begin.
class Part
{
public:
    explicit Part(double seconds) : wave_(FramesIn(seconds)) {}

    void Add(const Wave& sound, double at, float gain = 1.0f);
    // The effect hears the end before the begin, so that the loop has no seam.
    void Process(const std::function<void(Wave&)>& effect);

    const Wave& GetWave() const { return wave_; }

private:
    Wave wave_;
};

// The parts side by side, and the room that they were recorded in.
class Mixdown
{
public:
    explicit Mixdown(double seconds) : left_(FramesIn(seconds)), right_(left_.size()), room_(left_.size()) {}

    // -1 is hard left. `room` says how much of the part the room's microphones hear.
    void Add(const Part& part, float gain, float side, float room);
    // Brings the whole to full loudness, as a record has it.
    Sound Master();

private:
    void AddRoom();

    Wave left_, right_, room_;
};

// A line of music as a player writes it: words for the steps of some bars. "." is silence,
// "-" lets the last note go on; anything else begins a note.
struct Note
{
    std::string name;
    int step = 0;
    int steps = 1;
};
struct Line
{
    std::vector<Note> notes;
    int steps = 0;
};
Line ReadLine(std::string_view text);

// "E2", "F#4".
float HertzOf(std::string_view name);
// A fret of the low string, from the open E.
float HertzOfFret(int fret);
