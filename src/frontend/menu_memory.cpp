#include "frontend/menu_memory.h"

#include "core/file.h"
#include "core/hashes.h"
#include "core/own_file.h"
#include "core/property_db.h"

#include <algorithm>

namespace
{
// The file begins with two checksums: of the data set's own values, and of the values that follow.
constexpr size_t kHeader = 2 * sizeof(uint32_t);

// Properties of `Menus` itself are only for the running session.
template <typename Act> void VisitValues(Act act)
{
    const auto visit = [&act](PropertyDb* table)
    {
        for (int i = 0; i < table->GetNumProperties(); ++i)
            act(*table, table->GetPropertyNameByIndex(i));
    };
    if (PropertyDb* menus = PropertyDb::GetRoot()->FindTable("Menus"))
        menus->Visit(visit, false, true, -1);
}

uint32_t ChecksumOf(ByteView bytes)
{
    return Crc32Update(bytes.data(), bytes.size());
}

Bytes ReadValues(uint32_t dataSet)
{
    Bytes file(kHeader);
    VisitValues(
        [&file](PropertyDb& table, const char* name)
        {
            const size_t begin = file.size();
            const int size = table.GetPropertySize(name);
            file.resize(begin + size);
            table.GetBytes(name, file.data() + begin, size);
        });
    const uint32_t checksums[] = {dataSet, ChecksumOf(ByteView(file).subspan(kHeader))};
    std::ranges::copy(std::as_bytes(std::span(checksums)), file.begin());
    return file;
}
} // namespace

void MenuMemory::Load()
{
    const Bytes delivered = ReadValues(0);
    dataSet_ = ChecksumOf(delivered);
    saved_ = ReadOwnFile(kFile);
    if (saved_.size() != delivered.size())
        return;
    const ByteView values = ByteView(saved_).subspan(kHeader);
    const uint32_t checksums[] = {*dataSet_, ChecksumOf(values)};
    if (!std::ranges::equal(std::as_bytes(std::span(checksums)), ByteView(saved_).first(kHeader)))
        return;
    VisitValues(
        [next = values.data()](PropertyDb& table, const char* name) mutable
        {
            const int size = table.GetPropertySize(name);
            table.SetBytes(name, next, size);
            next += size;
        });
}

void MenuMemory::Save()
{
    if (!dataSet_)
        return;
    Bytes now = ReadValues(*dataSet_);
    if (now != saved_ && now.size() > kHeader && KCORE::WriteWholeFile(kFile, now))
        saved_ = std::move(now);
}
