#pragma once

#include <algorithm>
#include <atomic>
#include <thread>
#include <vector>

// Calls work(i) for every number below `count`, such as an image's rows, on all cores.
template <typename Work> void ForAllAtOnce(int count, const Work& work)
{
    std::atomic<int> next = 0;
    const auto takeNext = [&]
    {
        for (int i = next++; i < count; i = next++)
            work(i);
    };
    const int workers = std::min(static_cast<int>(std::thread::hardware_concurrency()), count);
    std::vector<std::jthread> threads;
    for (int i = 1; i < workers; ++i)
        threads.emplace_back(takeNext);
    takeNext();
}
