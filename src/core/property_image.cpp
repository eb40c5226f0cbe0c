// Reads the file of the property database into tables.
#include "core/property_image_format.h"

#include "core/byte_reader.h"
#include "core/fatal_error.h"
#include "core/file.h"
#include "core/property_database.h"

class PropertyImage
{
public:
    PropertyImage(ByteView bytes, const std::string& errorText) : in_(bytes, errorText) {}

    std::unique_ptr<PropertyDatabase> Build()
    {
        const auto header = in_.Read<PropertyImageHeader>("header");
        if (header.magic != PropertyImageHeader::kMagic)
            in_.Refuse("expected a property database");
        if (header.version != PropertyImageHeader::kVersion)
            in_.Refuse("expected version %u, got %u", PropertyImageHeader::kVersion, header.version);
        tables_ = in_.ReadArray<PropertyImageTable>(header.numTables, "tables");
        if (tables_.empty())
            in_.Refuse("expected a root table");

        auto database = std::make_unique<PropertyDatabase>(Count());
        root_ = database->Root();
        LinkTables();
        for (int i = 0; i < Count(); ++i)
            ReadProperties(i);
        return database;
    }

private:
    int Count() const { return static_cast<int>(tables_.size()); }

    // Starts from the root. If a table were reached twice, or never, later walks could go in circles.
    void LinkTables()
    {
        std::vector<int> open = {0};
        int reached = 1;
        while (!open.empty())
        {
            const int index = open.back();
            open.pop_back();
            PropertyDb** link = &root_[index].firstChild_;
            for (int child = Linked(index, tables_[index].firstChild); child != 0;
                 child = Linked(child, tables_[child].nextSibling))
            {
                if (Linked(child, tables_[child].parent) != index || root_[child].parent_)
                    in_.Refuse("table %d is no child of table %d", child, index);
                root_[child].parent_ = &root_[index];
                *link = &root_[child];
                link = &root_[child].nextSibling_;
                open.push_back(child);
                ++reached;
            }
        }
        if (reached != Count())
            in_.Refuse("only %d of %d tables are below the root", reached, Count());
    }

    // The root is never a child or sibling, so 0 can mean none here too.
    int Linked(int index, int16_t distance) const
    {
        if (distance == 0)
            return 0;
        const int linked = index + distance;
        if (linked < 0 || linked >= Count())
            in_.Refuse("table %d is linked to table %d of %d", index, linked, Count());
        return linked;
    }

    void ReadProperties(int index)
    {
        const size_t place = sizeof(PropertyImageHeader) + index * sizeof(PropertyImageTable);
        const PropertyImageTable& table = tables_[index];
        root_[index].name_ = ReadName(place, table.name);

        size_t next = place + table.properties;
        for (int i = 0; i < table.numProperties; ++i)
        {
            in_.Seek(next, "property");
            const auto record = in_.Read<PropertyImageRecord>("property");
            const ByteView value = in_.Take(record.typeCode >> 8 & 0xFFFF, "value");
            root_[index].AddProperty(ReadName(next, record.name), record.typeCode, value.data());
            next += sizeof record + value.size();

            // If tables shared the bytes of their properties, they could exhaust memory.
            propertyBytes_ += sizeof record + value.size();
            if (propertyBytes_ > in_.Size())
                in_.Refuse("the properties of table %d are those of another", index);
        }
    }

    std::string ReadName(size_t place, uint32_t offset)
    {
        if (offset == 0)
            return "";
        in_.Seek(static_cast<uint32_t>(place + offset), "name"); // may be negative
        return in_.ReadText("name");
    }

    ByteReader in_;
    std::vector<PropertyImageTable> tables_;
    PropertyDb* root_ = nullptr;
    size_t propertyBytes_ = 0;
};

void PropertyDb::LoadBinaryDatabase(const std::string& path)
{
    if (!KCORE::File::Exists(path))
        FatalError("Failed to load binary database '%s'!", path.c_str());
    LoadBinaryDatabase(KCORE::File::ReadAll(path), path);
}

void PropertyDb::LoadBinaryDatabase(ByteView bytes, const std::string& path)
{
    Shutdown();
    PropertyDatabase::active = PropertyImage(bytes, "Failed to load binary database '" + path + "'!").Build();
}
