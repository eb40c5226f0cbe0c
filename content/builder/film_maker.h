#pragma once

#include "art/canvas.h"
#include "writers/avi_writer.h"

#include <functional>

enum class FilmShape
{
    Usual, // 640 x 480
    Wide,  // 848 x 480, showing more at both sides
};

// Draws a film, several frames in parallel, and compresses it. The canvas has the game's 640 x 480 units. As
// in hand-drawn animation, a drawing can be held for several frames.
Film MakeFilm(int frames, int framesPerSecond, const std::function<void(Canvas&, int frame)>& draw,
              int held = 1, FilmShape shape = FilmShape::Usual);
