#pragma once

#include <string>

struct MusicTrackInfo
{
    int index = -1;
    std::string artist;
    std::string song;
};

// One track of music at a time, from the playlist of the title, of races or of the stunt
// arena. Without the files of the first two there is no music.
namespace MusicPlayer
{
enum Playlist
{
    PLAYLIST_NONE = 0,
    PLAYLIST_TITLE = 1,
    PLAYLIST_INGAME = 2,
    PLAYLIST_STUNT = 3,
};

void Init();
void LoadPlaylists();
void Shutdown();
void Update();

bool IsEnabled();
bool IsActive(); // false while idle, paused or waiting
int GetVolume();
const MusicTrackInfo& GetTrackInfo();

// The next track of the given playlist, or of the current one. `announce` shows its name.
void Play(Playlist playlist, bool announce);
void PlayNextTrack(bool announce);
void StartStuntPlaylist(bool fromStartPos);
void Stop();
void FadeOut(int ms);
// 6.55 s without music, then that of the race or the stunt arena.
void Wait();
void Pause();
void Unpause();
} // namespace MusicPlayer
