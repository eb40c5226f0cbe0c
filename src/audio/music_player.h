#pragma once

#include <string>

// What plays, for those who show it.
struct MusicTrackInfo
{
    int index = -1; // in the playlist; -1 for the stunt arena's music, which is never shown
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
// Reads the lists and all their tracks.
void LoadPlaylists();
void Shutdown();
void Update();

bool IsEnabled();
bool IsActive(); // false while idle, paused or waiting
int GetVolume();
const MusicTrackInfo& GetTrackInfo();

// The next track of a list. With `announce` its name is shown.
void Play(Playlist playlist, bool announce);
// The same for the list that plays already.
void PlayNextTrack(bool announce);
void StartStuntPlaylist(bool fromStartPos);
void Stop();
void FadeOut(int ms);
// 6.55 s of silence, then the music of the race or the stunt arena.
void Wait();
// Makes room for what must be heard: the music sinks to this share of its loudness, and comes back
// slowly after so many ms.
void StepBack(float level, int ms);
void Pause();
void Unpause();
} // namespace MusicPlayer
