#pragma once

#include <string_view>
#include <vector>

class BitmapFont;

enum class TextEffect
{
    TypeIn, // one letter after the other
    Hidden,
    ZoomIn,
    ZoomOut, // and away
    Sweep,   // a highlight runs across the words
};

// Short texts that arrive, leave or shine. Whoever owns the list moves its clock on, and
// draws each text through its effect.
class TextEffectList
{
public:
    int Add(); // gives an id that is never used again
    void Remove(int id);
    // A duration of 0 never gets anywhere. The parameter is the owner's.
    void SetEffect(int id, TextEffect effect, float seconds, int parameter = 0);
    void Start(int id);
    void Stop(int id);
    // Sets the effect and begins it anew.
    void Restart(int id, TextEffect effect, float seconds);

    // In pixels, with the font's style and alignment; a width above 0 breaks the text into lines.
    // True once the effect is over: its end stays to be seen until somebody stops it.
    bool DrawText(int id, float x, float y, std::u16string_view text, BitmapFont& font,
                  float wrapWidth = 0.0f);

    float currentTime = 0.0f; // seconds

private:
    struct Entry
    {
        int id = 0;
        TextEffect effect = TextEffect::TypeIn;
        float startTime = 0.0f;
        float duration = 0.0f;
        int parameter = 0;
        bool running = false;
        bool finished = false;
    };

    Entry* Find(int id);

    int nextId_ = 0;
    std::vector<Entry> entries_;
};

// A place in the list, and the effect of one text, for as long as it lives.
class TextEffectSlot
{
public:
    explicit TextEffectSlot(TextEffectList& list) : list_(list), id_(list.Add()) {}
    ~TextEffectSlot() { list_.Remove(id_); }
    TextEffectSlot(const TextEffectSlot&) = delete;
    TextEffectSlot& operator=(const TextEffectSlot&) = delete;

    void Restart(TextEffect effect, float seconds) { list_.Restart(id_, effect, seconds); }
    bool DrawText(float x, float y, std::u16string_view text, BitmapFont& font, float wrapWidth = 0.0f)
    {
        return list_.DrawText(id_, x, y, text, font, wrapWidth);
    }

private:
    TextEffectList& list_;
    int id_;
};
