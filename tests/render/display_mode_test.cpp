#include "platform/window.h"
#include "render/kdx9_device.h"

#include <gtest/gtest.h>

TEST(DisplayModes, CollectRefreshRatesAndSkipSmallScreens)
{
    const std::vector<DisplayMode> modes = KDX9Device::ListModes(
        {{800, 600, 60}, {640, 480, 75}, {500, 400, 60}, {640, 480, 60}, {640, 480, 75}, {0, 0, 0}},
        {2, 4, 32});
    ASSERT_EQ(modes.size(), 2u);
    EXPECT_EQ(modes[0].width, 640);
    EXPECT_EQ(modes[0].refreshRates, (std::vector{0, 75, 60}));
    EXPECT_EQ(modes[0].multisampleMask, 1u << 2 | 1u << 4);
    EXPECT_EQ(modes[1].width, 800);
}
