#include "builder/film_maker.h"

#include "writers/vp31_encoder.h"

#include <algorithm>
#include <future>

namespace
{
constexpr int kWidth = 640, kWide = 848, kHeight = 480;
constexpr int kQuality = 50;
constexpr int kAtOnce = 4;

std::vector<uint32_t> DrawFrame(const std::function<void(Canvas&, int)>& draw, int frame, int width)
{
    Canvas canvas(width, kHeight, 1.0f, {static_cast<float>(width - kWidth) / 2, 0});
    draw(canvas, frame);
    return canvas.ToArgb();
}
} // namespace

Film MakeFilm(int frames, int framesPerSecond, const std::function<void(Canvas&, int)>& draw, int held,
              FilmShape shape)
{
    const int width = shape == FilmShape::Wide ? kWide : kWidth;
    Film film{width, kHeight, framesPerSecond, {}, {}};
    Vp31Encoder encoder(width, kHeight, framesPerSecond, kQuality);
    for (int first = 0; first < frames; first += kAtOnce * held)
    {
        std::vector<std::future<std::vector<uint32_t>>> drawn;
        for (int frame = first; frame < std::min(first + kAtOnce * held, frames); frame += held)
            drawn.push_back(std::async(std::launch::async, DrawFrame, std::cref(draw), frame, width));
        for (auto& picture : drawn)
        {
            film.frames.push_back(encoder.Encode(picture.get()));
            film.frames.resize(film.frames.size() + held - 1); // an empty frame repeats the last one
        }
    }
    return film;
}
