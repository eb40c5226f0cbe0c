#include "shapes/track_cameras.h"

#include "builder/script_text.h"

#include <cstdio>

namespace
{
constexpr float kPart = 110.0f;                // metres of the lap for each camera, or a bit more
constexpr float kAside = 2.5f, kHeight = 3.5f; // behind the wall, and over the road
constexpr float kReach = 20.0f;                // what it sees to both sides of the road
constexpr float kOverlap = 15.0f;              // and beyond its part

std::string Text(const char* format, auto... values)
{
    char text[160];
    std::snprintf(text, sizeof text, format, values...);
    return text;
}

// 1 where the road bends to the left, so that the right side is the outer one, or -1.
float OuterSide(const Course& course, float distance)
{
    constexpr float kLook = 20.0f;
    const Vector3 before = course.At(distance - kLook).forward, after = course.At(distance + kLook).forward;
    return Cross(before, after).y < 0.0f ? 1.0f : -1.0f;
}

// A ribbon along the road.
std::string Area(const Course& course, float from, float to)
{
    constexpr int kSteps = 8;
    std::string corners;
    for (int i = 0; i < 2 * kSteps; ++i)
    {
        const bool isWayBack = i >= kSteps;
        const float step = static_cast<float>(isWayBack ? 2 * kSteps - 1 - i : i) / (kSteps - 1);
        const Vector3 corner = course.At(from + (to - from) * step).At(isWayBack ? kReach : -kReach);
        corners += Text("{ %.1f, %.1f }, ", corner.x, corner.z);
    }
    return "    Area = { " + corners + "},\n";
}

std::string Camera(const Stage& stage, float from, float to, bool travels)
{
    const Course& course = stage.line;
    const float length = to - from,
                side = (stage.gateHalfWidth + kAside) * OuterSide(course, from + 0.6f * length);
    std::string cars, places, targets, zooms;
    const int keys = travels ? 4 : 1;
    for (int i = 0; i < keys; ++i)
    {
        // It is overtaken: ahead of the car at first, and behind it at last.
        const float way = static_cast<float>(i) / 3.0f;
        const Station place = course.At(from + length * (travels ? 0.35f + 0.4f * way : 0.6f));
        cars += "{ CarPosition = " + ScriptText(course.At(from + length * way).place) + " }, ";
        places += "{ Position = " + ScriptText(place.At(side, kHeight)) + " }, ";
        targets += "{ Offset = { 0, 0.4, 0 } }, ";
        zooms += "{ FOV = 70, VirtualDistance = 20 }, ";
    }
    return Text("  { AnimationType = %d, PositionType = 1, TargetType = 2, ZoomType = 2,\n",
                travels ? 2 : 1) +
           "    MinDisplayTime = 2.5, MaxDisplayTime = 8,\n" +
           (travels ? "    AnimationFrames = { " + cars + "},\n" : "") + "    PositionFrames = { " + places +
           "},\n    TargetFrames = { " + targets + "},\n    ZoomFrames = { " + zooms + "},\n" +
           Area(course, from - kOverlap, to + kOverlap) + "  },\n";
}
} // namespace

std::string TrackCameras(const Stage& stage)
{
    const int count = static_cast<int>(stage.line.Length() / kPart);
    const float length = stage.line.Length() / static_cast<float>(count);
    std::string script = "Cameras = {\n";
    for (int i = 0; i < count; ++i)
        script +=
            Camera(stage, length * static_cast<float>(i), length * static_cast<float>(i + 1), i % 5 == 2);
    return script + "}\n";
}
