#pragma once

#include <functional>
#include <string>
#include <vector>

// One row of the table: our code and its yardstick, timed in turns in the same run, so that the ratio is more
// reliable than the times. `prepare` sets up what both need; each call then does one round of the same work.
struct BenchRow
{
    struct Sides
    {
        std::function<void()> ours;
        std::function<void()> yardstick;
        std::function<void()> next = nullptr; // before each round, not timed
    };

    std::string name;
    std::function<Sides()> prepare;
    // The amount of work in a round, if the two sides differ: the times are divided by it. Called after the
    // last round.
    std::function<double()> ourUnits = nullptr;
    std::function<double()> yardstickUnits = nullptr;
    // Further information, printed below the row.
    std::function<std::string()> remarks = nullptr;
};

std::vector<BenchRow>& BenchRows();

// `const BenchRegistration row({"radix-1000", [] { ... return BenchRow::Sides{...}; }});`
struct BenchRegistration
{
    explicit BenchRegistration(BenchRow row) { BenchRows().push_back(std::move(row)); }
};

// Keeps the compiler from optimising away an unused result.
template <typename T> void Keep(const T& value)
{
    asm volatile("" : : "r,m"(value) : "memory");
}
