#pragma once

#include "core/maths.h"
#include "render/material.h"
#include "render/texture.h"

#include <cstdint>
#include <string>
#include <vector>

class ScriptState;
class ScriptValueRef;

// The layout of a loading screen: a background, a progress bar or an animation, and items on top. Positions
// are in units of a 640 x 480 screen.
class LoadingScreenDef
{
public:
    // Runs the definition's file. Anything it does not set keeps the value from the previous file.
    void Read(ScriptState& script, const std::string& path);

    // Images are only in memory while the screen is shown.
    void LoadImages();
    void ReleaseImages();
    // `progress` covers the whole load, 0 to 1.
    void Draw(uint32_t timeMs, float progress);

    std::string background;

private:
    struct Picture
    {
        void Load();
        void Release();
        void Draw(const Vector2& place, const Vector2& size, const Vector4& part, uint32_t colour);

        std::string file;
        TextureRef texture;
        Material material;
    };

    struct Item
    {
        // Files may contain other numbers, which draw nothing.
        enum Type : int
        {
            TEXT,
            IMAGE,
            RECTANGLE,
        };

        Type type = TEXT;
        Vector2 position, size;
        int colour = 0; // of the palette
        float alpha = 1.0f;
        int phrase = 0;
        std::string font;
        float stepX = 0.0f; // offset of each further line
        bool centred = false;
        Picture picture;
        Vector4 part; // of the image
    };

    static Item ReadItem(const ScriptValueRef& table);
    void ReadAnimation(const ScriptValueRef& table);
    void ReadBar(const ScriptValueRef& table);
    void DrawItem(Item& item);
    static void DrawText(const Item& item, uint32_t colour);
    void DrawAnimation(uint32_t timeMs);
    void DrawBar(uint32_t timeMs, float progress);

    std::vector<Item> items_;
    Vector2 position_, size_;     // of the bar or the animation
    std::vector<Picture> frames_; // of the animation
    float frameMs_ = 0.0f;
    bool hasBar_ = false;
    Picture bar_;
    Material plain_;
};
