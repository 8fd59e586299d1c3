#pragma once

#include "client/config/Row.h"
#include "client/records/OrNone.h"
#include "engine/core/Class.h"

namespace Client
{

/// Where a record under construction gets its values: the row of its id. Or no row, for a check: then it
/// lists the record's fields and the columns that the table has not, or not of that kind, and reads empty
/// values.
class RecordSource
{
public:
    struct Check
    {
        std::vector<Engine::Class::Member> fields;
        std::vector<std::string> errors;
    };

    /// Without a table every read gives an empty value.
    RecordSource(const char* table, int id);
    RecordSource(const char* table, const std::string& textId);
    RecordSource(const char* table, Check& check) : table(table), check(&check) {}

    /// The same id in another table.
    RecordSource In(const char* otherTable) const;

    int GetId() const { return id; }
    const std::string& GetTextId() const { return textId; }

    template <class T> T Read(std::string_view column) const
    {
        if constexpr (requires { typename T::Plain; })
        {
            return Read<typename T::Plain>(column);
        }
        else
        {
            if (check != nullptr)
            {
                CheckColumn(column, &Row::CanRead<T>);
            }
            return row ? row->Get<T>(column) : T{};
        }
    }
    template <class T> void Read(std::string_view column, T& into) const { into = Read<T>(column); }
    /// What the loaded file holds in that column.
    BaseType GetStoredType(std::string_view column) const;
    /// The localized text of one of the row's columns, and its key.
    std::string GetText(std::string_view column) const;
    std::string GetTextKey(std::string_view column) const;

    bool IsCheck() const { return check != nullptr; }
    void List(Engine::Class::Member field) { check->fields.push_back(std::move(field)); }

private:
    void CheckColumn(std::string_view column, bool (*canRead)(CellKind)) const;

    const char* table;
    int id = 0;
    std::string textId;
    std::optional<Row> row;
    Check* check = nullptr;
};

} // namespace Client
