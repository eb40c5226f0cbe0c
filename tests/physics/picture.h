#pragma once

#include "core/maths.h"
#include "physics/box.h"

#include <cstdint>
#include <string>
#include <vector>

// Draws lines in 3D as a camera sees them, to look at.
class Picture
{
public:
    Picture(int width, int height, const Vector3& eye, const Vector3& target);

    void Line(const Vector3& from, const Vector3& to, uint32_t argb);
    void Box(const ::Box& box, const Matrix4& pose, uint32_t argb);
    void Save(const std::string& name) const; // as pictures/<name>.tga

private:
    Vector3 ToCamera(const Vector3& point) const;

    int width_, height_;
    Matrix4 camera_; // its axes and position
    std::vector<uint32_t> pixels_;
};
