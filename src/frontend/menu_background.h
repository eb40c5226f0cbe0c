#pragma once

#include "frontend/avi_player.h"
#include "frontend/file_fetch.h"
#include "render/tiled_picture.h"

#include <array>
#include <cstdint>
#include <string>

// The background of the menus: an image, a looping film, or nothing.
//
// It only knows what is shown and what is wanted. While they differ, the old one fades out, and the new one
// is loaded and fades in; changing back reverses the fade.
class MenuBackground
{
public:
    void ShowPicture(const std::string& file) { Want({PICTURE, ForScreen(file)}); }
    void ShowFilm(const std::string& name) { Want({FILM, ForScreen(name + ".avi")}); } // without sound
    void ShowNothing() { Want({}); }
    // Call this before a full-screen film.
    void Clear();

    // Loading a menu would make a film stutter, so films are dark meanwhile, and none is opened.
    void Update(uint32_t ms, bool isMenuChanging = false);
    void Draw();
    // Covers what was drawn before it, to hide a car while it is replaced.
    void DrawOver(float alpha);

    bool IsSettled() const { return shown_ == wanted_; } // it may still be fading in
    float Brightness() const { return brightness_; }

    // The wide version of the file, "title_wide.tga", if it exists and the screen is wide.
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
    // Keeps the last two images, so that going back reads nothing.
    struct Slot
    {
        std::string file;
        TiledPicture picture;
    };

    void Want(const Backdrop& backdrop);
    bool Load(bool isMenuChanging); // false while the image is still being read
    bool LoadPicture();

    Backdrop shown_, wanted_;
    float brightness_ = 0.0f;
    AviPlayer film_;
    std::array<Slot, 2> slots_; // most recently used first
    FileFetch fetch_{3932160};
    std::string fetched_; // the file being read, or read last
};
