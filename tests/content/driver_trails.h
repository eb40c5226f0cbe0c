#pragma once

#include "ai/ai_player.h"
#include "road_picture.h"
#include "vehicle/car.h"

#include <deque>
#include <map>
#include <string>
#include <vector>

// Records where computer drivers go and what is on their minds, to draw it on the track.
class DriverTrails
{
public:
    // Call it several times a second.
    void Add(const AIPlayer& driver)
    {
        const Mind mind = MindOf(driver);
        const Vector3 place = driver.car->body.Position();
        DrivenWay*& way = current_[&driver];
        constexpr float kReset = 20.0f; // m between two calls: the car was reset
        const bool isConnected = way && Length(place - way->places.back()) < kReset;
        if (!isConnected || way->label != mind.label)
        {
            const Vector3 from = isConnected ? way->places.back() : place;
            way = &ways_.emplace_back(DrivenWay{{from}, mind.colour, mind.label});
        }
        way->places.push_back(place);
    }

    // Into pictures/<name>.png.
    void Draw(const std::string& name) const
    {
        DrawRoad(name, *GetTrackAI(), {}, std::vector(ways_.begin(), ways_.end()));
    }

private:
    struct Mind
    {
        uint32_t colour;
        const char* label;
    };
    static Mind MindOf(const AIPlayer& driver)
    {
        switch (driver.behaviour.GetState())
        {
        case AIBehaviour::AIRBORNE:
            return {0x00B8FF, "airborne"};
        case AIBehaviour::OFF_TRACK:
            return {0xFF9800, "off the track"};
        case AIBehaviour::RECOVER:
            return {0xFF2DD4, "backing off a wall"};
        default:
            break;
        }
        switch (driver.targeting.GetMode())
        {
        case AITargeting::OVERTAKE:
            return {0x52E05A, "overtaking"};
        case AITargeting::BLOCK:
            return {0xFFE600, "blocking"};
        case AITargeting::BUMP:
            return {0xFF2A1F, "bumping"};
        default:
            return {0xFFFFFF, "racing"};
        }
    }

    std::deque<DrivenWay> ways_; // stay in place while others are added
    std::map<const AIPlayer*, DrivenWay*> current_;
};
