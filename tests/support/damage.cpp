#include "support/damage.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cctype>
#include <cstring>
#include <string_view>

void Garble(Bytes& bytes, std::mt19937& random)
{
    constexpr uint32_t kNasty[] = {0,
                                   1,
                                   0x7F,
                                   0xFF,
                                   0x7FFF,
                                   0xFFFF,
                                   0x7FFFFFFF,
                                   0x80000000,
                                   0xFFFFFFFF,
                                   0xBF800000 /* -1 */,
                                   0x7F800000 /* infinity */,
                                   0x7149F2CA /* 1e30 */};
    for (uint32_t left = random() % 3 + 1; left > 0; --left)
    {
        const uint32_t value = random() % 2 ? kNasty[random() % std::size(kNasty)] : random();
        const size_t place = random() % bytes.size();
        std::memcpy(&bytes[place], &value, std::min(bytes.size() - place, sizeof value >> random() % 3));
    }
}

void GarbleText(std::string& text, std::mt19937& random)
{
    constexpr std::string_view kNasty[] = {"0",     "-1",         "1e30", "-1e-30", "0/0",  "1/0",
                                           "65536", "2147483648", "nil",  "'?'",    "true", "{}"};
    const auto isDigit = [](char c) { return std::isdigit(static_cast<unsigned char>(c)) || c == '.'; };
    for (uint32_t left = random() % 3 + 1; left > 0; --left)
    {
        const auto place = text.begin() + static_cast<ptrdiff_t>(random() % text.size());
        const auto begin = std::find_if(place, text.end(), isDigit);
        text.replace(begin, std::find_if_not(begin, text.end(), isDigit),
                     kNasty[random() % std::size(kNasty)]);
    }
}

int CountFailures()
{
    return testing::UnitTest::GetInstance()->current_test_info()->result()->total_part_count();
}
