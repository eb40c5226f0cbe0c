#pragma once

#include "synth/wave.h"

#include <initializer_list>

// The usual second-order filters; `q` is the resonance, 0.7 for none.
class Filter
{
public:
    static Filter LowPass(float hertz, float q = 0.7071f, int rate = kRate);
    static Filter HighPass(float hertz, float q = 0.7071f, int rate = kRate);
    static Filter BandPass(float hertz, float q, int rate = kRate);
    static Filter Peak(float hertz, float q, float decibels, int rate = kRate);

    float Next(float in)
    {
        const float out = b0_ * in + z1_;
        z1_ = b1_ * in - a1_ * out + z2_;
        z2_ = b2_ * in - a2_ * out;
        return out;
    }

private:
    Filter(float b0, float b1, float b2, float a0, float a1, float a2)
        : b0_(b0 / a0), b1_(b1 / a0), b2_(b2 / a0), a1_(a1 / a0), a2_(a2 / a0)
    {
    }

    float b0_, b1_, b2_, a1_, a2_;
    float z1_ = 0.0f, z2_ = 0.0f;
};

// One filter after the other.
void Apply(Wave& wave, std::initializer_list<Filter> filters);
