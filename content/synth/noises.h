#pragma once

#include "synth/wave.h"
#include "writers/sound.h"

#include <initializer_list>

// Building blocks for the sounds of workshops, roads and crashes.

// Mixes one sound into another, which grows if necessary.
void Add(Wave& wave, const Wave& sound, double at, float gain = 1.0f);

// A bass drum, to give bangs some weight. `strength` runs from 0 to 1 and changes the timbre too.
Wave Kick(float strength);
// Felt more than heard: a drum skin that settles at this pitch and has died away after this many seconds.
Wave Thump(float hertz, float seconds);

Wave Hiss(float seconds, Noise& noise);
// A burst of band-limited noise that dies away.
Wave Scrape(float seconds, float lowest, float highest, Noise& noise);
Wave Tooth(float pitch, Noise& noise); // a click of a ratchet
Wave Clunk(float pitch, Noise& noise); // heavy steel dropping into place
Wave Bell(float hertz, float seconds);

// Something hard being struck: its partials are inharmonic.
struct Ring
{
    float hertz, loudness, seconds; // `seconds`: until -60 dB
};
Wave Strike(std::initializer_list<Ring> rings, float seconds);

// A piece of something hard being struck or landing, different every time.
struct Knock
{
    float lowest, highest; // Hz, range of its main partial
    float seconds;         // of ringing
    float hiss = 0.5f;     // share of noise
};
Wave Strike(const Knock& knock, Noise& noise);
// Many of them at random times. The volume runs from the first value to the last.
Wave Shower(const Knock& knock, float perSecond, float seconds, float first, float last, Noise& noise);

// An envelope: rises for `rises` seconds, then falls to -60 dB at the end.
void Shape(Wave& wave, float rises);
float LoudnessOf(const Wave& wave); // RMS
float PeakOf(const Wave& wave);     // never 0
void Saturate(Wave& wave, float drive);
// Brings what is quieter than the loudest moment closer to it: 0.5 halves the distance in dB. The result
// peaks at 1.
void Compress(Wave& wave, float strength);

// The finished sound: fades to silence, and peaks at `peak`.
Sound Finish(Wave wave, float peak);
// A loop has no fades: it starts at a rising zero crossing. `loudness` is its RMS, for which peaks are
// limited.
Sound FinishLoop(Wave wave, float loudness);
