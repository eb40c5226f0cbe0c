#pragma once

class Track;

// Every sound of a race. Create it before the cars, which request samples of their own.
class RaceSounds
{
public:
    explicit RaceSounds(bool isStunt);
    ~RaceSounds();
    RaceSounds(const RaceSounds&) = delete;
    RaceSounds& operator=(const RaceSounds&) = delete;

    // Loads all requested samples. The track must outlive this object.
    void LoadSamples(const Track& track);

    // Three, two, one, go. Call it every frame; it plays when the number changes.
    void CountDown();
    // For a player on the podium: the crowd, and the winners' tune unless friends are still racing to the
    // music.
    void Cheer(bool isOver);

private:
    static constexpr int kNone = -1;

    int count_, go_, cheer_; // samples
    int number_ = kNone;     // last one played
    int lastCheer_ = -1;     // channel of the crowd behind the tune
};
