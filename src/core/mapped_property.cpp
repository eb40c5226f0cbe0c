#include "core/mapped_property.h"

#include <utility>

MappedTable::MappedTable(std::string path, const MappedProperty* rows, void* base) : path_(std::move(path))
{
    PropertyDb::GetRoot()->AddMappedTable(path_, rows, TABLE_PERSISTENT, base);
    for (const MappedProperty* row = rows; row->name; ++row)
        variables_.push_back(row->VariableFrom(base));
}

MappedTable::~MappedTable()
{
    // The database may have been destroyed or replaced already.
    PropertyDb* root = PropertyDb::GetRoot();
    if (PropertyDb* table = root ? root->FindTable(path_) : nullptr)
        for (const void* variable : variables_)
            table->Unmap(variable);
}
