#pragma once

#include "core/maths.h"

#include <cstdint>
#include <memory>
#include <string>

// Plays a film with its sound, at the music volume. It is either polled and drawn by the caller every frame,
// or full screen until it ends.
class AviPlayer
{
public:
    enum Flags : uint32_t
    {
        LOOP = 0x01,
        NO_SOUND = 0x08,
    };

    AviPlayer();
    ~AviPlayer();
    AviPlayer(const AviPlayer&) = delete;
    AviPlayer& operator=(const AviPlayer&) = delete;

    // Films can be opened between the end of start-up and the beginning of shutdown.
    static void SetReady(bool ready);

    bool Open(const std::string& path, uint32_t flags = 0);
    void Close();
    bool IsOpen() const { return film_ != nullptr; }
    bool HasVideo() const;

    // Starts with the first frame, even after Stop.
    void Start();
    void Stop();
    // Shows the next frame when it is due, one per call. False once a film without LOOP has ended.
    bool Poll();
    // In pixels. The colour's alpha fades the film; blend mode 0 is opaque, 1 is transparent.
    void Draw(const Vector2& size, const Vector2& position, uint32_t blendMode, uint32_t colour);
    // Returns when the film ends, or true if the player skipped it or quit.
    bool PlayFullScreen();

private:
    struct Film;
    std::unique_ptr<Film> film_; // null while nothing is open
};
