#include "ui/window_animator.h"

#include "app/event_manager.h"
#include "script/script_host.h"
#include "support/counting_device.h"
#include "support/scripts.h"
#include "ui/animation_scripts.h"
#include "ui/window_manager.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace
{
struct Element : AnimatedElement
{
    void SetAlpha(float alpha) override { value = alpha; }
    bool IsAlive() const override { return alive; }
    bool IsGone() const override { return gone; }

    float value = -1.0f;
    bool alive = true, gone = false;
};

class WindowAnimatorTest : public testing::Test
{
protected:
    WindowAnimatorTest()
    {
        AcquireScriptHost();
        GetScriptHost()->Startup();
        AcquireWindowManager();
        BindAnimationsToScripts(Scripts(), animator);
        scripts::Execute(Scripts(), "row = Frame({Name = 'row'}) told = {} "
                                    "function tell(self, x, y) table.insert(told, self .. x .. y) end");
        GetEventManager()->AddListener([](const GameEvent*, void* count) { ++*static_cast<int*>(count); },
                                       EVENTTYPE_MENU, &ended);
    }
    ~WindowAnimatorTest() override
    {
        ReleaseWindowManager();
        ReleaseScriptHost();
    }

    static ScriptState& Scripts() { return *GetScriptHost()->GetState(); }
    static std::string Result(const std::string& expression)
    {
        return scripts::Evaluate(Scripts(), expression);
    }

    // The value after each step.
    std::vector<float> Steps(Element& element, int count, int ms = 100)
    {
        std::vector<float> values;
        for (int i = 0; i < count; ++i)
        {
            animator.Update(ms);
            values.push_back(element.value);
        }
        GetEventManager()->Dispatch(0);
        return values;
    }

    const CountingDevice device{640, 480};
    struct Events
    {
        Events() { AcquireEventManager(); }
        ~Events() { ReleaseEventManager(); }
    } events;
    WindowAnimator animator;
    int ended = 0;
};

TEST_F(WindowAnimatorTest, FollowsItsCurveAfterTheDelay)
{
    constexpr float kPi = std::numbers::pi_v<float>;
    const struct
    {
        WindowAnimator::Interpolation interpolation;
        float delay;
        std::vector<float> expected;
        bool ends;
    } cases[] = {
        {WindowAnimator::INTERP_LINEAR, 0.0f, {2.5f, 5.0f, 7.5f, 10.0f, 10.0f}, true},
        {WindowAnimator::INTERP_POW, 0.0f, {4.375f, 7.5f, 9.375f, 10.0f, 10.0f}, true},
        {WindowAnimator::INTERP_LINEAR, 0.2f, {0.0f, 0.0f, 2.5f, 5.0f, 7.5f, 10.0f}, true},
        {WindowAnimator::INTERP_LOOP,
         0.0f,
         {5 + 5 * std::sin(kPi / 4), 10, 5 + 5 * std::sin(kPi / 4), 5},
         false},
    };
    for (const auto& c : cases)
    {
        Element element;
        ended = 0;
        const int id = animator.Add(element, WindowAnimator::ANIM_ALPHA, c.interpolation);
        animator.StartScalar(id, 0.0f, 10.0f, 0.4f);
        animator.SetDelay(id, c.delay);
        EXPECT_EQ(element.value, 0.0f);
        const std::vector<float> values = Steps(element, static_cast<int>(c.expected.size()));
        for (size_t i = 0; i < values.size(); ++i)
            EXPECT_NEAR(values[i], c.expected[i], 1e-4f) << c.interpolation << " after " << i + 1;
        EXPECT_EQ(ended, c.ends);
        EXPECT_EQ(animator.IsActive(id), !c.ends);
        element.gone = true;
        animator.Update(0);
    }
}

TEST_F(WindowAnimatorTest, ALoopKeepsItsPaceForWeeks)
{
    Element element;
    const int id = animator.Add(element, WindowAnimator::ANIM_ALPHA, WindowAnimator::INTERP_LOOP);
    animator.StartScalar(id, 0.0f, 10.0f, 0.4f);
    animator.Update(2'000'000'000);
    const std::vector<float> values = Steps(element, 16);
    for (int i = 0; i < 8; ++i)
        EXPECT_NEAR(values[i], values[i + 8], 1e-3f) << i;
    EXPECT_NEAR(values[0] + values[4], 10.0f, 1e-3f) << "half a turn apart";
    element.gone = true;
    animator.Update(0);
}

TEST_F(WindowAnimatorTest, ScriptsMoveTheirWindows)
{
    scripts::Execute(Scripts(),
                     "first = AddAnimatedWindow(row, ANIM_POSITION, INTERP_LINEAR, {0, 10}, {100, 10}, 1)\n"
                     "fade = AddAnimatedWindow(row, ANIM_ALPHA, INTERP_LINEAR, 0, 1, 1, 0.5)");
    animator.Update(500);
    EXPECT_EQ(Result("table.concat({row:GetPosition()}, ' ')"), "50 10");
    EXPECT_EQ(Result("row:GetAlpha()"), "0");

    // Another one replaces it.
    scripts::Execute(
        Scripts(),
        "second = AddAnimatedWindow(row, ANIM_POSITION, INTERP_LINEAR, {50, 10}, {0, 0}, 1, nil, first)");
    EXPECT_EQ(Result("IsAnimationActive(first)"), "false");
    EXPECT_EQ(Result("IsAnimationActive(second)"), "true");
    animator.Update(1000);
    EXPECT_EQ(Result("table.concat({row:GetPosition()}, ' ')"), "0 0");
    EXPECT_EQ(Result("row:GetAlpha()"), "1");
    EXPECT_EQ(Result("IsAnimationActive(second)"), "false");

    // One whose window is removed.
    scripts::Execute(Scripts(), "gone = AddAnimatedWindow(row, ANIM_SIZE, INTERP_LOOP, {1, 1}, {2, 2}, 1)");
    GetWindowManager()->Remove(*GetWindowManager()->FindWindow("row"));
    animator.Update(10);
    EXPECT_EQ(Result("IsAnimationActive(gone)"), "false");
}

// The callback of an animation may start more than the animator has room for.
TEST_F(WindowAnimatorTest, CallbacksGetTheValuesAndMayStartOthers)
{
    scripts::Execute(Scripts(), R"(
        function more(self, x, y)
            for i = 1, 300 do AddAnimatedValue('b', nil, tell, INTERP_LINEAR, 0, 2, 1) end
        end
        AddAnimatedValue('a', nil, tell, INTERP_LINEAR, 0, 2, 1)
        AddAnimatedValue('a', nil, more, INTERP_LINEAR, 0, 2, 0)
        AddAnimatedValue('c', nil, tell, INTERP_LINEAR, 0, 2, 1))");
    EXPECT_EQ(Result("table.concat(told, ' ')"), "");
    animator.Update(500);
    EXPECT_EQ(Result("table.concat(told, ' ')"), "a10 c10");
    animator.Update(500);
    EXPECT_EQ(Result("table.getn(told)"), "304");
}
} // namespace
