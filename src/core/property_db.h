#pragma once

#include "core/maths.h"

#include <cstdint>
#include <string>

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
    PROP_ARRAY_PTR = 0x02, // the variable is a pointer and gets the address of the record's own value
    PROP_RUNTIME = 0x04,
};

enum TableFlags : uint32_t
{
    TABLE_NONE = 0,
    TABLE_PERSISTENT = 1,
    TABLE_RUNTIME = 2, // makes the table when it is missing
    TABLE_READONLY = 4,
};

// type | size << 8 | flags << 24: 0x406 is an int, 0x01001007 an array of four floats.
using PropertyTypeCode = uint32_t;

// One variable that a component shares with the database. Arrays of rows end
// with a row without a name. `variable` is an address, or an offset from the
// base given when the rows are bound.
struct MappedProperty
{
    const char* name;
    PropertyTypeCode type;
    void* variable;
};

// A table of the hierarchical parameter store: named, typed properties and child
// tables, found by dotted path without regard to case. A missing table or
// property ends the program with its name; Has... and FindTable ask first.
class PropertyDb
{
public:
    // The root of the loaded database; null before.
    static PropertyDb* GetRoot();
    static void LoadBinaryDatabase(const std::string& path);
    static void Shutdown();

    PropertyDb* AddMappedTable(const char* path, const MappedProperty* rows, uint32_t flags,
                               void* base = nullptr);
    PropertyDb* GetTable(const char* path);
    PropertyDb* FindTable(const char* path, bool create = false); // null when missing
    bool HasTable(const char* path);
    const char* GetName() const;
    int GetTableKind() const; // 1 loaded, 2 runtime
    int GetNumChildren();
    PropertyDb* GetParent();
    PropertyDb* GetChildByIndex(int n);
    std::string GetFullPath();
    void RemoveTableByPath(const char* path);
    void RemoveTable();
    void RemoveTreeByPath(const char* path);
    void RemoveTree();
    using Visitor = void (*)(PropertyDb* table, void* userData);
    void Visit(Visitor function, void* userData, bool postOrder, bool includeEmpty, int depth);

    int GetNumProperties() const;
    const char* GetPropertyNameByIndex(int n) const;
    bool HasProperty(const char* name) const;
    PropertyType GetPropertyType(const char* name) const;
    int GetPropertySize(const char* name) const;
    int GetPropertyFlags(const char* name) const;
    int GetPropertyArraySize(const char* name) const;

    bool GetBool(const char* name, int i = 0);
    int GetInt(const char* name, int i = 0);
    uint8_t GetByte(const char* name, int i = 0);
    float GetFloat(const char* name, int i = 0);
    uint32_t GetColor(const char* name, int i = 0);
    Vector2 GetVector2(const char* name, int i = 0);
    Vector3 GetVector3(const char* name, int i = 0);
    Vector4 GetVector4(const char* name, int i = 0);
    PropertyDb* GetTableRef(const char* name, int i = 0);
    std::string GetTableRefPath(const char* name, int i = 0); // "" when there is none
    const char* GetString(const char* name);
    std::u16string GetWString(const char* name);
    int GetBytes(const char* name, void* destination, int capacity);
    void* GetDataPointer(const char* name);

    void SetBool(const char* name, bool value, int i = 0);
    void SetInt(const char* name, int value, int i = 0);
    void SetByte(const char* name, uint8_t value, int i = 0);
    void SetFloat(const char* name, float value, int i = 0);
    void SetColor(const char* name, uint32_t value, int i = 0);
    void SetVector2(const char* name, const Vector2& value, int i = 0);
    void SetVector3(const char* name, const Vector3& value, int i = 0);
    void SetVector4(const char* name, const Vector4& value, int i = 0);
    void SetTableRef(const char* name, const char* tablePath, int i = 0);
    void SetString(const char* name, const char* text);
    void SetWString(const char* name, const std::u16string& text);
    void SetBytes(const char* name, const void* source, int size);
    bool SetBytesExact(const char* name, const void* source, int size);

protected:
    PropertyDb() = default;
};
