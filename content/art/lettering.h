#pragma once

#include "art/path.h"

#include <functional>
#include <memory>
#include <string>

// A typeface that gives its letters as outlines, so they can be slanted, bent and outlined like any other
// shape.
class Typeface
{
public:
    explicit Typeface(const std::string& file);
    ~Typeface();

    // One line of UTF-8 text with capitals `height` tall, from `left` along `baseline`.
    Path Line(const std::string& text, float height, float left, float baseline, float spacing = 0.0f) const;
    float Width(const std::string& text, float height, float spacing = 0.0f) const;
    Path Centred(const std::string& text, float height, float middle, float baseline,
                 float spacing = 0.0f) const;

    Path Letter(char32_t letter, float height, float left, float baseline) const;
    float Width(char32_t letter, float height) const;

    // A hinted letter, for text drawn at its exact pixel size: stems and bars start on whole pixels. The
    // origin is the pen position on the baseline.
    struct FittedLetter
    {
        Path outline;
        int advance = 0;
    };
    FittedLetter Fitted(char32_t letter, float height) const;
    bool Has(char32_t letter) const;

private:
    // Returns the width of the line.
    float ForEachLetter(const std::string& text, float height, float spacing,
                        const std::function<void(char32_t letter, float left)>& use) const;

    struct Face;
    std::unique_ptr<Face> face_;
};

// For headlines and signs. One per thread, as a typeface draws one letter at a time.
const Typeface& HeadlineFace();
