#include "builder/film_maker.h"

#include "writers/vp31_encoder.h"

#include <algorithm>
#include <future>

namespace
{
constexpr int kWidth = 640, kHeight = 480;
constexpr int kQuality = 34;
constexpr int kAtOnce = 4;

std::vector<uint32_t> DrawFrame(const std::function<void(Canvas&, int)>& draw, int frame)
{
    Canvas canvas(kWidth, kHeight);
    draw(canvas, frame);
    return canvas.ToArgb();
}
} // namespace

Film MakeFilm(int frames, int framesPerSecond, const std::function<void(Canvas&, int)>& draw, int held)
{
    Film film{kWidth, kHeight, framesPerSecond, {}, {}};
    Vp31Encoder encoder(kWidth, kHeight, framesPerSecond, kQuality);
    for (int first = 0; first < frames; first += kAtOnce * held)
    {
        std::vector<std::future<std::vector<uint32_t>>> drawn;
        for (int frame = first; frame < std::min(first + kAtOnce * held, frames); frame += held)
            drawn.push_back(std::async(std::launch::async, DrawFrame, std::cref(draw), frame));
        for (auto& picture : drawn)
        {
            film.frames.push_back(encoder.Encode(picture.get()));
            film.frames.resize(film.frames.size() + held - 1); // an empty frame: nothing changes
        }
    }
    return film;
}
