#pragma once

#include "frontend/avi_player.h"
#include "frontend/file_fetch.h"
#include "render/tiled_picture.h"

#include <array>
#include <cstdint>
#include <string>

// What stands behind the menus: a picture, a film that goes round, or nothing.
//
// There is only what is shown and what is wanted. While they differ, the old one fades out, the new one is
// loaded, and fades in; a change of mind turns the fade round.
class MenuBackground
{
public:
    void ShowPicture(const std::string& file) { Want({PICTURE, ForScreen(file)}); }
    void ShowFilm(const std::string& name) { Want({FILM, ForScreen(name + ".avi")}); } // without its sound
    void ShowNothing() { Want({}); }
    // A film that plays full screen leaves nothing behind it.
    void Clear();

    // A film would stutter while a menu is made, so it is dark then, and none is opened.
    void Update(uint32_t ms, bool isMenuChanging = false);
    void Draw();
    // Covers what was drawn before it: the car that is exchanged for another.
    void DrawOver(float alpha);

    bool IsSettled() const { return shown_ == wanted_; } // it may still grow brighter
    float Brightness() const { return brightness_; }

    // The file's twin for wide screens, "title_wide.tga", where the player has one and there is one.
    static std::string ForScreen(const std::string& file);

private:
    enum Kind
    {
        NOTHING,
        PICTURE,
        FILM,
    };
    struct Backdrop
    {
        Kind kind = NOTHING;
        std::string file;
        bool operator==(const Backdrop&) const = default;
    };
    // Those of the last two menus stay, so that nothing is read on the way back.
    struct Slot
    {
        std::string file;
        TiledPicture picture;
    };

    void Want(const Backdrop& backdrop);
    bool Load(bool isMenuChanging); // false while there is something to wait for
    bool LoadPicture();

    Backdrop shown_, wanted_;
    float brightness_ = 0.0f;
    AviPlayer film_;
    std::array<Slot, 2> slots_; // the last used one first
    FileFetch fetch_{3932160};
    std::string fetched_; // the file whose bytes come or have come
};
