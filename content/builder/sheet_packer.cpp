#include "builder/sheet_packer.h"

#include "core/fatal_error.h"

namespace
{
// The game reads sprites half a unit to the right of and below the script's coordinates.
constexpr Vector2 kShift{0.5f, 0.5f};
} // namespace

SheetPacker::SheetPacker(std::string name, int width, int height, int pixelsPerUnit)
    : name_(std::move(name)), width_(width), height_(height), pixelsPerUnit_(pixelsPerUnit),
      canvas_(width * pixelsPerUnit, height * pixelsPerUnit)
{
}

std::string SheetPacker::Place(int width, int height, const Drawing& draw)
{
    // One extra unit for the shift, and an empty one between neighbours.
    const int wide = width + 2, high = height + 2;
    if (nextX_ + wide > width_)
    {
        nextX_ = 0;
        nextY_ += rowHeight_;
        rowHeight_ = 0;
    }
    if (nextY_ + high > height_ || wide > width_)
        FatalError("Sheet %s is full: no room for %d x %d units", name_.c_str(), width, height);

    Canvas sprite(wide * pixelsPerUnit_, high * pixelsPerUnit_, static_cast<float>(pixelsPerUnit_), kShift);
    draw(sprite);
    canvas_.Paste(sprite, nextX_ * pixelsPerUnit_, nextY_ * pixelsPerUnit_);

    const std::string place = "{ " + std::to_string(nextX_) + ", " + std::to_string(nextY_) + ", " +
                              std::to_string(width) + ", " + std::to_string(height) + " }";
    nextX_ += wide;
    rowHeight_ = std::max(rowHeight_, high);
    return place;
}

void SheetPacker::Add(const std::string& name, int width, int height, const Drawing& draw)
{
    entries_ += "  " + name + " = " + Place(width, height, draw) + ",\n";
}

void SheetPacker::AddFrames(const std::string& name, int count, int width, int height,
                            const std::function<void(Canvas&, int)>& draw)
{
    AddFrames(name, std::vector<Size>(count, {width, height}), draw);
}

void SheetPacker::AddFrames(const std::string& name, const std::vector<Size>& sizes,
                            const std::function<void(Canvas&, int)>& draw)
{
    entries_ += "  " + name + " = {\n";
    int frame = 0;
    for (const Size& size : sizes)
    {
        const auto drawFrame = [&](Canvas& canvas) { draw(canvas, frame); };
        entries_ += "    " + Place(size.width, size.height, drawFrame) + ",\n";
        ++frame;
    }
    entries_ += "  },\n";
}

void SheetPacker::Save(DataSet& files, const std::string& folder) const
{
    const std::string path = folder + "/" + name_;
    files.Add(path + ".tga", ToTga(canvas_));
    files.Add(path + ".ked", ToBytes(name_ + "_size = { " + std::to_string(width_) + ", " +
                                     std::to_string(height_) + " }\n" + name_ + " = {\n" + entries_ + "}\n"));
}
