#pragma once

#include "world/ai_route.h"
#include "world/ai_sector_tree.h"

#include <functional>
#include <span>

class ByteReader;
class Player;
class RaceTrack;

// The road in sections. They determine where everyone is, how far they have come, where cars are reset, and
// what computer drivers know about the track. Empty between races.
class TrackAI
{
public:
    // Reads the stage's data/trackai.bin, or builds the sections from the lines in data/splines.ai. Also
    // loads the track's grid and split points.
    void Load(RaceTrack& track);
    // The same from an open file; `readPoints` reads the grid and split points. False if the file has no
    // routes.
    using PointReader = std::function<void(ByteReader& file)>;
    bool Read(ByteReader& file, const PointReader& readPoints);
    void Unload();

    // The section at a position, or null. The search starts at the hint and goes this many metres in both
    // directions. A hint on a reversed route gives a reversed section.
    AISection* FindSection(const Vector3& position, AISection* hint, float budget = 10000.0f);

    // Once per frame: collects the players whose driver is in the car, and counts those on each route.
    void UpdateActivePlayers(std::span<Player* const> players);
    std::span<Player* const> ActivePlayers() const { return activePlayers_; }
    void ClearVisitedFlags(); // when a race restarts

    float TrackLength() const { return trackLength_; }
    const Vector3& Centre() const { return centre_; }
    float Radius() const { return radius_; } // of an arena
    std::span<AIRoute> Routes() { return routes_; }
    // On the main road, wrapping round; null if there is none.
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

// The program's only instance. Null before it is acquired.
TrackAI* GetTrackAI();
void AcquireTrackAI();
void ReleaseTrackAI();
