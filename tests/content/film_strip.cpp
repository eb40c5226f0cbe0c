#include "film_strip.h"

#include "render/camera_node.h"

#include <cmath>
#include <set>

FilmStrip::FilmStrip(int pictures, int width, int height)
    : width_(width), height_(height), device_(pictures * width, height, 4)
{
    device_.LoadShaders();
    device_->Clear(0xFFB8D0D8, 1.0f, CLEAR_COLOUR | CLEAR_DEPTH);
    device_->BeginScene(0);
    device_->SetRenderOption(RO_CULL, CULL_COUNTER_CLOCKWISE); // as in a race
    device_->SetSunLight(Normalized({0.5f, -1.0f, 0.6f}), {0.7f, 0.65f, 0.55f});
    device_->SetAmbientSH({0.3f, 0.32f, 0.38f}, 1.0f, {2, 0.4f, 0, 0}, {2, 0.4f, 0, 0}, {2, 0.4f, 0, 0});
}

void FilmStrip::Take(std::span<SceneNode* const> nodes, const Vector3& eye, const Vector3& target)
{
    device_->SetViewport(taken_++ * width_, 0, width_, height_);
    CameraNode camera;
    const Vector3 forward = Normalized(target - eye), right = Normalized(Cross({0, 1, 0}, forward));
    camera.world.SetRow(0, right);
    camera.world.SetRow(1, Cross(forward, right));
    camera.world.SetRow(2, forward);
    camera.world.SetTranslation(eye);
    const float x = 0.05f, y = x * static_cast<float>(height_) / static_cast<float>(width_);
    device_->SetCamera(camera.world);
    device_->SetProjection({-x, x, -y, y, 0.1f, 100.0f, false});
    DrawGround(target);

    RenderQueue queue;
    for (SceneNode* node : nodes)
        Submit(*node, camera, queue);
    queue.FlushSorted(BUCKET_CARS);
    queue.FlushNodeConstant(BUCKET_SKINNED);
    queue.FlushBackToFront(BUCKET_CAR_GLASS);
}

void FilmStrip::Submit(SceneNode& node, const CameraNode& camera, RenderQueue& queue)
{
    node.drawParameter = 0xFFFF0001; // full light
    node.Submit(camera, 0, queue);
    for (SceneNode* child = node.FirstChild(); child; child = child->NextSibling())
        Submit(*child, camera, queue);
}

size_t FilmStrip::ColoursOfLast()
{
    std::set<uint32_t> colours;
    const std::vector<uint32_t> pixels = device_->ReadBackBuffer();
    for (int y = 0; y < height_; ++y)
    {
        const auto row = pixels.begin() + static_cast<ptrdiff_t>(y) * device_->screenWidth;
        colours.insert(row + (taken_ - 1) * width_, row + taken_ * width_);
    }
    return colours.size();
}

void FilmStrip::DrawGround(const Vector3& around)
{
    constexpr int kReach = 6;
    constexpr uint32_t kLine = 0xFF6A7A60;
    const float x = std::round(around.x), z = std::round(around.z);
    for (int i = -kReach; i <= kReach; ++i)
    {
        const auto offset = static_cast<float>(i);
        device_->AddLine({x + offset, 0, z - kReach}, {x + offset, 0, z + kReach}, kLine);
        device_->AddLine({x - kReach, 0, z + offset}, {x + kReach, 0, z + offset}, kLine);
    }
    device_->FlushImmediate();
}
