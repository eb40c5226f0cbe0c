#include "writers/property_db_writer.h"

#include "core/fatal_error.h"
#include "core/path_name.h"
#include "core/property_image_format.h"
#include "writers/byte_writer.h"

#include <limits>
#include <map>

namespace
{
class ImageWriter
{
public:
    Bytes Write(const PropertyTableSource& root)
    {
        AddTable(root, 0, "");
        if (tables_.size() > std::numeric_limits<int16_t>::max())
            FatalError("The database has %zu tables; it can hold 32767", tables_.size());

        out_.Write(PropertyImageHeader{.numTables = static_cast<uint32_t>(tables_.size())});
        out_.WriteArray<PropertyImageTable>(tables_);
        for (size_t i = 0; i < tables_.size(); ++i)
            WriteTable(*sources_[i], sizeof(PropertyImageHeader) + i * sizeof(PropertyImageTable));
        WriteNames();
        return out_.Take();
    }

private:
    // An offset to fill in once its name is written. Each name is stored only once.
    struct NameOffset
    {
        size_t place; // of the offset
        size_t start; // start of the structure that it is relative to
    };

    int AddTable(const PropertyTableSource& source, int parent, const std::string& path)
    {
        const int index = static_cast<int>(tables_.size());
        tables_.push_back({.parent = static_cast<int16_t>(parent - index),
                           .numProperties = static_cast<int16_t>(source.properties.size())});
        sources_.push_back(&source);
        indices_[ToLower(path)] = index;

        int16_t* link = nullptr;
        int previous = index;
        for (const PropertyTableSource& child : source.children)
        {
            const int added = AddTable(child, index, path.empty() ? child.name : path + "." + child.name);
            link = previous == index ? &tables_[index].firstChild : &tables_[previous].nextSibling;
            *link = static_cast<int16_t>(added - previous);
            previous = added;
        }
        return index;
    }

    void WriteTable(const PropertyTableSource& table, size_t place)
    {
        if (!table.name.empty())
            names_[table.name].push_back({place + offsetof(PropertyImageTable, name), place});
        if (!table.properties.empty())
            out_.Patch(place + offsetof(PropertyImageTable, properties),
                       static_cast<uint32_t>(out_.Size() - place));
        for (const PropertySource& property : table.properties)
            WriteProperty(property);
    }

    void WriteProperty(const PropertySource& property)
    {
        ByteWriter value;
        value.WriteBytes(property.value);
        for (const std::string& path : property.references)
            value.Write(ReferenceTo(path));
        if (value.Size() > 0xFFFF)
            FatalError("The property '%s' has %zu bytes; it can hold 65535", property.name.c_str(),
                       value.Size());

        const uint32_t flags = property.isArray ? PROP_ARRAY : 0;
        names_[property.name].push_back({out_.Size(), out_.Size()});
        out_.Write(PropertyImageRecord{.typeCode = property.type | static_cast<uint32_t>(value.Size()) << 8 |
                                                   flags << 24});
        out_.WriteBytes(value.Take());
    }

    int16_t ReferenceTo(const std::string& path) const
    {
        const auto found = indices_.find(ToLower(path));
        if (found == indices_.end())
            FatalError("The database has no table '%s' to refer to", path.c_str());
        return static_cast<int16_t>(found->second);
    }

    void WriteNames()
    {
        for (const auto& [name, offsets] : names_)
        {
            for (const NameOffset& offset : offsets)
                out_.Patch(offset.place, static_cast<uint32_t>(out_.Size() - offset.start));
            out_.WriteText(name);
            out_.Write('\0');
        }
    }

    ByteWriter out_;
    std::vector<PropertyImageTable> tables_;
    std::vector<const PropertyTableSource*> sources_;
    std::map<std::string, int> indices_; // by lower-case path; the root's is "", as for "no table"
    std::map<std::string, std::vector<NameOffset>> names_;
};
} // namespace

Bytes WritePropertyDb(const PropertyTableSource& root)
{
    return ImageWriter().Write(root);
}
