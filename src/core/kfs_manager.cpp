#include "core/kfs_manager.h"

#include "core/fatal_error.h"
#include "core/kfs_stream.h"

void KfsManager::AddArchive(const std::string& path)
{
    archives_.push_back(std::make_shared<KfsArchive>(path));
}

KfsManager::Found KfsManager::FindFile(std::string_view name) const
{
    for (auto archive = archives_.rbegin(); archive != archives_.rend(); ++archive)
        if (const KfsEntry* entry = (*archive)->Directory().Find(name))
            return {&*archive, entry};
    return {};
}

std::unique_ptr<KCORE::Stream> KfsManager::Open(std::string_view name) const
{
    const Found found = FindFile(name);
    if (!found.entry)
        return nullptr;
    if (KCORE::KfsStream::NumOpen() == kMostOpenFiles)
        FatalError("KfsManager: exceeded the limit of open files.");
    return std::make_unique<KCORE::KfsStream>(*found.archive, *found.entry, name);
}

void KfsManager::HintNextFile(std::string_view name) const
{
    if (const Found found = FindFile(name); found.entry)
        (*found.archive)->Announce((*found.archive)->PlaceOf(*found.entry), found.entry->storedSize);
}
