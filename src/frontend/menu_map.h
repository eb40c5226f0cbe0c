#pragma once

#include "core/exported.h"
#include "core/maths.h"
#include "script/class_bind.h"
#include "script/script_binding.h"
#include "script/script_registry_ref.h"

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

class WindowPainter;

// A board larger than the screen with images on it: the career's map and its pins. Scripts lay it out, pan it
// and zoom it as `MenuMap`, and get an event when a pan or zoom begins and ends.
//
// The board is made of pieces that only have a size; each image lies on one of them.
class MenuMap : public ScriptObject
{
public:
    static constexpr const char* kScriptClass = "MenuMap";
    static constexpr int kColumns = 6, kRows = 4;

    // Sent with EVENT_MENU_TRIGGER_REF, together with the script's own value.
    enum Trigger
    {
        MOVE_START,
        MOVE_END,
        ZOOM_START,
        ZOOM_END,
    };
    struct Cell
    {
        int column = 0, row = 0;
        bool operator==(const Cell&) const = default;
    };

    void Reset(); // removes everything and stops all motion
    void AddPiece(const Cell& cell, const Vector2& size);

    // Returns the image's id. All images of a group can be shown together.
    int AddPicture(const std::string& resource, const Vector2& position, const Vector2& size, int group,
                   const Cell& cell);
    void RemovePicture(int id);
    void PutPicture(int id, const Vector2& position, const std::optional<Cell>& cell);
    std::optional<Vector2> GetPosition(int id) const; // on its piece
    void Select(int id);
    void ShowGroup(int group, bool isVisible);
    // Makes hidden images flash up, each `stagger` seconds after the one before. A flash takes `seconds` to
    // fade.
    void RevealGroup(int group, float seconds, float stagger);

    // The position at the top left corner of the screen, and the factor by which everything is shrunk.
    void MoveTo(const Vector2& position, bool isAnimated);
    void ZoomTo(float zoom, bool isAnimated);
    const Vector2& Position() const { return pan_.current; }
    float Zoom() const { return zoom_.current; }

    // Does nothing unless enabled.
    void Update(uint32_t milliseconds);
    void Draw(WindowPainter& painter);

    EXPORTED static int lua_FadeWindowGroup(lua_State* state);
    EXPORTED static int lua_SetSelectorResource(lua_State* state);

    bool isEnabled = false;
    std::string selector; // a resource that pulses over the selected image
    bool isSelectorShown = false;
    ScriptRegistryRef menu; // sent with the events; without it there are none

private:
    // Fast at first, then slower.
    template <typename Value> struct Way
    {
        Value from{}, to{}, current{};
        double start = 0.0;
        bool isRunning = false;

        void Begin(const Value& target, double now) { *this = {current, target, current, now, true}; }
        // True if this step completes it.
        bool Step(double now, float seconds);
    };
    struct Picture
    {
        int id;
        std::string resource;
        Vector2 position, size;
        int group;
        Cell cell;
        bool isVisible = true;
        std::optional<double> flash = {}; // start time, and how long it takes to fade after it
        float flashSeconds = 0.0f;
    };

    Picture* Find(int id);
    Vector2 PlaceOf(const Cell& cell) const;
    void Tell(Trigger trigger) const;
    void DrawPicture(WindowPainter& painter, Picture& picture);

    std::array<std::array<Vector2, kColumns>, kRows> pieces_; // their sizes
    std::vector<Picture> pictures_;                           // in drawing order
    int nextId_ = 0, selected_ = -1;
    Way<Vector2> pan_;
    Way<float> zoom_{1.0f, 1.0f, 1.0f};
    double clock_ = 0.0, selectorClock_ = 0.0; // s

    static void BindToScripts(ScriptState& scripts, MenuMap& map);
    ScriptBinding scripts_{[this](ScriptState& scripts) { BindToScripts(scripts, *this); }};
};
