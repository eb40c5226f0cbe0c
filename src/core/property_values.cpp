#include "core/fatal_error.h"
#include "core/path_name.h"
#include "core/property_database.h"

#include <algorithm>
#include <utility>

namespace
{
constexpr size_t kElementSizes[] = {0, 1, 1, 2, 0, 4, 4, 4, 4, 8, 12, 16, 2, 0};

[[noreturn]] void RefuseElement(const std::string& name)
{
    FatalError("PropertyDb: out-of-bounds access of property '%s'", name.c_str());
}
} // namespace

size_t PropertyElementSize(PropertyType type)
{
    return type < std::size(kElementSizes) ? kElementSizes[type] : 0;
}

const PropertyDb::Record* PropertyDb::FindProperty(std::string_view name) const
{
    const auto found =
        std::find_if(records_.begin(), records_.end(),
                     [name](const Record& record) { return EqualsIgnoringCase(record.name, name); });
    return found == records_.end() ? nullptr : &*found;
}

const PropertyDb::Record& PropertyDb::Property(std::string_view name) const
{
    const Record* record = FindProperty(name);
    if (!record)
        FatalError("PropertyDb: could not found property '%s' in table '%s'", std::string(name).c_str(),
                   GetName());
    return *record;
}

const PropertyDb::Record& PropertyDb::Property(std::string_view name, PropertyType type) const
{
    const Record& record = Property(name);
    if (record.Type() != type)
        FatalError("PropertyDb: property '%s' in table '%s' is of wrong type (code: %d, database: %d)",
                   record.name.c_str(), GetName(), type, record.Type());
    return record;
}

const std::byte* PropertyDb::Value(const Record& record) const
{
    return record.variable ? static_cast<const std::byte*>(record.variable) : values_.data() + record.offset;
}

std::byte* PropertyDb::Value(const Record& record)
{
    return const_cast<std::byte*>(std::as_const(*this).Value(record));
}

// Each value is followed by at least two zeros, so every text is terminated.
void PropertyDb::AddProperty(std::string_view name, PropertyTypeCode code, const void* value)
{
    Record& record = records_.emplace_back(Record{std::string(name), code, values_.size()});
    values_.resize(values_.size() + (record.Size() / 4 + 1) * 4);
    std::copy_n(static_cast<const std::byte*>(value), record.Size(), Value(record));
    EndText(record);
}

// Bytes from outside may lack a terminator, and readers of a text do not know its size.
void PropertyDb::EndText(const Record& record)
{
    const bool isText = record.Type() == PROPTYPE_STRING || record.Type() == PROPTYPE_WSTRING;
    const size_t unit = PropertyElementSize(record.Type());
    if (isText && record.Size() >= unit)
        std::fill_n(Value(record) + record.Size() / unit * unit - unit, unit, std::byte{});
}

int PropertyDb::GetNumProperties() const
{
    return static_cast<int>(records_.size());
}

const char* PropertyDb::GetPropertyNameByIndex(int n) const
{
    return n >= 0 && n < GetNumProperties() ? records_[n].name.c_str() : nullptr;
}

bool PropertyDb::HasProperty(std::string_view name) const
{
    return FindProperty(name) != nullptr;
}

PropertyType PropertyDb::GetPropertyType(std::string_view name) const
{
    return Property(name).Type();
}

int PropertyDb::GetPropertySize(std::string_view name) const
{
    return static_cast<int>(Property(name).Size());
}

int PropertyDb::GetPropertyFlags(std::string_view name) const
{
    return static_cast<int>(Property(name).Flags());
}

int PropertyDb::GetPropertyArraySize(std::string_view name) const
{
    const Record& record = Property(name);
    const size_t elementSize = PropertyElementSize(record.Type());
    return elementSize == 0 ? 0 : static_cast<int>(record.Size() / elementSize);
}

template <typename T> T PropertyDb::Get(std::string_view name, int i, PropertyType type) const
{
    const Record& record = Property(name, type);
    if (i < 0 || i >= static_cast<int>(record.Size() / sizeof(T)))
        RefuseElement(record.name);
    T value;
    std::memcpy(&value, Value(record) + i * sizeof(T), sizeof(T));
    return value;
}

template <typename T> void PropertyDb::Set(std::string_view name, int i, const T& value)
{
    const Record& record = Property(name);
    if (i < 0 || i >= static_cast<int>(record.Size() / sizeof(T)))
        RefuseElement(record.name);
    std::memcpy(Value(record) + i * sizeof(T), &value, sizeof(T));
}

bool PropertyDb::GetBool(std::string_view name, int i) const
{
    return Get<int32_t>(name, i, PROPTYPE_BOOL) != 0;
}

int PropertyDb::GetInt(std::string_view name, int i) const
{
    return Get<int32_t>(name, i, PROPTYPE_INT);
}

