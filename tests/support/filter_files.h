#pragma once

// Mounts the pictures that the post-processor reads, for as long as it lives. Nothing can be read
// from the disk meanwhile.
class FilterFiles
{
public:
    // A ramp whose dark half holds red, and which is too short for bright colours.
    static constexpr char kRamp[] = "data/global/filters/ramp.tga";

    // Speed blurs the left half of the screen alone.
    FilterFiles();
    ~FilterFiles();
};
