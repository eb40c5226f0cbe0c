// The tree of tables, and the variables mapped to them. For the values of properties see property_values.cpp.
#include "core/property_db.h"

#include "core/fatal_error.h"
#include "core/path_name.h"
#include "core/property_database.h"

#include <algorithm>
#include <charconv>

namespace
{
constexpr uint32_t kMayCreate = TABLE_RUNTIME | TABLE_READONLY | 0x400;
} // namespace

std::unique_ptr<PropertyDatabase> PropertyDatabase::active;

PropertyDb* PropertyDatabase::Referred(int16_t reference) const
{
    const int index = kRuntimeTables + reference;
    if (reference == 0 || index < 0 || index >= count || !tables[index].parent_)
        return nullptr;
    return &tables[index];
}

PropertyDb* PropertyDb::GetRoot()
{
    return PropertyDatabase::active ? PropertyDatabase::active->Root() : nullptr;
}

void PropertyDb::Shutdown()
{
    PropertyDatabase::active.reset();
}

int PropertyDb::GetTableKind() const
{
    return this < GetRoot() ? 2 : 1;
}

PropertyDb* PropertyDb::FindTable(std::string_view path, bool create)
{
    PropertyDb* table = this;
    while (table && !path.empty())
    {
        const std::string_view component = path.substr(0, path.find('.'));
        path.remove_prefix(std::min(path.size(), component.size() + 1));

        PropertyDb* next = table->FindChild(component);
        if (!next)
            next = table->FindReferredTable(component);
        if (!next && create)
            next = table->AddRuntimeTable(component);
        table = next;
    }
    return table;
}

PropertyDb* PropertyDb::FindChild(std::string_view name)
{
    PropertyDb* child = firstChild_;
    while (child && !EqualsIgnoringCase(child->name_, name))
        child = child->nextSibling_;
    return child;
}

// "Car[3]" is element 3 of the references in the property `Car`; "Car" is the first.
PropertyDb* PropertyDb::FindReferredTable(std::string_view component)
{
    int i = 0;
    const size_t bracket = component.find('[');
    if (bracket != std::string_view::npos && component.back() == ']')
    {
        std::from_chars(component.data() + bracket + 1, component.data() + component.size(), i);
        component = component.substr(0, bracket);
    }
    const Record* record = FindProperty(component);
    return record && record->Type() == PROPTYPE_TABLEREF ? GetTableRef(component, i) : nullptr;
}

PropertyDb* PropertyDb::AddRuntimeTable(std::string_view name)
{
    PropertyDb* const root = GetRoot();
    PropertyDb* const slot = std::find_if(PropertyDatabase::active->tables.get(), root,
                                          [](const PropertyDb& table) { return !table.parent_; });
    if (slot == root)
        FatalError("PropertyDb: max # of runtime tables exceeded.");
    slot->name_ = name;
    slot->parent_ = this;
    slot->nextSibling_ = firstChild_;
    firstChild_ = slot;
    return slot;
}

bool PropertyDb::HasTable(std::string_view path)
{
    return FindTable(path) != nullptr;
}

PropertyDb* PropertyDb::GetTable(std::string_view path)
{
    PropertyDb* table = FindTable(path);
    if (!table)
        FatalError("PropertyDb: Table '%s' not found!", std::string(path).c_str());
    return table;
}

int PropertyDb::GetNumChildren() const
{
    int count = 0;
    for (const PropertyDb* child = firstChild_; child; child = child->nextSibling_)
        ++count;
    return count;
}

PropertyDb* PropertyDb::GetChildByIndex(int n)
{
    PropertyDb* child = n < 0 ? nullptr : firstChild_;
    for (int i = 0; child && i < n; ++i)
        child = child->nextSibling_;
    if (!child)
        FatalError("PropertyDb: Out-of-bounds child access (%s, %d)", GetName(), n);
    return child;
}

std::string PropertyDb::GetFullPath() const
{
    if (!parent_)
        return "";
    const std::string parentPath = parent_->GetFullPath();
    return parentPath.empty() ? name_ : parentPath + "." + name_;
}

