#pragma once

class Track;

// All that a race can be heard by, as long as this lives: made before the cars, which ask for
// samples of their own.
class RaceSounds
{
public:
    explicit RaceSounds(bool isStunt);
    ~RaceSounds();
    RaceSounds(const RaceSounds&) = delete;
    RaceSounds& operator=(const RaceSounds&) = delete;

    // Reads what was asked for. The track must last as long.
    void LoadSamples(const Track& track);

    // Three, two, one, go: called in every picture, heard when a number appears.
    void CountDown();
    // The crowd and the tune for who is on the podium.
    void Cheer();

private:
    static constexpr int kNone = -1;

    int count_, go_, cheer_; // samples
    int number_ = kNone;     // that was heard last
};
