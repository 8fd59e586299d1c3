/*
 * Opens the row a record is read from and answers questions about its cells and texts. A source
 * without a row gives empty values; one made for a check also notes unsuitable columns in the
 * caller's Check.
 */
#include "client/records/RecordSource.h"

#include "client/config/RegionTextLoader.h"
#include "engine/core/Text.h"

namespace Client
{

RecordSource::RecordSource(const char* table, int id) : table(table), id(id), textId(Engine::ToText(id))
{
    if (table != nullptr)
    {
        row.emplace(table, id);
    }
}

// The numeric id stays 0 here, and the table must not be null, as the row is opened without a
// test.
RecordSource::RecordSource(const char* table, const std::string& textId) : table(table), textId(textId)
{
    row.emplace(table, textId);
}

RecordSource RecordSource::In(const char* otherTable) const
{
    // In a check both sources write to the same Check, so the errors of several tables end up in
    // one list.
    return check != nullptr ? RecordSource(otherTable, *check) : RecordSource(otherTable, id);
}

BaseType RecordSource::GetStoredType(std::string_view column) const
{
    if (check != nullptr)
    {
        CheckColumn(column, [](CellKind) { return true; });
    }
    return row ? row->GetStoredType(column) : BaseType::None;
}

std::string RecordSource::GetText(std::string_view column) const
{
    // The column serves to build the text's key, so a check reports nothing for it.
    return row ? RegionTextLoader::GetInstance().GetDescripton(row->TextKey(column)) : std::string();
}

std::string RecordSource::GetTextKey(std::string_view column) const
{
    return row ? row->TextKey(column) : std::string();
}

void RecordSource::CheckColumn(std::string_view column, bool (*canRead)(CellKind)) const
{
    // An unknown table is reported like a missing column, once for each column asked for.
    const ConfigTable* known = ConfigTable::Find(table);
    const ConfigColumn* found = known != nullptr ? known->FindColumn(column) : nullptr;
    if (found == nullptr)
    {
        check->errors.push_back(Engine::Concat(table, " has no column ", column));
    }
    else if (!canRead(found->kind))
    {
        check->errors.push_back(Engine::Concat(table, ".", column, " holds another kind of value"));
    }
}

} // namespace Client
