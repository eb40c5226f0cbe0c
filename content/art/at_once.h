#pragma once

#include <algorithm>
#include <thread>
#include <vector>

// Calls work(i) for all numbers below `count`, such as a picture's rows, on all processors. Each of these
// takes every so manieth, since neighbours cost the same.
template <typename Work> void ForAllAtOnce(int count, Work work)
{
    const int workers =
        std::clamp(static_cast<int>(std::thread::hardware_concurrency()), 1, std::max(count, 1));
    std::vector<std::jthread> threads;
    for (int first = 0; first < workers; ++first)
        threads.emplace_back(
            [=]
            {
                for (int i = first; i < count; i += workers)
                    work(i);
            });
}
