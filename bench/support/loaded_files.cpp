/*
 * Runs a loading function once to learn which files it opens, then reads just those from the
 * archive. The lookup by name happens in the constructor, so Read spends its time on reading and
 * decompressing. Names that the archive doesn't have are skipped, and a file opened twice is read
 * twice.
 */
#include "support/loaded_files.h"

#include "core/file.h"
#include "support/row.h"

#include <zlib.h>

namespace
{
// The callback captures nothing and finds its list here. Points to a local of NamesOpenedBy, so it
// is valid only while that runs.
std::vector<std::string>* opened = nullptr;

std::vector<std::string> NamesOpenedBy(const std::function<void()>& load)
{
    std::vector<std::string> names;
    opened = &names;
    KCORE::SetOpenCallback([](const std::string& path) { opened->push_back(path); });
    load();
    KCORE::SetOpenCallback(nullptr);
    return names;
}
} // namespace

LoadedFiles::LoadedFiles(const std::function<void()>& load)
{
    for (const std::string& name : NamesOpenedBy(load))
        if (const KfsEntry* entry = archive_.Directory().Find(name))
            entries_.push_back(*entry);
}

void LoadedFiles::Read() const
{
    for (const KfsEntry& entry : entries_)
    {
        // `whole` stays empty for an uncompressed entry, whose stored bytes are already the
        // content.
        Bytes stored(entry.storedSize), whole(entry.isCompressed ? entry.size : 0);
        archive_.Read(stored.data(), stored.size(), entry.offset);
        uLongf size = whole.size();
        if (entry.isCompressed)
            uncompress(reinterpret_cast<Bytef*>(whole.data()), &size,
                       reinterpret_cast<const Bytef*>(stored.data()), stored.size());
        Keep(whole.data());
        Keep(stored.data());
    }
}
