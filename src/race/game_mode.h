#pragma once

#include <climits>
#include <memory>
#include <vector>

struct RaceRecords;

// What one participant has reached.
struct PlayerScore
{
    static constexpr int kNoTime = INT_MAX;

    int GetPositionPoints() const;
    bool IsDone() const { return finished || out; }

    int index = 0;          // from 0
    int position = 0;       // until somebody has driven
    int visualPosition = 0; // without shared places
    bool finished = false;
    bool out = false;
    int finishTime = kNoTime; // milliseconds

    int superFlips = 0;
    int whammos = 0;
    int powerHits = 0;
    int blastOuts = 0;
    int wrecks = 0;
    int ragdolls = 0;
    int bigAirs = 0;
};

// The rules of an event: who is done, who leads, and what comes out of it.
class GameMode
{
public:
    virtual ~GameMode() = default;

    void CreateScores(int numPlayers, int laps);
    PlayerScore* FindScore(int player); // from 1; null when there is none
    bool AreAllPlayersDone() const;
    // Whether the pause button belongs to the mode at the moment.
    virtual bool RefusesPause() const { return false; }

    // Writes the results and posts the end of the race. An event that the local players
    // have not ended counts as aborted, unless it is forced.
    void Finish(RaceRecords& records, bool forced);

    int laps = 0;

private:
    std::vector<PlayerScore> scores_;
};
