#pragma once

#include "art/canvas.h"
#include "builder/data_set.h"

#include <functional>
#include <string>
#include <vector>

// A texture atlas, and the script with the position of each sprite. Sizes are in units of the 640 x 480
// screen; the texture has several pixels per unit, which keeps it sharp in large windows. More than two
// texels per screen pixel make edges crumble in small ones.
class SheetPacker
{
public:
    // The canvas's origin is the top left corner of the sprite.
    using Drawing = std::function<void(Canvas& canvas)>;

    SheetPacker(std::string name, int width, int height, int pixelsPerUnit = 4);

    void Add(const std::string& name, int width, int height, const Drawing& draw);
    // Several frames of one sprite: the drawing function gets the frame's number.
    void AddFrames(const std::string& name, int count, int width, int height,
                   const std::function<void(Canvas& canvas, int frame)>& draw);
    struct Size
    {
        int width, height;
    };
    void AddFrames(const std::string& name, const std::vector<Size>& sizes,
                   const std::function<void(Canvas& canvas, int frame)>& draw);
    // Adds the .tga and the .ked file. `folder` has no trailing slash.
    void Save(DataSet& files, const std::string& folder) const;

private:
    // Draws a new frame and returns its place in the script's format.
    std::string Place(int width, int height, const Drawing& draw);

    std::string name_;
    int width_, height_;
    int pixelsPerUnit_;
    Canvas canvas_;
    int nextX_ = 0, nextY_ = 0, rowHeight_ = 0;
    std::string entries_;
};
