#include "app/event_manager.h"
#include "support/row.h"

#include <functional>
#include <memory>
#include <utility>

namespace
{
constexpr int kListeners = 40;
constexpr int kEvents = 10000;

// The queue identifies listeners by their function, so each needs its own.
template <int n> void Count(const GameEvent* event, void* sum)
{
    *static_cast<int*>(sum) += event->arg + n;
}

const BenchRegistration row({"events", []
                             {
                                 struct Listeners
                                 {
                                     int sum = 0;
                                     EventManager events;
                                     std::vector<std::function<void(const GameEvent*)>> direct;
                                 };
                                 auto bench = std::make_shared<Listeners>();
                                 [&]<int... n>(std::integer_sequence<int, n...>)
                                 {
                                     (bench->events.AddListener(Count<n>, EVENTTYPE_MISC, &bench->sum), ...);
                                     (bench->direct.push_back([&sum = bench->sum](const GameEvent* event)
                                                              { Count<n>(event, &sum); }),
                                      ...);
                                 }
                                 (std::make_integer_sequence<int, kListeners>());

                                 return BenchRow::Sides{
                                     [bench]
                                     {
                                         for (int i = 0; i < kEvents; ++i)
                                             bench->events.PostEvent({.id = EVENT_TOGGLE_FPS, .arg = i});
                                         bench->events.Dispatch(0);
                                         Keep(bench->sum);
                                     },
                                     [bench]
                                     {
                                         for (int i = 0; i < kEvents; ++i)
                                         {
                                             const GameEvent event{.id = EVENT_TOGGLE_FPS, .arg = i};
                                             for (const auto& listener : bench->direct)
                                                 listener(&event);
                                         }
                                         Keep(bench->sum);
                                     }};
                             }});
} // namespace
