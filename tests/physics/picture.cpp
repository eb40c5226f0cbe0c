#include "physics/picture.h"

#include "writers/tga_writer.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

Picture::Picture(int width, int height, const Vector3& eye, const Vector3& target)
    : width_(width), height_(height), pixels_(static_cast<size_t>(width) * height, 0xFF202428)
{
    const Vector3 forward = Normalized(target - eye), right = Normalized(Cross({0, 1, 0}, forward));
    camera_.SetRow(0, right);
    camera_.SetRow(1, Cross(forward, right));
    camera_.SetRow(2, forward);
    camera_.SetTranslation(eye);
}

Vector3 Picture::ToCamera(const Vector3& point) const
{
    return TransformDirectionInverse(point - camera_.Translation(), camera_);
}

void Picture::Line(const Vector3& from, const Vector3& to, uint32_t argb)
{
    constexpr float kNear = 0.1f;
    Vector3 a = ToCamera(from), b = ToCamera(to);
    if (a.z > b.z)
        std::swap(a, b);
    if (b.z < kNear)
        return;
    if (a.z < kNear)
        a += (b - a) * ((kNear - a.z) / (b.z - a.z));

    const auto toScreen = [&](const Vector3& p) {
        return Vector2{0.5f * width_ + p.x / p.z * height_, 0.5f * height_ - p.y / p.z * height_};
    };
    const Vector2 start = toScreen(a), end = toScreen(b);
    const float length = std::max(std::fabs(end.x - start.x), std::fabs(end.y - start.y));
    const int steps = static_cast<int>(std::min(length, 1e5f)) + 1;
    for (int i = 0; i <= steps; ++i)
    {
        const int x = static_cast<int>(start.x + (end.x - start.x) * i / steps);
        const int y = static_cast<int>(start.y + (end.y - start.y) * i / steps);
        if (x >= 0 && x < width_ && y >= 0 && y < height_)
            pixels_[static_cast<size_t>(y) * width_ + x] = argb;
    }
}

void Picture::Box(const ::Box& box, const Matrix4& pose, uint32_t argb)
{
    const auto corner = [&](int i)
    {
        const Vector3 offset{i & 1 ? box.half.x : -box.half.x, i & 2 ? box.half.y : -box.half.y,
                             i & 4 ? box.half.z : -box.half.z};
        return TransformPoint(box.centre + offset, pose);
    };
    for (int i = 0; i < 8; ++i)
        for (const int bit : {1, 2, 4})
            if (!(i & bit))
                Line(corner(i), corner(i | bit), argb);
}

void Picture::Save(const std::string& name) const
{
    std::filesystem::create_directories("pictures");
    const Bytes file = WriteTga(width_, height_, pixels_);
    std::ofstream("pictures/" + name + ".tga", std::ios::binary)
        .write(reinterpret_cast<const char*>(file.data()), static_cast<std::streamsize>(file.size()));
}
