#pragma once

#include "core/byte_reader.h"
#include "core/maths.h"

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

enum PropertyType : uint8_t
{
    PROPTYPE_NONE,
    PROPTYPE_BYTE,
    PROPTYPE_STRING,
    PROPTYPE_WSTRING,
    PROPTYPE_POOLSTRING,
    PROPTYPE_BOOL,
    PROPTYPE_INT,
    PROPTYPE_FLOAT,
    PROPTYPE_COLOR,
    PROPTYPE_VECTOR2,
    PROPTYPE_VECTOR3,
    PROPTYPE_VECTOR4,
    PROPTYPE_TABLEREF,
    PROPTYPE_COMMAND,
};

enum PropertyFlags : uint8_t
{
    PROP_ARRAY = 0x01,
    PROP_ARRAY_PTR = 0x02, // the variable is a pointer, and is set to the address of the record's own value
    PROP_RUNTIME = 0x04,
};

enum TableFlags : uint32_t
{
    TABLE_NONE = 0,
    TABLE_PERSISTENT = 1,
    TABLE_RUNTIME = 2, // creates the table if it is missing
    TABLE_READONLY = 4,
};

size_t PropertyElementSize(PropertyType type); // 0 for types without elements

// type | size << 8 | flags << 24: 0x406 is an int, 0x01001007 an array of four floats.
using PropertyTypeCode = uint32_t;

// A variable that a component shares with the database. A row without a name ends an array. `variable` is an
// address, or an offset from the base that is given when the rows are bound.
struct MappedProperty
{
    const char* name;
    PropertyTypeCode type;
    void* variable;

    void* VariableFrom(void* base) const
    {
        return reinterpret_cast<void*>(reinterpret_cast<uintptr_t>(base) +
                                       reinterpret_cast<uintptr_t>(variable));
    }
};

// A table of the hierarchical parameter store: named, typed properties and child tables, found by dotted
// path, ignoring case. A missing table or property ends the program with its name; Has... and FindTable check
// first.
//
// A component of a path is a child's name, or a property that refers to tables: "Rallion2.Cars.Car[3].Wheels"
// follows element 3 of the references in `Car`.
class PropertyDb
{
public:
    // The root of the loaded database; null until one is loaded.
    static PropertyDb* GetRoot();
    // Replaces any database that was loaded before.
    static void LoadBinaryDatabase(const std::string& path);
    static void LoadBinaryDatabase(ByteView bytes, const std::string& path);
    static void Shutdown();

    // Copies the table's values into the variables, and shares them from then on, until the table is removed.
    // Variables without a property keep their value. A missing table is only created with TABLE_RUNTIME or
    // TABLE_READONLY, and then gets the variables' values.
    PropertyDb* AddMappedTable(std::string_view path, const MappedProperty* rows, uint32_t flags,
                               void* base = nullptr);
    // Ends the sharing. The property gets back the database's own value.
    void Unmap(const void* variable);
    PropertyDb* GetTable(std::string_view path);
    PropertyDb* FindTable(std::string_view path, bool create = false); // null if it is missing
    bool HasTable(std::string_view path);
    const char* GetName() const { return name_.c_str(); }
    int GetTableKind() const; // 1 for loaded, 2 for runtime
    int GetNumChildren() const;
    PropertyDb* GetParent() const { return parent_; }
    PropertyDb* GetChildByIndex(int n);
    std::string GetFullPath() const; // without the root

    // Frees a runtime table without children. Any other table only loses its shared variables, which keep
    // their values.
    void RemoveTable();
    void RemoveTree();
    void RemoveTreeByPath(std::string_view path);

    // Visits the tables below this one, `depth` levels down (-1 for all).
    using Visitor = std::function<void(PropertyDb* table)>;
    void Visit(const Visitor& visitor, bool postOrder, bool includeEmpty, int depth);

    int GetNumProperties() const;
    const char* GetPropertyNameByIndex(int n) const; // null if there is none
    bool HasProperty(std::string_view name) const;
    PropertyType GetPropertyType(std::string_view name) const;
    int GetPropertySize(std::string_view name) const;
    int GetPropertyArraySize(std::string_view name) const;

