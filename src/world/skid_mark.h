#pragma once

#include "core/exported.h"
#include "core/maths.h"
#include "render/render_device.h"

#include <array>
#include <cstdint>
#include <vector>

class CameraNode;
class SpriteStrip;

namespace KVISUAL
{
// The marks left by one wheel: ribbons in a ring buffer, where new ones overwrite the oldest.
class SkidMark
{
public:
    SkidMark();
    ~SkidMark();
    SkidMark(const SkidMark&) = delete;
    SkidMark& operator=(const SkidMark&) = delete;

    // Call it every step while the wheel leaves a mark, and EndStrip when it stops. The point is slightly
    // above the ground; `side` is the car's, for a stationary wheel. The column is the kind of mark: 0
    // rubber, 1 torn turf, 2 a furrow.
    void AddSegment(const Vector3& position, const Vector3& normal, const Vector3& side, float intensity,
                    float widthFactor, int column);
    void EndStrip();
    void Clear();

    void Register();                        // starts drawing it
    EXPORTED static void RemoveSkidMarks(); // stops drawing all of them
    // Draws the marks in view, up to 150 m away.
    static void DrawAll(Material& material, const CameraNode& camera);

    uint32_t colour = 0; // alpha is ignored
    float intensityScale = 1.0f;
    float halfWidth = 0.2f; // m, at a width factor of 1

    static constexpr int kVertices = 256;
    static constexpr int kStrips = 16;

    struct Strip
    {
        Vector3 minimum, maximum;
        int start = 0;
        int count = 0; // vertices, in pairs of left and right

        int End() const { return start + count; }
    };
    std::vector<Strip> Strips() const; // oldest first, for tests
    const SpriteVertex* Vertices() const { return vertices_.data(); }

private:
    Strip& Current() { return strips_[current_]; }
    int FreeVertices() const;
    void MakeRoom(int vertices);
    void FadeAhead(int index);
    void Extend();
    void BeginStrip(int column, const Vector3& position, uint32_t newColour);
    bool IsContinued(const Strip& strip) const;
    bool ContinuesPrevious(const Strip& strip) const;
    void AddTo(SpriteStrip& ribbons, const Strip& strip) const;
    void PlaceNewestPair(const Vector3& position, const Vector3& normal, const Vector3& side, float reach,
                         uint32_t newColour);
    template <typename Visit> void ForEachStrip(Visit visit) const
    {
        for (int i = head_;; i = (i + 1) % kStrips)
        {
            if (strips_[i].count > 0)
                visit(strips_[i]);
            if (i == current_)
                return;
        }
    }

    std::array<Strip, kStrips> strips_;
    int head_ = 0;
    int current_ = 0;
    std::vector<SpriteVertex> vertices_;
    float newestLength_ = 0.0f; // of the piece still following the wheel
    int column_ = 0;
    bool isOpen_ = false;
};
} // namespace KVISUAL

using KVISUAL::SkidMark;