void PropertyDb::RemoveTable()
{
    for (Record& record : records_)
    {
        record.variable = nullptr;
        record.code &= ~((PROP_ARRAY_PTR | PROP_RUNTIME) << 24);
    }
    if (GetTableKind() != 2)
        return;

    records_.clear();
    values_.clear();
    if (firstChild_)
        return;
    PropertyDb** link = &parent_->firstChild_;
    while (*link != this)
        link = &(*link)->nextSibling_;
    *link = nextSibling_;
    nextSibling_ = parent_ = nullptr;
    name_.clear();
}

void PropertyDb::RemoveTableByPath(std::string_view path)
{
    GetTable(path)->RemoveTable();
}

void PropertyDb::RemoveTree()
{
    Visit([](PropertyDb* table) { table->RemoveTable(); }, true, true, -1);
    RemoveTable();
}

void PropertyDb::RemoveTreeByPath(std::string_view path)
{
    GetTable(path)->RemoveTree();
}

void PropertyDb::Visit(const Visitor& visitor, bool postOrder, bool includeEmpty, int depth)
{
    if (depth == 0)
        return;
    PropertyDb* next = nullptr;
    for (PropertyDb* child = firstChild_; child; child = next)
    {
        next = child->nextSibling_; // the visitor may remove the child
        const bool isWanted = includeEmpty || !child->records_.empty();
        if (isWanted && !postOrder)
            visitor(child);
        child->Visit(visitor, postOrder, includeEmpty, depth - 1);
        if (isWanted && postOrder)
            visitor(child);
    }
}

PropertyDb* PropertyDb::AddMappedTable(std::string_view path, const MappedProperty* rows, uint32_t flags,
                                       void* base)
{
    PropertyDb* table = FindTable(path);
    if ((!table || table->records_.empty()) && (flags & kMayCreate))
    {
        table = FindTable(path, true);
        table->AddRuntimeProperties(path, rows, base);
    }
    if (!table)
        FatalError("PropertyDb/AddMappedTable: Table '%s' not found!", std::string(path).c_str());

    for (const MappedProperty* row = rows; row->name; ++row)
        if (const Record* record = table->FindProperty(row->name))
            table->MapProperty(const_cast<Record&>(*record), *row, row->VariableFrom(base));
    return table;
}

void PropertyDb::AddRuntimeProperties(std::string_view path, const MappedProperty* rows, void* base)
{
    for (const MappedProperty* row = rows; row->name; ++row)
    {
        if (row->type >> 24 & PROP_ARRAY_PTR)
            FatalError("Table %s - ARRAY_PTRs not supported on runtime tables.", std::string(path).c_str());
        AddProperty(row->name, row->type | PROP_RUNTIME << 24, row->VariableFrom(base));
    }
}

void PropertyDb::Unmap(const void* variable)
{
    for (Record& record : records_)
        if (record.variable == variable)
            record.variable = nullptr;
}

void PropertyDb::MapProperty(Record& record, const MappedProperty& row, void* variable)
{
    const Record wanted{"", row.type};
    if (record.Type() != wanted.Type())
        FatalError("PropertyDb: Incompatible property mapping - (%d,%zu) <> (%d,%zu)", wanted.Type(),
                   wanted.Size(), record.Type(), record.Size());

    std::byte* const own = values_.data() + record.offset;
    record.variable = nullptr;
    record.code &= ~(PROP_ARRAY_PTR << 24);
    if (wanted.Flags() & PROP_ARRAY_PTR)
    {
        record.code |= PROP_ARRAY_PTR << 24;
        std::memcpy(variable, &own, sizeof own);
        return;
    }
    if (wanted.Size() < record.Size())
        FatalError("PropertyDb: mapped buffer too small (%zu < %zu) for property '%s'!", wanted.Size(),
                   record.Size(), record.name.c_str());
    std::memcpy(variable, own, record.Size());
    record.variable = variable;
}
