#include "render/post_parameters.h"

#include "render/image.h"
#include "render/screen.h"

#include <algorithm>
#include <cmath>

namespace
{
uint32_t ToByte(float shift)
{
    return static_cast<uint32_t>(std::clamp(128.0f + std::round(255.0f * shift), 0.0f, 255.0f));
}
} // namespace

void ColourRamps::Load(const std::string& added, const std::string& takenAway)
{
    const std::string* const files[] = {&added, &takenAway};
    for (int i = 0; i < 2; ++i)
    {
        Image image;
        image.LoadTGA(*files[i]);
        const std::vector<uint32_t> pixels = image.ToARGB32();
        ramps_[i] = {};
        for (size_t p = 0; p < std::min<size_t>(pixels.size(), kLength); ++p)
            ramps_[i][p] = ChannelsOf(pixels[p]);
    }
}

void ColourRamps::Set(const Vector4& added, const Vector4& takenAway, const float (&factors)[4])
{
    colours_[0] = added;
    colours_[1] = takenAway;
    std::copy(std::begin(factors), std::end(factors), factors_);
}

std::array<uint32_t, ColourRamps::kLength> ColourRamps::Texels() const
{
    std::array<uint32_t, kLength> texels;
    for (int i = 0; i < kLength; ++i)
    {
        const Vector4* const terms[] = {&colours_[0], &colours_[1], &ramps_[0][i], &ramps_[1][i]};
        const auto shiftOf = [&](float Vector4::*channel)
        {
            return factors_[0] * terms[0]->*channel - factors_[1] * terms[1]->*channel +
                   factors_[2] * terms[2]->*channel - factors_[3] * terms[3]->*channel;
        };
        texels[i] = ToByte(shiftOf(&Vector4::w)) << 24 | ToByte(shiftOf(&Vector4::x)) << 16 |
                    ToByte(shiftOf(&Vector4::y)) << 8 | ToByte(shiftOf(&Vector4::z));
    }
    return texels;
}
