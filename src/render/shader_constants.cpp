#include "render/shader_constants.h"

#include <algorithm>
#include <cstring>

using platform::GlBuffer;

void RegisterFile::Set(int first, std::span<const Vector4> values)
{
    const int end = std::min<int>(first + values.size(), values_.size());
    if (first < 0 || first >= end)
        return;
    if (std::memcmp(&values_[first], values.data(), (end - first) * sizeof(Vector4)) == 0)
        return;
    std::copy_n(values.begin(), end - first, values_.begin() + first);
    dirtyFirst_ = dirtyFirst_ == dirtyEnd_ ? first : std::min(dirtyFirst_, first);
    dirtyEnd_ = std::max(dirtyEnd_, end);
}

void RegisterFile::SetMatrix(int first, const Matrix4& matrix)
{
    Vector4 columns[4];
    for (int c = 0; c < 4; ++c)
        columns[c] = {matrix[0][c], matrix[1][c], matrix[2][c], matrix[3][c]};
    Set(first, columns);
}

void RegisterFile::Open()
{
    std::fill(values_.begin(), values_.end(), Vector4{});
    buffer_ = std::make_unique<GlBuffer>(values_.size() * sizeof(Vector4), GlBuffer::Use::Stream);
    buffer_->BindAsConstants(block_);
    dirtyFirst_ = 0;
    dirtyEnd_ = values_.size();
}

void RegisterFile::Upload()
{
    if (dirtyFirst_ == dirtyEnd_)
        return;
    buffer_->Write(dirtyFirst_ * sizeof(Vector4), &values_[dirtyFirst_],
                   (dirtyEnd_ - dirtyFirst_) * sizeof(Vector4));
    dirtyFirst_ = dirtyEnd_ = 0;
}

void ShaderConstants::Open()
{
    vertex.Open();
    pixel.Open();
    deviceBuffer_ = std::make_unique<GlBuffer>(sizeof device, GlBuffer::Use::Stream);
    deviceBuffer_->BindAsConstants(platform::BLOCK_DEVICE);
    deviceBuffer_->Write(0, &device, sizeof device);
    uploadedDevice_ = device;
}

void ShaderConstants::Close()
{
    vertex.Close();
    pixel.Close();
    deviceBuffer_.reset();
}

void ShaderConstants::Upload()
{
    vertex.Upload();
    pixel.Upload();
    if (device == uploadedDevice_)
        return;
    deviceBuffer_->Write(0, &device, sizeof device);
    uploadedDevice_ = device;
}
