#pragma once

#include <functional>
#include <string>
#include <vector>

// One row of the table: our code and its yardstick, timed in turns in the same
// run, so that the ratio says more than the times. `prepare` builds what both
// need; each then does one round of the same work.
struct BenchRow
{
    struct Sides
    {
        std::function<void()> ours;
        std::function<void()> yardstick;
        std::function<void()> next = nullptr; // before each round, and not timed
    };

    std::string name;
    std::function<Sides()> prepare;
    // What one round counts for, when the two sides do different amounts: the
    // times are divided by it. Asked after the last round.
    std::function<double()> ourUnits = nullptr;
    std::function<double()> yardstickUnits = nullptr;
    // What else a person should know, printed below the row.
    std::function<std::string()> remarks = nullptr;
};

std::vector<BenchRow>& BenchRows();

// `const BenchRegistration row({"radix-1000", [] { ... return BenchRow::Sides{...}; }});`
struct BenchRegistration
{
    explicit BenchRegistration(BenchRow row) { BenchRows().push_back(std::move(row)); }
};

// Keeps the compiler from dropping a result that nobody reads.
template <typename T> void Keep(const T& value)
{
    asm volatile("" : : "r,m"(value) : "memory");
}
