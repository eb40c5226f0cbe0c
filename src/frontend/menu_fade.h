#pragma once

#include <cstdint>

struct Material;

// Fades all menus from and to black.
class MenuFade
{
public:
    // Sent with EVENT_MENU_TRIGGER.
    enum Trigger
    {
        FADE_STARTS = 4,
        FADE_ENDS,
    };

    void ToBlack() { Start(1.0f); }
    void FromBlack() { Start(0.0f); }
    bool IsRunning() const { return darkness_ != wanted_; }

    void Update(uint32_t ms);
    void Draw(Material& plain) const;

private:
    void Start(float wanted);

    float darkness_ = 1.0f, wanted_ = 1.0f;
};
