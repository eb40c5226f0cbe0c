#pragma once

#include "synth/wave.h"

#include <span>
#include <vector>

// Instruments that sustain, blown or bowed: the strength of their overtones, and how they are played.
struct ToneSound
{
    std::vector<float> overtones{}; // if empty, the n-th has an amplitude of n^-slope
    float slope = 1.0f;
    float even = 1.0f;    // factor for the even overtones
    float top = 3000.0f;  // Hz, above which they roll off
    float bite = 0.5f;    // how much duller soft notes are
    float attack = 0.03f; // s
    float decay = 0.0f;   // time constant in seconds; 0 for instruments that sustain forever
    float scoop = 0.0f;   // semitones below the note, where the attack starts
    float vibrato = 0.0f; // semitones
    float breath = 0.0f;
    float slide = 0.05f; // s from one slurred note to the next
};

struct Tone
{
    float hertz = 440.0f, seconds = 1.0f, force = 0.8f;
};

// Slurred notes: only the first has an attack, each of the others slides from the one before it.
Wave HoldTones(const ToneSound& sound, std::span<const Tone> tones, Noise& noise);
