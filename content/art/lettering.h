#pragma once

#include "art/path.h"

#include <functional>
#include <memory>
#include <string>

// A typeface whose letters are drawn as outlines, so that they can be leaned, bent and
// outlined like every other shape.
class Typeface
{
public:
    explicit Typeface(const std::string& file);
    ~Typeface();

    // One line of UTF-8 text whose capitals are `height` tall, from `left` on the line at `baseline`.
    Path Line(const std::string& text, float height, float left, float baseline, float spacing = 0.0f) const;
    float Width(const std::string& text, float height, float spacing = 0.0f) const;
    Path Centred(const std::string& text, float height, float middle, float baseline,
                 float spacing = 0.0f) const;

    Path Letter(char32_t letter, float height, float left, float baseline) const;
    float Width(char32_t letter, float height) const;

    // For letters that a screen shows in the very pixels they are drawn in: stems and bars
    // begin on whole pixels. The origin is the pen's place on the line.
    struct FittedLetter
    {
        Path outline;
        int advance = 0;
    };
    FittedLetter Fitted(char32_t letter, float height) const;
    bool Has(char32_t letter) const;

private:
    // Gives the line's width.
    float ForEachLetter(const std::string& text, float height, float spacing,
                        const std::function<void(char32_t letter, float left)>& use) const;

    struct Face;
    std::unique_ptr<Face> face_;
};

// Of headlines and signs. Each thread has its own, as a typeface draws one letter at a time.
const Typeface& HeadlineFace();
