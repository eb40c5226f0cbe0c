#pragma once

#include "core/maths.h"

#include <cstdint>
#include <memory>
#include <string>

// Plays a film with its sound: for a caller who polls and draws it each frame, or full
// screen until it ends.
class AviPlayer
{
public:
    enum Flags : uint32_t
    {
        LOOP = 0x01,
        NO_SOUND = 0x08,
        MUSIC_VOLUME = 0x10, // follows the music's setting instead of full volume
    };

    AviPlayer();
    ~AviPlayer();
    AviPlayer(const AviPlayer&) = delete;
    AviPlayer& operator=(const AviPlayer&) = delete;

    // Films can be opened from the end of start-up to the begin of shut-down.
    static void SetReady(bool ready);

    bool Open(const std::string& path, uint32_t flags = 0);
    void Close();
    bool IsOpen() const { return film_ != nullptr; }
    bool HasVideo() const;

    // From the first picture on, also after Stop.
    void Start();
    void Stop();
    // Shows the next picture when it is due, one at most. False once a film without LOOP has
    // ended.
    bool Poll();
    // In pixels; the colour's alpha fades the film. Blend mode 0 covers, 1 is transparent.
    void Draw(const Vector2& size, const Vector2& position, uint32_t blendMode, uint32_t colour);
    // Comes back at the film's end, or with true when the player skipped it or quit.
    bool PlayFullScreen();

private:
    struct Film;
    std::unique_ptr<Film> film_; // null while nothing is open
};
