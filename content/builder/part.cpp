#include "builder/part.h"

#include "builder/data_set.h"
#include "core/fatal_error.h"
#include "core/path_name.h"
#include "writers/byte_writer.h"

#include <map>

Bytes ToBytes(std::string_view text)
{
    const auto bytes = std::as_bytes(std::span(text));
    return {bytes.begin(), bytes.end()};
}

Bytes WritePart(const Part& part)
{
    ByteWriter out;
    out.Write(static_cast<uint32_t>(part.size()));
    for (const KfsFile& file : part)
    {
        out.Write(static_cast<uint32_t>(file.path.size()));
        out.WriteText(file.path);
        out.Write(file.size);
        out.Write(file.isCompressed);
        out.Write(static_cast<uint32_t>(file.stored.size()));
        out.WriteBytes(file.stored);
    }
    return out.Take();
}

Part ReadPart(ByteView bytes, const std::string& name)
{
    ByteReader in(bytes, name);
    Part part(in.ReadCount(13, "files"));
    for (KfsFile& file : part)
    {
        const std::vector<char> path = in.ReadArray<char>(in.ReadCount(1, "path"), "path");
        file.path.assign(path.begin(), path.end());
        file.size = in.Read<uint32_t>("size");
        file.isCompressed = in.Read<bool>("packing");
        file.stored = in.ReadArray<std::byte>(in.ReadCount(1, "bytes"), "bytes");
    }
    return part;
}

std::vector<KfsFile> Merge(std::vector<std::pair<std::string, Part>> parts)
{
    struct Made
    {
        const std::string* step;
        KfsFile* file;
    };
    std::map<std::string, Made> files;
    for (auto& [step, part] : parts)
        for (KfsFile& file : part)
        {
            const auto [earlier, isFirst] = files.try_emplace(ToLower(file.path), Made{&step, &file});
            if (!isFirst)
                FatalError("Both %s and %s make %s", earlier->second.step->c_str(), step.c_str(),
                           file.path.c_str());
        }

    std::vector<KfsFile> merged;
    for (const auto& [path, made] : files)
        merged.push_back(std::move(*made.file));
    return merged;
}
