#pragma once

#include "world/ai_route.h"
#include "world/ai_sector_tree.h"

#include <functional>
#include <span>

class ByteReader;
class Player;
class RaceTrack;

// The road in sections: where everybody is, how far they have come, where cars are put
// back, and what the computer's drivers see of the track. Empty between races.
class TrackAI
{
public:
    // Reads the stage's data/trackai.bin, or builds the sections between the lines of
    // data/splines.ai. Grid and split points of the track come with them.
    void Load(RaceTrack& track);
    // The same from an open file, whose grid and split points go to the reader. False when
    // it has no routes.
    using PointReader = std::function<void(ByteReader& file)>;
    bool Read(ByteReader& file, const PointReader& readPoints);
    void Unload();

    // The section that contains the place, or null. The search begins at the hint and goes
    // so many metres both ways. Whose hint is of the roads the other way round gets such a section.
    AISection* FindSection(const Vector3& position, AISection* hint, float budget = 10000.0f);

    // Once a frame: those whose driver sits in his car, and how many are on each route.
    void UpdateActivePlayers(std::span<Player* const> players);
    std::span<Player* const> ActivePlayers() const { return activePlayers_; }
    void ClearVisitedFlags(); // at a restart

    float TrackLength() const { return trackLength_; }
    const Vector3& Centre() const { return centre_; }
    float Radius() const { return radius_; } // of an arena
    std::span<AIRoute> Routes() { return routes_; }
    // Of the main road, counted around it; null without one.
    AISection* GetSection(int i) { return routes_.empty() ? nullptr : routes_.front().GetSection(i); }

    AISectorTree sectorTree;

private:
    void Take(std::vector<AIRoute> routes);

    std::vector<AIRoute> routes_, reversed_;
    float trackLength_ = 0.0f;
    Vector3 centre_;
    float radius_ = 10.0f;
    std::vector<Player*> activePlayers_;
};

// The program has one. Null before it is acquired.
TrackAI* GetTrackAI();
void AcquireTrackAI();
void ReleaseTrackAI();
