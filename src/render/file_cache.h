#pragma once

#include "core/file.h"

#include <memory>
#include <string>
#include <utility>
#include <vector>

// Shares one object per file, regardless of the case of its name, for as long as anything uses it.
template <typename T> class FileCache
{
public:
    static std::shared_ptr<const T> Acquire(const std::string& fileName)
    {
        static std::vector<std::pair<std::string, std::weak_ptr<const T>>> entries;
        std::erase_if(entries, [](const auto& entry) { return entry.second.expired(); });
        std::string name = NormalizePath(fileName, PathForm::Archive);
        for (const auto& [known, held] : entries)
            if (known == name)
                return held.lock();
        auto object = std::make_shared<const T>(fileName);
        entries.emplace_back(std::move(name), object);
        return object;
    }
};
