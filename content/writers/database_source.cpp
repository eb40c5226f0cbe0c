#include "writers/database_source.h"

#include "core/fatal_error.h"
#include "core/path_name.h"
#include "writers/property_source_parser.h"

#include <algorithm>
#include <utility>

struct SourceProperty
{
    PropertySource source;
    std::string place;

    const std::string& Name() const { return source.name; }
};

struct SourceTable
{
    std::string name;
    std::string original = ""; // path of the table that this one copies
    std::string place = "";    // file and line of the copy, for messages
    std::vector<SourceProperty> properties = {};
    std::vector<SourceTable> children = {};
    enum
    {
        Written,
        BeingCompleted,
        Complete
    } state = Written;

    const std::string& Name() const { return name; }
};

namespace
{
template <typename Named> Named* Find(std::vector<Named>& all, std::string_view name)
{
    const auto found = std::find_if(
        all.begin(), all.end(), [name](const Named& one) { return EqualsIgnoringCase(one.Name(), name); });
    return found == all.end() ? nullptr : &*found;
}

std::string_view TakeComponent(std::string_view& path)
{
    const std::string_view component = path.substr(0, path.find('.'));
    path.remove_prefix(std::min(path.size(), component.size() + 1));
    return component;
}

SourceTable* FindTable(SourceTable& root, std::string_view path)
{
    SourceTable* table = &root;
    while (table && !path.empty())
        table = Find(table->children, TakeComponent(path));
    return table;
}

SourceTable& OpenTable(SourceTable& parent, std::string_view path)
{
    SourceTable* table = &parent;
    while (!path.empty())
    {
        const std::string_view name = TakeComponent(path);
        SourceTable* child = Find(table->children, name);
        table = child ? child : &table->children.emplace_back(SourceTable{std::string(name)});
    }
    return *table;
}

void ParseBody(SourceCursor& in, SourceTable& table);

// After the table's path: ": original { ... }"
void ParseTable(SourceCursor& in, SourceTable& table)
{
    if (in.Accept(':'))
    {
        if (!table.original.empty())
            in.Refuse("'%s' already copies '%s', at %s", table.name.c_str(), table.original.c_str(),
                      table.place.c_str());
        in.SkipSpaces();
        table.place = in.Place();
        table.original = in.Word("the path of the table to copy");
        in.SkipLines();
    }
    in.Expect('{');
    ParseBody(in, table);
    in.Expect('}');
}

void ParseBody(SourceCursor& in, SourceTable& table)
{
    for (in.SkipLines(); !in.AtEnd() && in.Next() != '}'; in.SkipLines())
    {
        if (in.Accept(';'))
            continue;
        const std::string place = in.Place();
        const std::string word = in.Word("a property or a table");
        in.SkipLines();
        if (in.Next() == '{' || in.Next() == ':')
        {
            ParseTable(in, OpenTable(table, word));
            continue;
        }
        const PropertySource property = ParseProperty(in, word);
        if (const SourceProperty* earlier = Find(table.properties, property.name))
            in.Refuse("'%s' is already set, at %s", property.name.c_str(), earlier->place.c_str());
        table.properties.push_back({property, place});
    }
}

// The original's values come first, in their order; the table's own values replace them.
void Inherit(SourceTable& table, const SourceTable& original)
{
    for (SourceProperty& own : std::exchange(table.properties, original.properties))
        if (SourceProperty* inherited = Find(table.properties, own.Name()))
            *inherited = std::move(own);
        else
            table.properties.push_back(std::move(own));

    for (SourceTable& own : std::exchange(table.children, original.children))
        if (SourceTable* inherited = Find(table.children, own.name))
        {
            Inherit(own, SourceTable(*inherited));
            *inherited = std::move(own);
        }
        else
            table.children.push_back(std::move(own));
}

void CompleteTable(SourceTable& root, SourceTable& table)
{
    if (table.state == SourceTable::Complete)
        return;
    if (table.state == SourceTable::BeingCompleted)
        FatalError("%s: '%s' would copy itself", table.place.c_str(), table.name.c_str());
    table.state = SourceTable::BeingCompleted;
    for (SourceTable& child : table.children)
        CompleteTable(root, child);
    if (!table.original.empty())
    {
        SourceTable* original = FindTable(root, table.original);
        if (!original)
            FatalError("%s: there is no table '%s' to copy", table.place.c_str(), table.original.c_str());
        CompleteTable(root, *original);
        Inherit(table, SourceTable(*original));
    }
    table.state = SourceTable::Complete;
}

PropertyTableSource Convert(SourceTable& root, const SourceTable& table)
{
    PropertyTableSource converted{table.name};
    for (const SourceProperty& property : table.properties)
    {
        for (const std::string& path : property.source.references)
            if (!FindTable(root, path))
                FatalError("%s: '%s' refers to '%s', but there is no such table", property.place.c_str(),
                           property.Name().c_str(), path.c_str());
        converted.properties.push_back(property.source);
    }
    for (const SourceTable& child : table.children)
        converted.children.push_back(Convert(root, child));
    return converted;
}
} // namespace

DatabaseSource::DatabaseSource() : root_(new SourceTable{"Root"}) {}
DatabaseSource::~DatabaseSource() = default;

void DatabaseSource::Read(const std::string& file, std::string_view text)
{
    SourceCursor in(file, text);
    ParseBody(in, *root_);
    if (!in.AtEnd())
        in.Refuse("one '}' too many");
}

PropertyTableSource DatabaseSource::Finish()
{
    CompleteTable(*root_, *root_);
    return Convert(*root_, *root_);
}
