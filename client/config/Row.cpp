/*
 * Reads the cells of one table row out of the shared BinLoader and turns them into C++ values. A
 * Row finds its position once, when it is made; Read then checks row and column, and the type
 * asked for picks the Decode overload that fetches the cell. Lists take a second step through
 * DecodeList, which picks by the type of the items. Failures come out as TableError with table, id
 * and column in the message.
 */
#include "client/config/Row.h"

#include "client/config/BinLoader.h"
#include "client/config/CellLimit.h"
#include "engine/core/Text.h"

namespace Client
{

namespace
{

const BinLoader& Store()
{
    return BinLoader::GetInstance();
}

// The position of one cell in the store, in the order that its getters take: table, row, column.
struct Cell
{
    int32_t table;
    int32_t row;
    int32_t column;
};

void Decode(const Cell& cell, int32_t& value)
{
    value = Store().GetIntField(cell.table, cell.row, cell.column);
}
void Decode(const Cell& cell, float& value)
{
    value = Store().GetFloatField(cell.table, cell.row, cell.column);
}
void Decode(const Cell& cell, double& value)
{
    value = Store().GetDoubleField(cell.table, cell.row, cell.column);
}
void Decode(const Cell& cell, std::string& value)
{
    // The cell holds only a reference to the string, which is resolved within the same table; a
    // reference used with another table's index would name other data.
    value = Store().GetString(Store().GetLMStringField(cell.table, cell.row, cell.column), cell.table);
}

void DecodeList(BinLoader::LMPolyArray list, int32_t table, std::vector<int32_t>& value)
{
    value = Store().GetIntArray1D(list, table);
}
void DecodeList(BinLoader::LMPolyArray list, int32_t table, std::vector<float>& value)
{
    value = Store().GetFloatArray1D(list, table);
}
void DecodeList(BinLoader::LMPolyArray list, int32_t table, std::vector<double>& value)
{
    value = Store().GetDoubleArray1D(list, table);
}
void DecodeList(BinLoader::LMPolyArray list, int32_t table, std::vector<std::string>& value)
{
    value = Store().GetStringArray1D(list, table);
}

template <class T> void Decode(const Cell& cell, std::vector<T>& value)
{
    DecodeList(Store().GetLMPolyArrayField(cell.table, cell.row, cell.column), cell.table, value);
}
template <class T> void Decode(const Cell& cell, std::vector<std::vector<T>>& value)
{
    const auto rows = Store().GetLMPolyArray2DField(cell.table, cell.row, cell.column);
    value.resize(rows.length);
    // One limit runs over the items of all rows, so it measures the cell as a whole: two rows of 3
    // and 4 items count as 7.
    CellLimit limit;
    for (int32_t i = 0; i < rows.length; ++i)
    {
        auto& row = value[static_cast<size_t>(i)];
        DecodeList(Store().GetPolyArray1D(rows, i, cell.table), cell.table, row);
        for (const T& item : row)
        {
            limit.Add(item);
        }
    }
}
void Decode(const Cell& cell, CellMap<int32_t>& value)
{
    value = Store().GetIntObject(Store().GetLMPolyObjectField(cell.table, cell.row, cell.column), cell.table);
}
void Decode(const Cell& cell, CellMap<float>& value)
{
    value =
        Store().GetFloatObject(Store().GetLMPolyObjectField(cell.table, cell.row, cell.column), cell.table);
}

} // namespace

// Making a Row doesn't throw for a table that isn't loaded or an id that is absent; both leave
// index at -1, which operator bool shows and Read turns into an error. The id is kept as text for
// messages and for TextKey.
Row::Row(const ConfigTable& table, int32_t id)
    : table(&table), id(Engine::ToText(id)), index(table.index < 0 ? -1 : Store().GetIdIndex(table.index, id))
{
}

Row::Row(const ConfigTable& table, std::string_view id)
    : table(&table), id(id), index(table.index < 0 ? -1 : Store().FindTextId(table.index, id))
{
}

std::string Row::TextKey(std::string_view column) const
{
    return Engine::Concat(table->GetName(), "_", column, "_", id);
}

BaseType Row::GetStoredType(std::string_view column) const
{
    // GetFieldORInfo is indexed by the column's position, so the table and the column are both
    // checked before it is asked.
    const ConfigColumn& found = table->GetColumn(column);
    return table->index >= 0 && found.IsLoaded()
               ? static_cast<BaseType>(
                     Store().GetFieldORInfo(table->index)[static_cast<size_t>(found.position)].ret_t)
               : BaseType::None;
}

// Float and double may stand in for each other, since either can be decoded from such a column:
// Double becomes Float, and DoubleRows becomes FloatRows, before the two are compared. Int against
// Float stays a mismatch.
bool Row::CanRead(CellKind wanted, CellKind kind)
{
    const auto plain = [](CellKind number)
    {
        return number == CellKind::Double       ? CellKind::Float
               : number == CellKind::DoubleRows ? CellKind::FloatRows
                                                : number;
    };
    return plain(wanted) == plain(kind);
}

// The row is checked before the column, so an absent id is reported first. An error from decoding
// is caught and thrown again with the cell's place in front, because the store knows only numbers
// and not names.
template <class T> T Row::Read(const ConfigColumn& column) const
{
    if (index < 0)
    {
        throw TableError(Engine::Concat("the table ", table->GetName(), " has no id ", id));
    }
    if (!column.IsLoaded())
    {
        throw TableError(
            Engine::Concat("the loaded table ", table->GetName(), " has no column ", column.name));
    }
    try
    {
        T value{};
        Decode(Cell{table->index, index, column.position}, value);
        return value;
    }
    catch (const TableError& error)
    {
        throw TableError(Engine::Concat(table->GetName(), " ", id, ", ", column.name, ": ", error.what()));
    }
}

// The body of Read is visible only in this source file, while Row::Get in the header calls it from
// elsewhere. Each type that Get passes on therefore needs a line here, or the program doesn't
// link. Bool, enumerations and other whole numbers need none, since Get reads them as int32_t and
// converts.
template int32_t Row::Read(const ConfigColumn&) const;
template float Row::Read(const ConfigColumn&) const;
template double Row::Read(const ConfigColumn&) const;
template std::string Row::Read(const ConfigColumn&) const;
template std::vector<int32_t> Row::Read(const ConfigColumn&) const;
template std::vector<float> Row::Read(const ConfigColumn&) const;
template std::vector<double> Row::Read(const ConfigColumn&) const;
template std::vector<std::string> Row::Read(const ConfigColumn&) const;
template std::vector<std::vector<int32_t>> Row::Read(const ConfigColumn&) const;
template std::vector<std::vector<float>> Row::Read(const ConfigColumn&) const;
template std::vector<std::vector<double>> Row::Read(const ConfigColumn&) const;
template std::vector<std::vector<std::string>> Row::Read(const ConfigColumn&) const;
template CellMap<int32_t> Row::Read(const ConfigColumn&) const;
template CellMap<float> Row::Read(const ConfigColumn&) const;

} // namespace Client
