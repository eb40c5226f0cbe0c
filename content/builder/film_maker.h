#pragma once

#include "art/canvas.h"
#include "writers/avi_writer.h"

#include <functional>

enum class FilmShape
{
    Usual, // 640 x 480
    Wide,  // 848 x 480, with as much more on both sides
};

// Draws a film, some pictures at the same time, and compresses it. The canvas has the
// game's 640 x 480 units. As in a drawn film each picture may be held for several frames.
Film MakeFilm(int frames, int framesPerSecond, const std::function<void(Canvas&, int frame)>& draw,
              int held = 1, FilmShape shape = FilmShape::Usual);
