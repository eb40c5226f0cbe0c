#pragma once

#include "core/maths.h"
#include "ui/menu_canvas.h"

#include <cstdint>
#include <string>
#include <vector>

class RaceRecorder;
class ScriptValueRef;
struct RaceEvent;

// What counts in this stunt
std::u16string DescribeStunt(int stunt);

// Explains a stunt before its first throw: a recorded one is played, and stands still for each page until
// the player goes on. He may skip all that is left.
class StuntLesson
{
public:
    // Whether an event begins with one. Each comes once, until the player turns lessons on anew.
    static bool IsDue(const RaceEvent& event);

    // Of a StuntType. The recorder gets the throw; its file and that of the pages must be there.
    StuntLesson(int stunt, RaceRecorder& recorder);

    // Once a picture, with the player's keys.
    void Update();
    void Draw(MenuCanvas& canvas) const;

private:
    struct Item
    {
        enum Type
        {
            TEXT = 0,
            RECTANGLE = 2,
            KEYS = 3, // a text that shows keys
        };

        Type type = TEXT;
        Vector2 position, size; // units of a screen of 640 x 480; a text without a width is one line
        int phrase = 0;
        int colour = 0; // of the palette
        float alpha = 1.0f;
        ScreenFont font = FONT_MEDIUM;
        bool centred = false; // on the screen
    };

    struct Page
    {
        int32_t time = 0; // race clock at which it shows
        std::vector<Item> items;
    };

    static Item ReadItem(const ScriptValueRef& table);
    static void DrawItem(const Item& item, MenuCanvas& canvas);
    void ReadPages(const std::string& file);
    void LoadThrow(RaceRecorder& recorder) const;
    void End();

    const int stunt_;
    std::string recording_;
    std::vector<Page> pages_; // in their order
    int32_t launchTime_ = 0, endTime_ = 0;
    size_t page_ = 0; // the present or the next one
    bool isShown_ = false;
    bool isHeard_ = false; // its sound comes a little before it
};
