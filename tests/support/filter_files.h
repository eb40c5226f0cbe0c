#pragma once

// Mounts the textures of the post-processing filters for as long as it lives. Meanwhile no loose file can be
// read.
class FilterFiles
{
public:
    // A ramp whose dark half is red, and which is too short for bright colours.
    static constexpr char kRamp[] = "data/global/filters/ramp.tga";

    // Speed only blurs the left half of the screen.
    FilterFiles();
    ~FilterFiles();
};
