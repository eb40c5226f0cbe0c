// Prints "name, ours, yardstick, ratio" for each row, and writes the same to a file:
// benchmarks [file.csv] [part of a row's name]

#include "core/file.h"
#include "support/row.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <fstream>

// The vector is created on the first call, so registrations in any source file can add rows during
// static initialisation, whatever their order.
std::vector<BenchRow>& BenchRows()
{
    static std::vector<BenchRow> rows;
    return rows;
}

namespace
{
using Clock = std::chrono::steady_clock;

double MicrosecondsOf(const std::function<void()>& work)
{
    const auto start = Clock::now();
    work();
    return std::chrono::duration<double, std::micro>(Clock::now() - start).count();
}

double Median(std::vector<double> values)
{
    // Only puts the middle value in its place, without a full sort. With an even count it is the
    // upper of the two: 3 for {1, 2, 3, 4}. `values` must not be empty.
    std::nth_element(values.begin(), values.begin() + values.size() / 2, values.end());
    return values[values.size() / 2];
}

struct Times
{
    double ours, yardstick;
};

// Alternates between the sides for at least five rounds, and until half a second has passed.
Times Measure(const BenchRow& row)
{
    const BenchRow::Sides sides = row.prepare();
    const auto prepare = [&sides]
    {
        if (sides.next)
            sides.next();
    };
    // One round without timing, so that work done only on first use doesn't count.
    prepare();
    sides.ours();
    sides.yardstick();
    std::vector<double> ours, yardstick;
    const auto start = Clock::now();
    // Rounds of 200 ms stop after five, although that takes a second; very short ones stop at
    // 10,000, before the half second is over.
    while (ours.size() < 5 || (Clock::now() - start < std::chrono::milliseconds(500) && ours.size() < 10000))
    {
        prepare();
        ours.push_back(MicrosecondsOf(sides.ours));
        yardstick.push_back(MicrosecondsOf(sides.yardstick));
    }
    // A median of 500 us for 250 units gives 2 us.
    return {Median(ours) / (row.ourUnits ? row.ourUnits() : 1.0),
            Median(yardstick) / (row.yardstickUnits ? row.yardstickUnits() : 1.0)};
}
} // namespace

int main(int argc, char** argv)
{
    const std::string filter = argc > 2 ? argv[2] : "";
    std::ofstream file(argc > 1 ? argv[1] : "/dev/null");
    std::vector<BenchRow>& rows = BenchRows();
    // Registration order across source files isn't defined, so sorting by name gives a stable
    // table.
    std::sort(rows.begin(), rows.end(), [](const auto& a, const auto& b) { return a.name < b.name; });

    const auto print = [&](const std::string& line)
    {
        std::puts(line.c_str());
        file << line << "\n";
    };
    print("name, ours (us), yardstick (us), ratio");
    for (const BenchRow& row : rows)
    {
        // `script` as the argument selects script-db, script-heap, script-load and script-method.
        if (row.name.find(filter) == std::string::npos)
            continue;
        const Times times = Measure(row);
        KCORE::File::UseKFS(nullptr); // lets the next row find loose files again
        char line[200];
        std::snprintf(line, sizeof line, "%s, %.2f, %.2f, %.2f", row.name.c_str(), times.ours,
                      times.yardstick, times.ours / times.yardstick);
        print(line);
        if (row.remarks)
            print(row.remarks());
    }
    // The stream remembers a failed open or write, which makes the exit code 1.
    return file ? 0 : 1;
}
