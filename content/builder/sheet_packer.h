#pragma once

#include "art/canvas.h"
#include "builder/data_set.h"

#include <functional>
#include <string>
#include <vector>

// One picture with many small ones, and the script that tells where each lies. Sizes are
// units of the 640 x 480 screen; the picture has several pixels for each, so that it stays
// sharp in large windows. In small ones more than two on each of the screen's make edges crumble.
class SheetPacker
{
public:
    // The canvas has its origin at the sprite's top left.
    using Drawing = std::function<void(Canvas& canvas)>;

    SheetPacker(std::string name, int width, int height, int pixelsPerUnit = 4);

    void Add(const std::string& name, int width, int height, const Drawing& draw);
    // Several looks of one sprite: the drawing gets the number of the look.
    void AddFrames(const std::string& name, int count, int width, int height,
                   const std::function<void(Canvas& canvas, int frame)>& draw);
    struct Size
    {
        int width, height;
    };
    void AddFrames(const std::string& name, const std::vector<Size>& sizes,
                   const std::function<void(Canvas& canvas, int frame)>& draw);
    // The .tga and the .ked file. The folder has no slash at its end.
    void Save(DataSet& files, const std::string& folder) const;

private:
    // The place of the new frame as the script writes it.
    std::string Place(int width, int height, const Drawing& draw);

    std::string name_;
    int width_, height_;
    int pixelsPerUnit_;
    Canvas canvas_;
    int nextX_ = 0, nextY_ = 0, rowHeight_ = 0;
    std::string entries_;
};
