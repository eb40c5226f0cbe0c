#pragma once

#include "core/file.h"

#include <map>
#include <memory>
#include <string>

// One object for each file, whatever the case of its name, for as long as anybody holds it.
template <typename T> class FileCache
{
public:
    static std::shared_ptr<const T> Acquire(const std::string& fileName)
    {
        static std::map<std::string, std::weak_ptr<const T>> entries;
        std::erase_if(entries, [](const auto& entry) { return entry.second.expired(); });
        std::weak_ptr<const T>& entry = entries[NormalizePath(fileName, PathForm::Archive)];
        std::shared_ptr<const T> object = entry.lock();
        if (!object)
            entry = object = std::make_shared<const T>(fileName);
        return object;
    }
};
