#include "world/track_ai.h"

#include "core/byte_reader.h"
#include "core/file.h"
#include "core/use_counted.h"
#include "vehicle/player.h"
#include "world/ai_route_builder.h"
#include "world/race_track.h"
#include "world/track_ai_file.h"

#include <algorithm>

namespace
{
UseCounted<TrackAI> trackAI;

// The first section that contains the position, walking at most this many metres or one lap.
AISection* Walk(AISection* section, AISection* AISection::*step, const Vector3& position, float budget,
                size_t lap)
{
    for (; lap > 0 && budget > 0; --lap)
    {
        if (section->Contains(position) == AISection::INSIDE)
            return section;
        budget -= section->length;
        section = section->*step;
    }
    return nullptr;
}
} // namespace

TrackAI* GetTrackAI()
{
    return trackAI.Get();
}

void AcquireTrackAI()
{
    trackAI.Acquire();
}

void ReleaseTrackAI()
{
    trackAI.Release();
}

void TrackAI::Unload()
{
    routes_.clear();
    reversed_.clear();
    activePlayers_.clear();
    sectorTree.Clear();
    trackLength_ = 0;
    centre_ = {};
    radius_ = 10.0f;
}

void TrackAI::Load(RaceTrack& track)
{
    Unload();
    const std::string folder = track.stagePath + "data/";
    bool hasPoints = false;
    if (const std::string path = folder + "trackai.bin"; KCORE::File::Exists(path))
    {
        const Bytes bytes = KCORE::File::ReadAll(path);
        ByteReader file(bytes, path);
        Read(file,
             [&](ByteReader& points)
             {
                 track.ReadAiPoints(points);
                 hasPoints = true;
             });
    }
    if (routes_.empty() && KCORE::File::Exists(folder + "splines.ai"))
        Take(BuildRoutes(folder + "splines.ai",
                         GroundProbe(track.collisionMesh, track.physicsSurfaces.data())));
    if (!hasPoints)
    {
        track.LoadStartPoints();
        track.LoadSplitPoints();
    }
}

bool TrackAI::Read(ByteReader& file, const PointReader& readPoints)
{
    Take(track_ai_file::ReadRoutes(file));
    if (routes_.empty())
        return false;
    auto tag = file.Read<uint32_t>("tag");
    if (tag == track_ai_file::POINTS)
    {
        readPoints(file);
        tag = file.Read<uint32_t>("tag");
    }
    if (tag == track_ai_file::SECTOR_TREE)
        sectorTree.Read(file, routes_);
    return true;
}

void TrackAI::Take(std::vector<AIRoute> routes)
{
    routes_ = std::move(routes);
    if (routes_.empty() || routes_.front().sections.empty())
        return;
    AIRoute& main = routes_.front();
    trackLength_ = main.Length();
    reversed_ = Reversed(routes_);
    for (std::vector<AIRoute>* roads : {&routes_, &reversed_})
        for (AIRoute& route : *roads)
            route.ComputeDistances(trackLength_);

    Vector3 sum;
    for (const AISection& section : main.sections)
        sum += section.leftPoint + section.rightPoint;
    centre_ = sum * (0.5f / static_cast<float>(main.sections.size()));
    const AISection& first = main.sections.front();
    radius_ = std::max(Length(first.leftPoint - centre_), Length(first.rightPoint - centre_));
}

AISection* TrackAI::FindSection(const Vector3& position, AISection* hint, float budget)
{
    if (hint && hint->route->isReversed)
    {
        const AISection* const found = FindSection(position, hint->opposite, budget);
        return found ? found->opposite : nullptr;
    }
    if (sectorTree.IsLoaded())
        return sectorTree.FindSection(position, hint, trackLength_);
    if (!hint)
        hint = GetSection(0);
    if (!hint)
        return nullptr;

    const AISection::Side side = hint->Contains(position);
    if (side == AISection::INSIDE)
        return hint;
    size_t lap = 0;
    for (const AIRoute& route : routes_)
        lap += route.sections.size();
    const auto forwards = [&] { return Walk(hint->next, &AISection::next, position, budget, lap); };
    const auto backwards = [&] { return Walk(hint->prev, &AISection::prev, position, budget, lap); };
    if (side == AISection::BEHIND)
    {
        AISection* const found = backwards();
        return found ? found : forwards();
    }
    AISection* const found = forwards();
    return found ? found : backwards();
}

void TrackAI::UpdateActivePlayers(std::span<Player* const> players)
{
    activePlayers_.clear();
    for (std::vector<AIRoute>* roads : {&routes_, &reversed_})
        for (AIRoute& route : *roads)
            route.playersOnRoute = 0;
    for (Player* player : players)
    {
        if (player->isDriverOut)
            continue;
        activePlayers_.push_back(player);
        if (const AISection* section = player->progress.section)
            ++section->route->playersOnRoute;
    }
}

void TrackAI::ClearVisitedFlags()
{
    for (AIRoute& route : routes_)
        for (AISection& section : route.sections)
            section.visited = false;
}