    // The property must have the getter's type; i is an array index.
    bool GetBool(std::string_view name, int i = 0) const;
    int GetInt(std::string_view name, int i = 0) const;
    uint8_t GetByte(std::string_view name, int i = 0) const;
    float GetFloat(std::string_view name, int i = 0) const;
    uint32_t GetColor(std::string_view name, int i = 0) const;
    Vector2 GetVector2(std::string_view name, int i = 0) const;
    Vector3 GetVector3(std::string_view name, int i = 0) const;
    Vector4 GetVector4(std::string_view name, int i = 0) const;
    PropertyDb* GetTableRef(std::string_view name, int i = 0) const; // null if there is none
    const char* GetString(std::string_view name) const;
    std::u16string GetWString(std::string_view name) const;
    // Copies the whole value, or nothing if there is not enough room. Returns the number of bytes copied.
    int GetBytes(std::string_view name, void* destination, int capacity) const;
    void* GetDataPointer(std::string_view name);

    // These do not check the type, only that the element is within the property.
    void SetBool(std::string_view name, bool value, int i = 0);
    void SetInt(std::string_view name, int value, int i = 0);
    void SetByte(std::string_view name, uint8_t value, int i = 0);
    void SetFloat(std::string_view name, float value, int i = 0);
    void SetColor(std::string_view name, uint32_t value, int i = 0);
    void SetVector2(std::string_view name, const Vector2& value, int i = 0);
    void SetVector3(std::string_view name, const Vector3& value, int i = 0);
    void SetVector4(std::string_view name, const Vector4& value, int i = 0);
    void SetString(std::string_view name, std::string_view text); // truncated to the property's size
    void SetWString(std::string_view name, std::u16string_view text);
    void SetBytes(std::string_view name, const void* source, int size);

    // No caller in the game.
    void RemoveTableByPath(std::string_view path);
    int GetPropertyFlags(std::string_view name) const;
    std::string GetTableRefPath(std::string_view name, int i = 0) const;       // "" if there is none
    void SetTableRef(std::string_view name, const char* tablePath, int i = 0); // null for no table
    bool SetBytesExact(std::string_view name, const void* source, int size);   // false if the size differs

    ~PropertyDb() = default;
    PropertyDb(const PropertyDb&) = delete;
    PropertyDb& operator=(const PropertyDb&) = delete;

private:
    struct Record
    {
        std::string name;
        PropertyTypeCode code = 0;
        size_t offset = 0;        // of the value, within the table's values
        void* variable = nullptr; // holds the value instead, if set

        PropertyType Type() const { return static_cast<PropertyType>(code & 0xFF); }
        size_t Size() const { return code >> 8 & 0xFFFF; }
        unsigned Flags() const { return code >> 24; }
    };
    friend struct PropertyDatabase;
    friend class PropertyImage;
    PropertyDb() = default;

    PropertyDb* FindChild(std::string_view name);
    PropertyDb* FindReferredTable(std::string_view component);
    PropertyDb* AddRuntimeTable(std::string_view name);
    void AddRuntimeProperties(std::string_view path, const MappedProperty* rows, void* base);
    void AddProperty(std::string_view name, PropertyTypeCode code, const void* value);
    void MapProperty(Record& record, const MappedProperty& row, void* variable);

    const Record* FindProperty(std::string_view name) const;
    const Record& Property(std::string_view name) const; // fatal if missing
    const Record& Property(std::string_view name, PropertyType type) const;
    const std::byte* Value(const Record& record) const;
    std::byte* Value(const Record& record);
    void EndText(const Record& record);
    template <typename T> T Get(std::string_view name, int i, PropertyType type) const;
    template <typename T> void Set(std::string_view name, int i, const T& value);

    PropertyDb* parent_ = nullptr;
    PropertyDb* firstChild_ = nullptr;
    PropertyDb* nextSibling_ = nullptr;
    std::string name_;
    std::vector<Record> records_;
    Bytes values_;
};