uint8_t PropertyDb::GetByte(std::string_view name, int i) const
{
    return Get<uint8_t>(name, i, PROPTYPE_BYTE);
}

float PropertyDb::GetFloat(std::string_view name, int i) const
{
    return Get<float>(name, i, PROPTYPE_FLOAT);
}

uint32_t PropertyDb::GetColor(std::string_view name, int i) const
{
    return Get<uint32_t>(name, i, PROPTYPE_COLOR);
}

Vector2 PropertyDb::GetVector2(std::string_view name, int i) const
{
    return Get<Vector2>(name, i, PROPTYPE_VECTOR2);
}

Vector3 PropertyDb::GetVector3(std::string_view name, int i) const
{
    return Get<Vector3>(name, i, PROPTYPE_VECTOR3);
}

Vector4 PropertyDb::GetVector4(std::string_view name, int i) const
{
    return Get<Vector4>(name, i, PROPTYPE_VECTOR4);
}

PropertyDb* PropertyDb::GetTableRef(std::string_view name, int i) const
{
    return PropertyDatabase::active->Referred(Get<int16_t>(name, i, PROPTYPE_TABLEREF));
}

std::string PropertyDb::GetTableRefPath(std::string_view name, int i) const
{
    const PropertyDb* table = GetTableRef(name, i);
    return table ? table->GetFullPath() : "";
}

const char* PropertyDb::GetString(std::string_view name) const
{
    return reinterpret_cast<const char*>(Value(Property(name, PROPTYPE_STRING)));
}

std::u16string PropertyDb::GetWString(std::string_view name) const
{
    const Record& record = Property(name, PROPTYPE_WSTRING);
    std::u16string text(record.Size() / sizeof(char16_t), u'\0');
    std::memcpy(text.data(), Value(record), text.size() * sizeof(char16_t));
    return text.substr(0, text.find(u'\0'));
}

int PropertyDb::GetBytes(std::string_view name, void* destination, int capacity) const
{
    const Record& record = Property(name);
    const int size = static_cast<int>(record.Size());
    if (capacity < size)
        return 0;
    std::copy_n(Value(record), size, static_cast<std::byte*>(destination));
    return size;
}

void* PropertyDb::GetDataPointer(std::string_view name)
{
    return Value(Property(name));
}

void PropertyDb::SetBool(std::string_view name, bool value, int i)
{
    Set<int32_t>(name, i, value);
}

void PropertyDb::SetInt(std::string_view name, int value, int i)
{
    Set<int32_t>(name, i, value);
}

void PropertyDb::SetByte(std::string_view name, uint8_t value, int i)
{
    Set(name, i, value);
}

void PropertyDb::SetFloat(std::string_view name, float value, int i)
{
    Set(name, i, value);
}

void PropertyDb::SetColor(std::string_view name, uint32_t value, int i)
{
    Set(name, i, value);
}

void PropertyDb::SetVector2(std::string_view name, const Vector2& value, int i)
{
    Set(name, i, value);
}

void PropertyDb::SetVector3(std::string_view name, const Vector3& value, int i)
{
    Set(name, i, value);
}

void PropertyDb::SetVector4(std::string_view name, const Vector4& value, int i)
{
    Set(name, i, value);
}

void PropertyDb::SetTableRef(std::string_view name, const char* tablePath, int i)
{
    const PropertyDb* table = tablePath ? GetRoot()->FindTable(tablePath) : nullptr;
    Set(name, i, table ? PropertyDatabase::active->ReferenceTo(table) : int16_t{0});
}

void PropertyDb::SetString(std::string_view name, std::string_view text)
{
    const Record& record = Property(name);
    const size_t length = std::min(text.size(), record.Size());
    std::fill_n(std::copy_n(std::as_bytes(std::span(text)).begin(), length, Value(record)),
                length < record.Size(), std::byte{});
    EndText(record);
}

void PropertyDb::SetWString(std::string_view name, std::u16string_view text)
{
    const Record& record = Property(name);
    if ((text.size() + 1) * sizeof(char16_t) > record.Size())
        FatalError("PropertyDb/SetWString - trying to set too long wstring to '%s'.", record.name.c_str());
    std::byte* const value = Value(record);
    std::copy_n(std::as_bytes(std::span(text)).begin(), text.size() * sizeof(char16_t), value);
    std::fill_n(value + text.size() * sizeof(char16_t), sizeof(char16_t), std::byte{});
}

void PropertyDb::SetBytes(std::string_view name, const void* source, int size)
{
    const Record& record = Property(name);
    if (size < 0 || size > static_cast<int>(record.Size()))
        RefuseElement(record.name);
    std::copy_n(static_cast<const std::byte*>(source), size, Value(record));
    EndText(record);
}

bool PropertyDb::SetBytesExact(std::string_view name, const void* source, int size)
{
    if (size != GetPropertySize(name))
        return false;
    SetBytes(name, source, size);
    return true;
}
