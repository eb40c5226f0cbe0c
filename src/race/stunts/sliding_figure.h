#pragma once

#include "core/maths.h"

#include <string>
#include <vector>

class StuntPlace;
struct StuntThrow;
namespace KVISUAL
{
class DynamicObject;
}

// A figure of several props that slides back and forth between two marks until somebody knocks a part off.
class SlidingFigure
{
public:
    // The first part sits on the line, and the others keep their offsets from it.
    void Load(const StuntPlace& place, const std::vector<std::string>& parts, const std::string& left,
              const std::string& right);

    // 0 is the left mark, 1 the right one. Heights do not change.
    void SlideTo(const StuntThrow& now, float share) const;
    // Lets all its parts fall.
    void Collapse(const StuntThrow& now) const;

    const Vector3& Left() const { return left_; }
    const Vector3& Right() const { return right_; }

private:
    std::vector<KVISUAL::DynamicObject*> parts_;
    Vector3 left_, right_;
};
