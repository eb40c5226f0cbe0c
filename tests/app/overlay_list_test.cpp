#include "app/overlay_list.h"

#include <gtest/gtest.h>

namespace
{
OverlayList* list = nullptr;
std::string drawn;

void DrawC(uint32_t, void*)
{
    drawn += 'c';
}
void DrawA(uint32_t, void*)
{
    drawn += 'a';
}
void DrawB(uint32_t, void*)
{
    drawn += 'b';
    list->Remove(DrawB);
    list->Remove(DrawC);
}
} // namespace

TEST(OverlayList, DrawsByPriorityWhileEntriesRemoveThemselves)
{
    OverlayList overlays;
    list = &overlays;
    drawn.clear();
    overlays.Add(DrawC, nullptr, 9, "last");
    overlays.Add(DrawB, nullptr, 5, "removes itself and the last");
    int first = overlays.Add(DrawA, nullptr, 1, "first");
    overlays.Draw(10);
    overlays.Draw(10);
    EXPECT_EQ(drawn, "aba");

    EXPECT_EQ(overlays.Add(DrawC, nullptr, 1, "replaced", first), first);
    overlays.Draw(10);
    overlays.RemoveById(first);
    overlays.Draw(10);
    EXPECT_EQ(drawn, "abac");
    EXPECT_EQ(first, 0);
}
