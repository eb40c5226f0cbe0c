#pragma once

#include "core/maths.h"
#include "render/material.h"
#include "render/texture.h"

#include <cstdint>
#include <string>
#include <vector>

class ScriptState;
class ScriptValueRef;

// What a loading screen shows: a background, a bar that grows or an animation, and things upon
// them. Places are units of a screen of 640 x 480.
class LoadingScreenDef
{
public:
    // Runs the definition's file. What it does not set is as the file before it left it.
    void Read(ScriptState& script, const std::string& path);

    // Only while it is shown.
    void LoadImages();
    void ReleaseImages();
    // `progress` is that of the whole load, 0 to 1.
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
        // A file may hold any number; others than these show nothing.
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
        float stepX = 0.0f; // of each further line
        bool centred = false;
        Picture picture;
        Vector4 part; // of the picture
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
