#pragma once

#include <string>

// Folders of a level: files shared by all tracks in a landscape, the track, and one of its stages. Each path
// ends with a slash.
struct TrackPaths
{
    std::string gfxSetPath;
    std::string trackPath;
    std::string stagePath;
};

// A stage's tables in the database: Data.Track.Forest.Forest1.A.
struct StageTable
{
    std::string landscape, track, stage;

    // From a stage's path: "data/Tracks/Forest/Forest1/A/".
    static StageTable FromPath(const std::string& stagePath);
    std::string TrackName() const { return "Data.Track." + landscape + "." + track; }
    std::string StageName() const { return TrackName() + "." + stage; }
    std::string WeatherName(int weather) const
    {
        return StageName() + ".Weather[" + std::to_string(weather) + "]";
    }
};
