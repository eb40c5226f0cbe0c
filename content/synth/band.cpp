#include "synth/band.h"

#include "synth/drums.h"
#include "synth/filter.h"
#include "synth/strings.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace
{
constexpr int kEighthsInBar = 8;
constexpr int kSixteenthsInBar = 16;

int BarsOf(const std::vector<Section>& sections)
{
    int bars = 0;
    for (const Section& section : sections)
        bars += section.bars;
    return bars;
}

class Band
{
public:
    Band(int bars, float beatsPerMinute, uint32_t seed)
        : beat_(60.0 / beatsPerMinute), noise_(seed), left_(bars * 4 * beat_), right_(left_), lead_(left_),
          bass_(left_), kick_(left_), snare_(left_), toms_(left_), cymbals_(left_), length_(bars * 4 * beat_)
    {
    }

    void Play(const Section& section, int firstBar)
    {
        for (int bar = 0; bar < section.bars; ++bar)
            PlayDrums(section, (firstBar + bar) * 4 * beat_, section.fill && bar + 1 == section.bars);
        if (section.crash)
            cymbals_.Add(Crash(0.8f, noise_), firstBar * 4 * beat_);
        PlayLine(section, section.riff, firstBar, &Band::PlayChord);
        PlayLine(section, section.melody, firstBar, &Band::PlayLead);
    }

    Sound Record()
    {
        left_.Process([](Wave& wave) { PlayThroughAmp(wave, 6.0f); });
        right_.Process([](Wave& wave) { PlayThroughAmp(wave, 5.0f); });
        lead_.Process([](Wave& wave) { PlayThroughAmp(wave, 5.0f); });
        bass_.Process(PlayThroughBassAmp);

        Mixdown mix(length_);
        mix.Add(left_, 0.27f, -0.85f, 0.05f);
        mix.Add(right_, 0.27f, 0.85f, 0.05f);
        mix.Add(lead_, 0.24f, 0.1f, 0.35f);
        mix.Add(bass_, 1.15f, 0.0f, 0.0f);
        mix.Add(kick_, 0.85f, 0.0f, 0.03f);
        mix.Add(snare_, 0.72f, 0.05f, 0.30f);
        mix.Add(toms_, 0.65f, 0.1f, 0.25f);
        mix.Add(cymbals_, 0.42f, -0.2f, 0.12f);
        return mix.Master();
    }

private:
    // Nobody hits exactly on the beat, or twice with the same strength.
    double Loose(double time) { return time + 0.003 * noise_.Next(); }
    float Strength(char letter) { return (letter == 'x' ? 0.6f : 0.95f) + 0.05f * noise_.Next(); }

    using NotePlayer = void (Band::*)(const Section&, const std::string&, double at, double seconds);
    void PlayLine(const Section& section, std::string_view text, int firstBar, NotePlayer play)
    {
        const Line line = ReadLine(text);
        const int end = section.bars * kEighthsInBar;
        for (int start = 0; start < end && line.steps > 0; start += line.steps)
            for (const Note& note : line.notes)
                if (start + note.step < end)
                    (this->*play)(section, note.name, (firstBar * 4 + (start + note.step) * 0.5) * beat_,
                                  note.steps * 0.5 * beat_);
    }

    void Strum(Part& guitar, const Pluck& root, bool muted, double at)
    {
        const double start = Loose(at);
        // The fifth and the octave are no purer than a real neck.
        for (const float interval : {1.0f, 1.4975f, 2.003f})
        {
            Pluck pluck = root;
            pluck.hertz *= interval * (1.0f + 0.0008f * noise_.Next());
            guitar.Add(muted ? PalmMute(pluck.hertz, pluck.strength, noise_) : PluckString(pluck, noise_),
                       start + 0.002 * (interval - 1.0f), interval == 1.0f ? 1.0f : 0.7f);
        }
    }
    void PlayChord(const Section& section, const std::string& name, double at, double seconds)
    {
        const bool muted = name.back() == 'm';
        const float root = HertzOfFret(std::stoi(name));
        const float strength = 0.5f + 0.04f * noise_.Next();
        if (section.guitars)
            for (Part* guitar : {&left_, &right_})
                Strum(*guitar, {root, static_cast<float>(seconds), 5.0f, 0.75f, strength}, muted, at);
        if (section.bass)
            bass_.Add(PluckString({root / 2.0f, static_cast<float>(muted ? std::min(seconds, 0.2) : seconds),
                                   3.0f, 0.45f, 0.9f},
                                  noise_),
                      Loose(at));
    }

    // A sung line: the string is bent a little while it sounds.
    void PlayLead(const Section&, const std::string& name, double at, double seconds)
    {
        const float hertz = HertzOf(name);
        Wave wave(FramesIn(seconds * 0.97));
        float phase = 0.0f;
        for (size_t i = 0; i < wave.size(); ++i)
        {
            const float time = static_cast<float>(i) / kRate;
            const float vibrato = 0.006f * std::min(time / 0.4f, 1.0f) *
                                  std::sin(2.0f * std::numbers::pi_v<float> * 5.6f * time);
            const float scoop = -0.03f * std::exp(-time / 0.025f);
            phase = std::fmod(phase + hertz * (1.0f + vibrato + scoop) / kRate, 1.0f);
            const float ends =
                std::min({time / 0.006f, static_cast<float>(wave.size() - i) / (0.02f * kRate), 1.0f});
            wave[i] = 0.35f * ends * (2.0f * phase - 1.0f) * (0.75f + 0.25f * std::exp(-time / 0.15f));
        }
        Apply(wave, {Filter::LowPass(3200.0f)});
        lead_.Add(wave, Loose(at));
        lead_.Add(wave, at + 0.75 * beat_, 0.22f); // a tape echo
    }

    void PlayDrums(const Section& section, double bar, bool fill)
    {
        const double sixteenth = beat_ / 4;
        const int end = fill ? kSixteenthsInBar / 2 : kSixteenthsInBar;
        for (int i = 0; i < kSixteenthsInBar; ++i)
        {
            const double at = bar + i * sixteenth;
            const Groove& groove = section.groove;
            if (groove.kick[i] != '.')
                kick_.Add(Kick(Strength(groove.kick[i])), Loose(at));
            if (groove.snare[i] != '.' && i < end)
                snare_.Add(Snare(Strength(groove.snare[i]), noise_), Loose(at));
            if (groove.hat[i] != '.' && i < end)
                cymbals_.Add(HiHat(Strength(groove.hat[i]), groove.hat[i] == 'o' ? 0.16f : 0.028f, noise_),
                             Loose(at));
        }
        constexpr float kToms[] = {0.0f, 0.0f, 165.0f, 165.0f, 125.0f, 125.0f, 92.0f, 92.0f};
        for (int i = 0; fill && i < 8; ++i)
        {
            const double at = Loose(bar + (8 + i) * sixteenth);
            const float strength = 0.75f + 0.03f * static_cast<float>(i);
            if (kToms[i] == 0.0f)
                snare_.Add(Snare(strength, noise_), at);
            else
                toms_.Add(Tom(kToms[i], strength, noise_), at);
        }
    }

    double beat_;
    Noise noise_;
    Part left_, right_, lead_, bass_, kick_, snare_, toms_, cymbals_;
    double length_;
};
} // namespace

Sound PlaySong(const std::vector<Section>& sections, float beatsPerMinute, uint32_t seed)
{
    Band band(BarsOf(sections), beatsPerMinute, seed);
    int bar = 0;
    for (const Section& section : sections)
    {
        band.Play(section, bar);
        bar += section.bars;
    }
    return band.Record();
}
