#include "app/event_manager.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>

namespace
{
constexpr uint32_t kMisc = EVENTTYPE_MISC;

// Three listeners A, B and C that log what they receive: "A5002 B5002".
class Events : public testing::Test
{
protected:
    // The queue identifies listeners by their function, so each needs its own.
    template <char name> static void Hear(const GameEvent* event, void* userData)
    {
        auto& test = *static_cast<Events*>(userData);
        test.heard += (test.heard.empty() ? "" : " ") + std::string(1, name) + std::to_string(event->id);
        test.last = *event;
        if (test.react)
            test.react(name, *event);
    }

    void Add(char name, uint32_t mask = kMisc) { events.AddListener(Callback(name), mask, this); }
    void Remove(char name) { events.RemoveListener(Callback(name)); }

    static EventCallback Callback(char name)
    {
        return name == 'A' ? Hear<'A'> : name == 'B' ? Hear<'B'> : Hear<'C'>;
    }

    std::string Heard() { return std::exchange(heard, ""); }

    EventManager events;
    std::string heard;
    GameEvent last;
    std::function<void(char listener, const GameEvent&)> react;
};

constexpr EventId kFirst = EVENT_TOGGLE_FPS;  // 5002
constexpr EventId kSecond = EVENT_SCREENSHOT; // 5003

TEST_F(Events, CallbacksChangeTheQueueWhileItDelivers)
{
    const struct
    {
        const char* name;
        std::function<void(char, const GameEvent&)> react;
        const char* heard;      // of one event, with A and B listening
        const char* heardAfter; // of one more event
    } cases[] = {
        {"removes itself",
         [&](char listener, auto&)
         {
             if (listener == 'A')
                 Remove('A');
         },
         "A5002 B5002", "B5002"},
        {"removes the next one",
         [&](char listener, auto&)
         {
             if (listener == 'A')
                 Remove('B');
         },
         "A5002", "A5002"},
        {"adds another", [&](char, auto&) { Add('C'); }, "A5002 B5002 C5002", "A5002 B5002 C5002"},
        {"leaves and comes back",
         [&](char listener, auto&)
         {
             if (listener == 'B')
             {
                 Remove('A');
                 Add('A');
             }
         },
         "A5002 B5002", "A5002 B5002"},
        {"posts another event",
         [&](char listener, const GameEvent& event)
         {
             if (listener == 'A' && event.id == kFirst)
                 events.PostEvent({.id = kSecond});
         },
         "A5002 B5002 A5003 B5003", "A5002 B5002 A5003 B5003"},
        {"posts the same event again, with replace",
         [&](char listener, const GameEvent& event)
         {
             if (listener == 'B' && event.arg == 0)
                 events.PostEvent({.id = kFirst, .arg = 1}, true);
         },
         "A5002 B5002 A5002 B5002", "A5002 B5002 A5002 B5002"},
        {"sends an event that makes a listener leave",
         [&](char listener, const GameEvent& event)
         {
             if (listener == 'A' && event.id == kFirst)
                 events.SendEvent({.id = kSecond});
             if (listener == 'A' && event.id == kSecond)
                 Remove('A');
         },
         "A5002 A5003 B5003 B5002", "B5002"},
    };
    for (const auto& c : cases)
    {
        for (char listener : {'A', 'B', 'C'})
            Remove(listener);
        Add('A');
        Add('B');
        react = c.react;
        events.PostEvent({.id = kFirst});
        events.Dispatch(0);
        EXPECT_EQ(Heard(), c.heard) << c.name;
        events.SendEvent({.id = kFirst});
        events.Dispatch(0);
        EXPECT_EQ(Heard(), c.heardAfter) << c.name;
    }
}

// An event without a category reaches nobody.
TEST_F(Events, BelongToTheCategoryOfTheirThousand)
{
    constexpr uint32_t kEverything = 0x3ff;
    Add('A', kEverything);
    constexpr EventType categories[] = {
        EVENTTYPE_GAMEFLOW, EVENTTYPE_RACE,    EVENTTYPE_MENU,   EVENTTYPE_SOUND,    EVENTTYPE_MISC,
        EVENTTYPE_PLAYER,   EVENTTYPE_NETWORK, EVENTTYPE_EDITOR, EVENTTYPE_SAVEFLOW,
    };
    int named = 0;
    for (int32_t id = 1000; id < 10000; ++id)
        if (const std::string_view name = EventName(id); !name.empty())
        {
            ++named;
            last.category = 0;
            events.SendEvent({.id = id});
            EXPECT_EQ(last.category, categories[id / 1000 - 1]) << name << ", see kCategories";
        }
    EXPECT_GT(named, 150);

    // Other ids keep the category that the sender gave them.
    for (int32_t id : {1000, 2050, 10002})
    {
        events.SendEvent({.id = id, .category = 0x80000001});
        EXPECT_EQ(last.category, 0x80000001) << id;
    }
}

TEST_F(Events, AreStampedWhenPosted)
{
    Add('A');
    events.currentRaceTime = 700;
    events.PostEvent({.id = kFirst});
    events.currentRaceTime = 900;
    events.Dispatch(0);
    EXPECT_EQ(last.time, 700);
    events.SendEvent({.id = kFirst, .time = 5});
    EXPECT_EQ(last.time, 5);
}

TEST_F(Events, ReplaceAQueuedEventInPlace)
{
    Add('A');
    events.PostEvent({.id = kFirst, .arg = 1});
    events.PostEvent({.id = kSecond});
    events.PostEvent({.id = kFirst, .arg = 2}, true);
    react = [&](char, const GameEvent& event) { EXPECT_EQ(event.arg, event.id == kFirst ? 2 : 0); };
    events.Dispatch(0);
    EXPECT_EQ(Heard(), "A5002 A5003");
}

TEST_F(Events, CopyTheirTextUntilDelivery)
{
    Add('A');
    std::string text = "a name too long to lie within the string";
    std::u16string wide = u"Jürgen";
    events.PostEvent({.id = kFirst, .text = text.c_str(), .wideText = wide.c_str()});
    text.assign(text.size(), 'x');
    wide.assign(wide.size(), u'x');
    react = [&](char, const GameEvent& event)
    {
        // More than the queue has room for, so that it reallocates.
        for (int i = 0; i < 1000; ++i)
            events.PostEvent({.id = 1});
        EXPECT_STREQ(event.text, "a name too long to lie within the string");
        EXPECT_EQ(std::u16string(event.wideText), u"Jürgen");
    };
    events.Dispatch(0);
    EXPECT_EQ(Heard(), "A5002");
}

TEST_F(Events, TimersFireForTheirOwnCallbackOnly)
{
    Add('A');
    const int id = events.AddTimer(Callback('B'), 500, this, false, false);
    events.Dispatch(499);
    EXPECT_EQ(Heard(), "");
    events.Dispatch(30);
    EXPECT_EQ(Heard(), "B5005");
    EXPECT_EQ(last.arg, id);
    EXPECT_EQ(last.data, 529);
    EXPECT_EQ(last.time, GameEvent::kNow);
    events.Dispatch(499); // restarts from zero, not from 29
    EXPECT_EQ(Heard(), "");
    events.ResetTimer(id);
    events.Dispatch(499);
    EXPECT_EQ(Heard(), "");
    events.RemoveTimer(id);
    events.Dispatch(5000);
    EXPECT_EQ(Heard(), "");
}

TEST_F(Events, TimersMayRemoveThemselvesAndAddOthers)
{
    events.AddTimer(Callback('A'), 0, this, true, false);
    events.AddTimer(Callback('B'), 0, this, false, false);
    react = [&](char listener, const GameEvent& event)
    {
        events.RemoveTimer(event.arg);
        if (listener == 'A')
            for (int i = 0; i < 50; ++i)
                events.AddTimer(Callback('C'), i == 49 ? 10 : 1000, this, true, false);
    };
    events.Dispatch(10);
    EXPECT_EQ(Heard(), "A5005 B5005 C5005");
    events.Dispatch(10);
    EXPECT_EQ(Heard(), "");
}

TEST_F(Events, RaceTimersFollowTheRaceClock)
{
    events.AddTimer(Callback('A'), 100, this, false, true);
    const struct
    {
        std::optional<int32_t> clock;
        const char* heard;
    } steps[] = {{-3000, ""}, {-10, ""},      {90, ""},  {std::nullopt, ""},
                 {95, ""},    {130, "A5005"}, {200, ""}, {230, "A5005"}};
    for (const auto& step : steps)
    {
        events.Dispatch(1000, step.clock);
        EXPECT_EQ(Heard(), step.heard) << step.clock.value_or(0);
    }
    // A restart sets the clock back to the countdown.
    events.SendEvent({.id = EVENT_RACE_RESTART});
    events.Dispatch(1000, 60);
    EXPECT_EQ(Heard(), "");
    events.Dispatch(1000, 100);
    EXPECT_EQ(Heard(), "A5005");
}
} // namespace
