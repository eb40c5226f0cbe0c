#include "render/shader_constants.h"

#include <algorithm>
#include <cstring>
#include <utility>

using platform::GlBuffer;

void ConstantStream::Open()
{
    constexpr int kRoom = 1024; // changes until the card gives new memory
    const int step = GlBuffer::kConstantsAlignment;
    step_ = (bytes_ + step - 1) / step * step;
    buffer_ = std::make_unique<GlBuffer>(kRoom * step_, GlBuffer::Use::Stream);
    end_ = kRoom * step_;
    place_ = 0;
}

void ConstantStream::Write(const void* constants)
{
    if (place_ == end_)
    {
        buffer_->Renew();
        place_ = 0;
    }
    buffer_->Write(place_, constants, bytes_);
    buffer_->BindAsConstants(block_, place_, bytes_);
    place_ += step_;
}

void RegisterFile::Set(int first, std::span<const Vector4> values)
{
    const int end = std::min<int>(first + values.size(), values_.size());
    if (first < 0 || first >= end)
        return;
    if (std::memcmp(&values_[first], values.data(), (end - first) * sizeof(Vector4)) == 0)
        return;
    std::copy_n(values.begin(), end - first, values_.begin() + first);
    hasChanged_ = true;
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
    stream_.Open();
    hasChanged_ = true;
}

void RegisterFile::Upload()
{
    if (std::exchange(hasChanged_, false))
        stream_.Write(values_.data());
}

void ShaderConstants::Open()
{
    vertex.Open();
    pixel.Open();
    deviceStream_.Open();
    deviceStream_.Write(&device);
    uploadedDevice_ = device;
}

void ShaderConstants::Close()
{
    vertex.Close();
    pixel.Close();
    deviceStream_.Close();
}

void ShaderConstants::Upload()
{
    vertex.Upload();
    pixel.Upload();
    if (device == uploadedDevice_)
        return;
    deviceStream_.Write(&device);
    uploadedDevice_ = device;
}
