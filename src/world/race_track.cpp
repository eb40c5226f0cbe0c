#include "world/race_track.h"

#include "app/loading_progress.h"
#include "app/settings.h"
#include "core/file.h"
#include "script/script_state.h"
#include "world/track_ai.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr int kMaxStartPoints = 100, kMaxSplitPoints = 64;

// Limits a count from a file to what a track can have.
int Limited(int count, int most)
{
    return std::clamp(count, 0, most);
}

// Whether a car can be placed there: not absurdly far away, and with axes of unit length.
bool IsValid(const StartPoint& point)
{
    constexpr float kFarthestSq = 1e10f; // m²
    bool isGood = LengthSq(point.position) < kFarthestSq;
    for (int row = 0; row < 3; ++row)
        isGood = isGood && std::fabs(Length(point.orientation.Row(row)) - 1.0f) < 0.1f;
    return isGood;
}

StartPoint ReadStartPoint(const ScriptValueRef& entry)
{
    StartPoint point;
    point.position = entry.GetFieldVector3("Position");
    const ScriptValueRef orientation = entry.GetField("Orientation");
    for (int row = 0; row < 3; ++row)
        point.orientation.SetRow(row, orientation.GetFieldVector3(std::array{"x", "y", "z"}[row]));
    if (!IsValid(point))
        entry.Refuse("no car can stand at a start point");
    return point;
}
} // namespace

RaceTrack::RaceTrack(const TrackPaths& paths, int weather, LoadingProgress* progress) : Track(paths)
{
    const auto advance = [&](float share)
    {
        if (progress)
            progress->Advance(share);
    };
    LoadSettings(StageTable::FromPath(stagePath), weather, progress, 0.2f, GetSettings().visual.sunFlare);
    advance(0.02f);
    LoadStageData(progress, 0.5f);
    collisionMesh.Load(stagePath + "geometry/track_cdb2.gen");
    advance(0.07f);
    LoadPlants();
    resetMap.Load(stagePath + "data");
    advance(0.04f);
}

bool RaceTrack::LoadStartPoints()
{
    startPoints.clear();
    const std::string path = stagePath + "data/startpoints.ked";
    if (!KCORE::File::Exists(path))
    {
        for (int i = 0; i < 8; ++i)
            startPoints.push_back({{2.0f * static_cast<float>(i), 0, 2}, {}});
        return false;
    }
    ScriptState script;
    script.RunFile(path);
    const ScriptValueRef list = script.GetGlobal("Startpoints");
    const int count = Limited(list.GetFieldInt("Count"), kMaxStartPoints);
    for (int i = 1; i <= count; ++i)
    {
        const ScriptStackGuard guard(script);
        startPoints.push_back(ReadStartPoint(ScriptValueRef::FromIndex(list, i)));
    }
    if (startPoints.empty())
        list.Refuse("expected at least one start point");
    return true;
}

bool RaceTrack::LoadSplitPoints()
{
    splitPoints.clear();
    const std::string path = stagePath + "data/splitpoints.ked";
    if (!KCORE::File::Exists(path))
        return false;
    ScriptState script;
    script.RunFile(path);
    const int count = Limited(script.GetGlobalInt("Count"), kMaxSplitPoints);
    const ScriptValueRef list = script.GetGlobal("Splitpoints");
    for (int i = 1; i <= count; ++i)
    {
        const ScriptStackGuard guard(script);
        const ScriptValueRef entry = ScriptValueRef::FromIndex(list, i);
        SplitPoint& point = splitPoints.emplace_back();
        point.position = entry.GetFieldVector3("Position");
        point.left = entry.GetFieldVector3("Left");
        point.right = entry.GetFieldVector3("Right");
    }
    PrepareSplitPoints();
    return true;
}

void RaceTrack::ReadAiPoints(ByteReader& file)
{
    const auto unused = [&file](int words) { file.Take(4 * words, "unused bytes"); };
    const auto place = [&file] { return file.Read<Vector3>("a start or split point"); };
    unused(1);
    startPoints.clear();
    for (size_t left = file.ReadCount(48, "start points"); left > 0; --left)
    {
        StartPoint point;
        point.position = place();
        for (int row = 0; row < 3; ++row)
            point.orientation.SetRow(row, place());
        if (!IsValid(point))
            file.Refuse("no car can stand at a start point");
        if (startPoints.size() < kMaxStartPoints)
            startPoints.push_back(point);
    }
    if (startPoints.empty())
        file.Refuse("expected at least one start point");
    unused(2);
    splitPoints.clear();
    for (size_t left = file.ReadCount(36, "split points"); left > 0; --left)
    {
        SplitPoint point;
        point.position = place();
        point.left = place();
        point.right = place();
        if (splitPoints.size() < kMaxSplitPoints)
            splitPoints.push_back(point);
    }
    unused(1);
    PrepareSplitPoints();
    unused(1);
}

void RaceTrack::PrepareSplitPoints()
{
    TrackAI* road = GetTrackAI();
    for (SplitPoint& point : splitPoints)
    {
        point.left.y = point.right.y = point.position.y = 0.0f;
        const Vector3 across = point.right - point.left;
        point.halfWidth = 0.5f * Length(across);
        point.forward = Normalized(Cross(across, {0, 1, 0}));

        const AISection* section = road ? road->FindSection(point.position, nullptr) : nullptr;
        if (!section)
            continue;
        point.sectionIndex = section->index;
        point.trackDistance = section->distance + section->AlongAt(point.position) * section->length;
        point.position = 0.5f * (point.left + point.right);
    }
}
