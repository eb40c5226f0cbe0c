#include "formats/format.h"

#include "core/file.h"
#include "support/fatal.h"
#include "support/work_folder.h"

#include <cstdio>
#include <fstream>
#include <random>
#include <sys/resource.h>

std::vector<BinaryFormat>& BinaryFormats()
{
    static std::vector<BinaryFormat> formats;
    return formats;
}

std::string FileWith(ByteView bytes)
{
    KCORE::File::UseKFS(nullptr); // an archive would hide it
    // Writing over a file waits for the disk, a new one doesn't.
    std::remove("damaged.bin");
    std::ofstream file("damaged.bin", std::ios::binary);
    file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    return "damaged.bin";
}

namespace
{
// Small files must not ask for much memory, whatever their counts say: beyond this,
// std::bad_alloc fails the test. The address sanitizer reserves too much to be limited.
class MemoryLimit
{
public:
    MemoryLimit()
    {
#ifndef __SANITIZE_ADDRESS__
        getrlimit(RLIMIT_AS, &previous_);
        const rlimit lower = {rlim_t{4} << 30, previous_.rlim_max};
        setrlimit(RLIMIT_AS, &lower);
#endif
    }
    ~MemoryLimit()
    {
#ifndef __SANITIZE_ADDRESS__
        setrlimit(RLIMIT_AS, &previous_);
#endif
    }

private:
    rlimit previous_ = {};
};

class DamagedFile : public testing::TestWithParam<BinaryFormat>
{
protected:
    std::string MessageOf(ByteView bytes) const
    {
        return FatalMessageOf([&] { GetParam().read(bytes); });
    }

    WorkFolder folder_;
    MemoryLimit limit_;
    std::mt19937 random_{4711};
    const Bytes whole_ = GetParam().make();
};

// Overwrites one to eight bytes, often with values that counts and offsets dislike.
void Garble(Bytes& bytes, std::mt19937& random)
{
    constexpr uint32_t kNasty[] = {0, 1, 0x7F, 0xFF, 0x7FFF, 0xFFFF, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFF};
    for (uint32_t left = random() % 3 + 1; left > 0; --left)
    {
        const uint32_t value = random() % 2 ? kNasty[random() % std::size(kNasty)] : random();
        const size_t place = random() % bytes.size();
        std::memcpy(&bytes[place], &value, std::min(bytes.size() - place, sizeof value >> random() % 3));
    }
}
} // namespace

TEST_P(DamagedFile, IsReadSafelyOrRefused)
{
    ASSERT_EQ(MessageOf(whole_), "") << "the good file";

    const size_t step = whole_.size() / 300 + 1;
    for (size_t length = 0; length < whole_.size(); length += step)
    {
        // A copy of its own size lets the address sanitizer see the first byte too many.
        const Bytes cut(whole_.begin(), whole_.begin() + static_cast<ptrdiff_t>(length));
        MessageOf(cut);
    }
    for (int round = 0; round < 1000; ++round)
    {
        Bytes garbled = whole_;
        Garble(garbled, random_);
        MessageOf(garbled);
    }
}

INSTANTIATE_TEST_SUITE_P(Formats, DamagedFile, testing::ValuesIn(BinaryFormats()),
                         [](const auto& info)
                         {
                             std::string name = info.param.name;
                             std::erase_if(name, [](char c)
                                           { return !std::isalnum(static_cast<unsigned char>(c)); });
                             return name;
                         });
