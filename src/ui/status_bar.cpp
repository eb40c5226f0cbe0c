#include "ui/status_bar.h"

#include "core/wide_text.h"
#include "render/screen.h"
#include "ui/window_manager.h"
#include "ui/window_painter.h"

namespace
{
const UiResource* SystemFont()
{
    return GetWindowManager()->FindResource("SystemFont");
}
} // namespace

StatusBar::StatusBar() : Window(STATUS_BAR)
{
    constexpr float kMargin = 10.0f;
    options.layer = 6;
    position = {kMargin, kMargin};
    size = {kVirtualWidth - 2 * kMargin, SystemFont() ? SystemFont()->GetSize().y : 0.0f};
}

void StatusBar::DrawContents(WindowPainter& painter)
{
    title = WidenText(GetWindowManager()->statusText);
    painter.DrawTitle(*this, SystemFont());
}
