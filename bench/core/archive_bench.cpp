#include "core/file.h"
#include "core/kfs_archive.h"
#include "support/row.h"
#include "writers/kfs_writer.h"

#include <algorithm>
#include <cstdio>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <memory>
#include <random>
#include <unistd.h>
#include <unordered_map>
#include <zlib.h>

namespace
{
constexpr int kNumFiles = 10000;
constexpr int kNumLarge = 100; // every other one compressed
constexpr size_t kLargeSize = 1'600'000;
constexpr size_t kSmallSize = 4'000;

// Similar to game data: small numbers in a few columns that change slowly.
Bytes Contents(size_t size, int seed)
{
    std::mt19937 random(seed);
    Bytes bytes(size);
    for (size_t i = 0; i < size; ++i)
        bytes[i] =
            i % 4 == 0 ? static_cast<std::byte>(random()) : static_cast<std::byte>(i / 64 % 7 * (i % 4));
    return bytes;
}

// 10,000 names and 200 MB, built once and used by all rows.
class BenchArchive
{
public:
    // Mounted until the row ends.
    static const BenchArchive& Get()
    {
        static const BenchArchive archive;
        KCORE::File::UseKFS(nullptr);
        KCORE::File::UseKFS(archive.path.c_str());
        return archive;
    }

    struct LargeFile
    {
        std::string name;
        Bytes stored;
        off_t offset; // in the archive
    };

    std::string path =
        std::filesystem::temp_directory_path() / ("bench-" + std::to_string(getpid()) + ".kfs");
    int descriptor = -1;
    off_t directorySize = 0;
    std::vector<std::string> names; // of all files
    std::vector<LargeFile> stored, compressed;

private:
    BenchArchive()
    {
        std::vector<KfsFile> files;
        for (int i = 0; i < kNumFiles; ++i)
        {
            const bool isLarge = i % (kNumFiles / kNumLarge) == 0;
            const bool isCompressed = i / (kNumFiles / kNumLarge) % 2 == 1;
            names.push_back("data/cars/car_" + std::to_string(i / 40) + "/part_" + std::to_string(i) +
                            ".tga");
            Bytes bytes = Contents(isLarge ? kLargeSize : kSmallSize, i);
            files.push_back(isLarge && isCompressed ? CompressedFile(names.back(), bytes)
                                                    : StoredFile(names.back(), std::move(bytes)));
        }
        const Bytes archive = WriteKfs(files);
        std::ofstream(path, std::ios::binary)
            .write(reinterpret_cast<const char*>(archive.data()),
                   static_cast<std::streamsize>(archive.size()));
        descriptor = open(path.c_str(), O_RDONLY);

        // The data is at the end of the archive, in the order of the files.
        auto offset = static_cast<off_t>(archive.size());
        for (const KfsFile& file : files)
            offset -= static_cast<off_t>(file.stored.size());
        directorySize = offset;
        for (const KfsFile& file : files)
        {
            if (file.size == kLargeSize)
                (file.isCompressed ? compressed : stored).push_back({file.path, file.stored, offset});
            offset += static_cast<off_t>(file.stored.size());
        }
    }
    ~BenchArchive()
    {
        close(descriptor);
        std::filesystem::remove(path);
    }
};

// Returns the files in turn. The two sides are half a round apart, so that neither finds in the CPU cache
// what the other has just read.
class Turns
{
public:
    explicit Turns(const std::vector<BenchArchive::LargeFile>& files) : files_(files) {}
    const BenchArchive::LargeFile& Ours() { return files_[ours_++ % files_.size()]; }
    const BenchArchive::LargeFile& Yardstick()
    {
        return files_[(yardstick_++ + files_.size() / 2) % files_.size()];
    }
    Bytes buffer = Bytes(kLargeSize);

private:
    const std::vector<BenchArchive::LargeFile>& files_;
    size_t ours_ = 0, yardstick_ = 0;
};

void ReadWhole(Turns& turns)
{
    KCORE::File file(turns.Ours().name, KCORE::OPEN_READ);
    Keep(file.Read(turns.buffer.data(), turns.buffer.size()));
}

void InflateWhole(Turns& turns)
{
    const Bytes& stored = turns.Yardstick().stored;
    uLongf size = turns.buffer.size();
    Keep(uncompress(reinterpret_cast<Bytef*>(turns.buffer.data()), &size,
                    reinterpret_cast<const Bytef*>(stored.data()), stored.size()));
}

const BenchRegistration stored({"archive-stored", []
                                {
                                    const BenchArchive& archive = BenchArchive::Get();
                                    auto turns = std::make_shared<Turns>(archive.stored);
                                    return BenchRow::Sides{[turns] { ReadWhole(*turns); },
                                                           [turns, &archive] {
                                                               Keep(pread(archive.descriptor,
                                                                          turns->buffer.data(), kLargeSize,
                                                                          turns->Yardstick().offset));
                                                           }};
                                }});

const BenchRegistration
    inflated({"archive-inflate", []
              {
                  auto turns = std::make_shared<Turns>(BenchArchive::Get().compressed);
                  return BenchRow::Sides{[turns] { ReadWhole(*turns); }, [turns] { InflateWhole(*turns); }};
              }});

const BenchRegistration words({"archive-words", []
                               {
                                   auto turns = std::make_shared<Turns>(BenchArchive::Get().stored);
                                   const std::shared_ptr<std::FILE> loose(
                                       std::fopen(BenchArchive::Get().path.c_str(), "rb"), std::fclose);
                                   return BenchRow::Sides{
                                       [turns]
                                       {
                                           KCORE::File file(turns->Ours().name, KCORE::OPEN_READ);
                                           uint32_t word = 0, sum = 0;
                                           while (file.Read(&word, sizeof word) == sizeof word)
                                               sum += word;
                                           Keep(sum);
                                       },
                                       [turns, loose]
                                       {
                                           std::fseek(loose.get(), turns->Yardstick().offset, SEEK_SET);
                                           uint32_t word = 0, sum = 0;
                                           for (size_t i = 0; i < kLargeSize / sizeof word; ++i)
                                           {
                                               Keep(std::fread(&word, sizeof word, 1, loose.get()));
                                               sum += word;
                                           }
                                           Keep(sum);
                                       }};
                               }});

const BenchRegistration names({"archive-names", []
                               {
                                   const std::vector<std::string>& all = BenchArchive::Get().names;
                                   auto order = std::make_shared<std::vector<std::string>>(all);
                                   std::shuffle(order->begin(), order->end(), std::mt19937(1));
                                   auto map = std::make_shared<std::unordered_map<std::string, int>>();
                                   for (const std::string& name : all)
                                       map->emplace(name, static_cast<int>(map->size()));
                                   return BenchRow::Sides{[order]
                                                          {
                                                              for (const std::string& name : *order)
                                                                  Keep(KCORE::File::Exists(name));
                                                          },
                                                          [order, map]
                                                          {
                                                              for (const std::string& name : *order)
                                                                  Keep(map->find(name));
                                                          }};
                               }});

// Compared with a single read of the same directory.
const BenchRegistration opened({"archive-open", []
                                {
                                    const BenchArchive& archive = BenchArchive::Get();
                                    auto buffer = std::make_shared<Bytes>(archive.directorySize);
                                    return BenchRow::Sides{[&archive] { Keep(KfsArchive(archive.path)); },
                                                           [&archive, buffer] {
                                                               Keep(pread(archive.descriptor, buffer->data(),
                                                                          buffer->size(), 0));
                                                           }};
                                }});
} // namespace
