#include "core/radix_sort.h"
#include "support/row.h"

#include <algorithm>
#include <memory>
#include <random>

namespace
{
// Each round sorts different keys: with the same ones, the branch predictor learns the comparisons by heart,
// as it never does in a game.
struct Work
{
    static constexpr int kSets = 64, kCount = 1000;
    std::vector<float> keys[kSets];
    std::vector<uint32_t> start, values;
    int next = 0;

    const std::vector<float>& Keys() { return keys[next++ % kSets]; }
};

const BenchRegistration sort({"radix-1000", []
                              {
                                  auto work = std::make_shared<Work>();
                                  std::mt19937 random(1);
                                  for (std::vector<float>& keys : work->keys)
                                      for (int i = 0; i < Work::kCount; ++i)
                                          keys.push_back(static_cast<float>(random() % 100000) * 0.01f);
                                  for (uint32_t i = 0; i < Work::kCount; ++i)
                                      work->start.push_back(i);
                                  return BenchRow::Sides{[work]
                                                         {
                                                             work->values = work->start;
                                                             RadixSortByFloat(work->Keys(), work->values);
                                                         },
                                                         [work]
                                                         {
                                                             work->values = work->start;
                                                             const std::vector<float>& keys = work->Keys();
                                                             std::stable_sort(work->values.begin(),
                                                                              work->values.end(),
                                                                              [&](uint32_t a, uint32_t b)
                                                                              { return keys[a] < keys[b]; });
                                                         }};
                              }});
} // namespace
