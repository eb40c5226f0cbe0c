#pragma once

#include <cstdint>
#include <string>

class WindowPainter;

// The line below a menu that tells its keys: "#OK# START   #BACK# BACK".
class HelpBar
{
public:
    // Comes when the one before has faded out; while menus change, with the new one.
    void Set(const std::u16string& line) { wanted_ = line; }
    void Hide() { isHidden_ = true; }
    void Show() { isHidden_ = false; }

    // A question has keys of its own, so the line goes while one stands.
    void Update(uint32_t ms, bool isAsked);
    void Draw(WindowPainter& painter) const;

private:
    std::u16string shown_, wanted_;
    float opacity_ = 0.0f;
    bool isHidden_ = false;
};
