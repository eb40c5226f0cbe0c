#include "writers/property_source_parser.h"

#include "core/wide_text.h"
#include "writers/byte_writer.h"

#include <limits>
#include <optional>

namespace
{
const struct
{
    const char* name;
    PropertyType type;
} kTypes[] = {
    {"byte", PROPTYPE_BYTE},       {"string", PROPTYPE_STRING},   {"wstring", PROPTYPE_WSTRING},
    {"bool", PROPTYPE_BOOL},       {"int", PROPTYPE_INT},         {"float", PROPTYPE_FLOAT},
    {"color", PROPTYPE_COLOR},     {"vector2", PROPTYPE_VECTOR2}, {"vector3", PROPTYPE_VECTOR3},
    {"vector4", PROPTYPE_VECTOR4}, {"ref", PROPTYPE_TABLEREF},
};

PropertyType TypeNamed(const SourceCursor& in, const std::string& name)
{
    std::string all;
    for (const auto& row : kTypes)
    {
        if (name == row.name)
            return row.type;
        all += all.empty() ? row.name : std::string(", ") + row.name;
    }
    in.Refuse("'%s' is neither a type (%s) nor a table that opens with '{'", name.c_str(), all.c_str());
}

// Values are separated by blanks or commas. After a comma they may continue on the next line.
bool HasMoreValues(SourceCursor& in)
{
    in.SkipSpaces();
    if (in.Accept(','))
        in.SkipLines();
    return !in.AtEnd() && std::string_view("\n};").find(in.Next()) == std::string_view::npos;
}

bool Truth(SourceCursor& in)
{
    const std::string got = in.Got();
    const std::string word = in.Word("true or false");
    if (word != "true" && word != "false")
        in.Refuse("expected true or false, got %s", got.c_str());
    return word == "true";
}

void ParseNumbers(SourceCursor& in, int count, ByteWriter& out)
{
    for (int i = 0; i < count; ++i)
    {
        if (i != 0)
            HasMoreValues(in);
        out.Write(in.Number());
    }
}

void ParseText(SourceCursor& in, PropertyType type, ByteWriter& out)
{
    const std::u16string text = Utf8ToWide(in.QuotedText()) + u'\0';
    if (type == PROPTYPE_WSTRING)
        out.WriteArray<char16_t>(text);
    else
        out.WriteText(NarrowText(text));
}

void ParseElement(SourceCursor& in, PropertyType type, ByteWriter& out, std::vector<std::string>& references)
{
    using Int = std::numeric_limits<int32_t>;
    std::string path;
    switch (type)
    {
    case PROPTYPE_BYTE:
        return out.Write(static_cast<uint8_t>(in.Integer(0, 255)));
    case PROPTYPE_BOOL:
        return out.Write(static_cast<int32_t>(Truth(in)));
    case PROPTYPE_INT:
        return out.Write(static_cast<int32_t>(in.Integer(Int::min(), Int::max())));
    case PROPTYPE_FLOAT:
        return out.Write(in.Number());
    case PROPTYPE_COLOR:
        return out.Write<uint32_t>(in.Color());
    case PROPTYPE_VECTOR2:
        return ParseNumbers(in, 2, out);
    case PROPTYPE_VECTOR3:
        return ParseNumbers(in, 3, out);
    case PROPTYPE_VECTOR4:
        return ParseNumbers(in, 4, out);
    case PROPTYPE_TABLEREF:
        path = in.Word("a table's path or 'none'");
        references.push_back(path == "none" ? "" : path);
        return;
    default:
        return ParseText(in, type, out);
    }
}

// "[32]" reserves 32 elements, "[]" as many as are given.
struct Array
{
    std::optional<size_t> room;
};

std::optional<Array> TakeArray(SourceCursor& in, std::string& typeWord)
{
    const size_t bracket = typeWord.find('[');
    if (bracket == std::string::npos)
        return std::nullopt;
    const std::string inside = typeWord.substr(bracket + 1, typeWord.size() - bracket - 2);
    if (typeWord.back() != ']' || inside.find_first_not_of("0123456789") != std::string::npos ||
        inside.size() > 5)
        in.Refuse("expected a type like float[8] or float[], got '%s'", typeWord.c_str());
    typeWord.erase(bracket);
    return Array{inside.empty() ? std::nullopt : std::optional<size_t>(std::stoul(inside))};
}
} // namespace

PropertySource ParseProperty(SourceCursor& in, const std::string& typeWord)
{
    std::string typeName = typeWord;
    const std::optional<Array> array = TakeArray(in, typeName);
    PropertySource property;
    property.type = TypeNamed(in, typeName);
    const bool isText = property.type == PROPTYPE_STRING || property.type == PROPTYPE_WSTRING;
    property.isArray = isText || array;

    in.SkipSpaces();
    property.name = in.Next() == '"' ? in.QuotedText() : in.Word("the property's name");
    in.SkipSpaces();
    in.Expect('=');

    ByteWriter value;
    if (array && !isText)
        while (HasMoreValues(in))
            ParseElement(in, property.type, value, property.references);
    else
    {
        in.SkipSpaces();
        ParseElement(in, property.type, value, property.references);
    }
    if (HasMoreValues(in))
        in.Refuse("expected the end of the line after '%s', got %s", property.name.c_str(), in.Got().c_str());

    property.value = value.Take();
    if (array && array->room)
    {
        const size_t elementSize = PropertyElementSize(property.type);
        const size_t count = property.value.size() / elementSize + property.references.size();
        if (count > *array->room)
            in.Refuse("'%s' has room for %zu, got %zu", property.name.c_str(), *array->room, count);
        if (property.type == PROPTYPE_TABLEREF)
            property.references.resize(*array->room);
        else
            property.value.resize(*array->room * elementSize);
    }
    return property;
}
