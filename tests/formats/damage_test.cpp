#include "formats/format.h"

#include "core/file.h"
#include "support/damage.h"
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

std::string FileWith(ByteView bytes, const std::string& path)
{
    KCORE::File::UseKFS(nullptr); // a mounted archive would hide the file
    // Overwriting a file waits for the disk, creating one does not.
    std::remove(path.c_str());
    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    return path;
}

namespace
{
// Small files must not allocate much memory, whatever their counts say: beyond this limit, std::bad_alloc
// fails the test. The address sanitizer reserves too much address space to be limited.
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
} // namespace

TEST_P(DamagedFile, IsReadSafelyOrRefused)
{
    ASSERT_EQ(MessageOf(whole_), "") << "the good file";

    const size_t step = whole_.size() / 300 + 1;
    for (size_t length = 0; length < whole_.size(); length += step)
    {
        // An allocation of exactly this size lets the address sanitizer see the first byte read beyond it.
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
