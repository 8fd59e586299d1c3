/*
 * Packs tables of JSON rows into one binary file. Add checks the rows, writes their cells as
 * fixed-size records and appends the table to `tables`. What has no fixed size goes into pools
 * that all tables of the file share: texts, floats, list values, lists of lists and pairs, to
 * which cells refer by place and length. GetFile puts these pools behind the tables, so it belongs
 * after the last Add; it works on a copy and leaves the packer as it was.
 */
#include "tools/tables/TablePacker.h"

#include "engine/core/Rounding.h"
#include "engine/core/Text.h"

namespace Tools
{

using Client::BaseType;
using Client::CellKind;
using Client::ConfigColumn;
using Client::ConfigTable;
using Engine::Json;

namespace
{

// Must agree with what WriteCell writes. A text is two 32-bit numbers, 8 bytes; a number is a
// 16-bit tag and 32 bits of value, 6 bytes, even for Double, which is written as a float; the rest
// are two 16-bit numbers, 4 bytes. The comparison relies on the number types standing up to Double
// in the enumeration.
int32_t CellSize(BaseType type)
{
    return type == BaseType::LMString ? 8 : type <= BaseType::Double ? 6 : 4;
}

// As it does not return, AddValue can end with a call to it and needs no value after that.
[[noreturn]] void Refuse(std::string_view wanted, const Json& value)
{
    throw std::runtime_error(Engine::Concat(wanted, " is wanted, not ", value.Write()));
}

/// The cell kind that fits a value of a column whose kind the client leaves open.
BaseType TypeOf(const Json& value)
{
    switch (value.GetKind())
    {
    case Json::Kind::Object:
        return BaseType::LMPolyObject;
    case Json::Kind::Array:
        return value.At(0).IsArray() ? BaseType::LMPolyArray2d : BaseType::LMPolyArray1d;
    case Json::Kind::Text:
        return BaseType::LMString;
    case Json::Kind::Double:
        return BaseType::Float;
    default:
        return BaseType::Int;
    }
}

// The column's known kind decides; the rows are looked at only for one that is Unread. Lists of
// whole numbers, floats and texts share one type because their items carry their own tags.
BaseType TypeOf(const ConfigColumn& column, const Json& rows)
{
    switch (column.kind)
    {
    case CellKind::Int:
        return BaseType::Int;
    case CellKind::Float:
        return BaseType::Float;
    case CellKind::Double:
        return BaseType::Double;
    case CellKind::Text:
        return BaseType::LMString;
    case CellKind::IntList:
    case CellKind::FloatList:
    case CellKind::TextList:
        return BaseType::LMPolyArray1d;
    case CellKind::IntRows:
    case CellKind::FloatRows:
    case CellKind::DoubleRows:
    case CellKind::TextRows:
        return BaseType::LMPolyArray2d;
    case CellKind::IntMap:
    case CellKind::FloatMap:
        return BaseType::LMPolyObject;
    case CellKind::Unread:
        break;
    }
    // The first row that has the column decides for the whole table, so the order of rows matters
    // here. If none has it, Int does, and its cells become 0.
    for (const Json& row : rows.Items())
    {
        if (row.Has(column.name))
        {
            return TypeOf(row[column.name]);
        }
    }
    return BaseType::Int;
}

/// Numbers in the columns of whole numbers must be whole, and texts in the columns of texts texts: a reader
/// would silently take something else.
void Check(const Json& value, CellKind kind)
{
    // Lists and objects are entered with the same kind, so [[1, 2], [3]] in a column of whole rows
    // tests 1, 2 and 3. Whether the nesting fits the column is left to WriteCell and AddList.
    const bool isWhole = kind == CellKind::Int || kind == CellKind::IntList || kind == CellKind::IntRows ||
                         kind == CellKind::IntMap;
    // Among the text kinds only a plain Text cell must be a text. Items of text lists may also be
    // numbers, which AddValue can write as well.
    const bool isText = kind == CellKind::Text || kind == CellKind::TextList || kind == CellKind::TextRows;
    if (value.IsArray() || value.IsObject())
    {
        for (size_t i = 0; i < value.Size(); ++i)
        {
            Check(value.At(i), kind);
        }
    }
    else if (kind == CellKind::Unread)
    {
        return;
    }
    else if (isText    ? !value.IsText() && kind == CellKind::Text
             : isWhole ? !value.IsInt()
                       : !value.IsNumber())
    {
        Refuse(isText ? "a text" : isWhole ? "a whole number" : "a number", value);
    }
}

/// A reference in the files counts in 16 bits.
StaticConfigStructures::LMPolyArray Refer(size_t start, size_t count)
{
    const auto head = Engine::Narrow<uint16_t>(start);
    const auto length = Engine::Narrow<uint16_t>(count);
    // Tested before the range, so an empty list needs no place and does not fail even when its
    // pool has outgrown 16 bits. For others a start of 65535 still fits, and 65536 throws.
    if (count == 0)
    {
        return {};
    }
    if (!head || !length)
    {
        throw std::runtime_error("the table holds more different lists than its file can refer to");
    }
    return {*head, *length};
}

} // namespace

TablePacker::LMString TablePacker::AddText(const std::string& value)
{
    // Equal texts are stored once. Places count UTF-16 units while `text` grows in bytes, so
    // textLength is kept apart from text.size(): after "ab" at {0, 2}, a following "é" gets {2, 1}
    // although it takes two bytes in UTF-8.
    const auto [entry, isNew] = texts.try_emplace(value);
    if (isNew)
    {
        entry->second = {textLength, static_cast<int32_t>(Engine::Utf16Length(value))};
        textLength += entry->second.length;
        text += value;
    }
    return entry->second;
}

// The first number tells what the second is: -2 a whole number itself, -1 an index into `floats`.
// Otherwise the two are start and length of a text, whose start is not negative. The first float
// of a file, 0.5, becomes {-1, 0} with 0.5 in the pool.
TablePacker::LMPolyValue TablePacker::AddValue(const Json& value)
{
    if (value.IsInt())
    {
        return {-2, value.AsInt()};
    }
    if (value.IsDouble())
    {
        floats.push_back(static_cast<float>(value.AsDouble()));
        return {-1, static_cast<int32_t>(floats.size() - 1)};
    }
    if (value.IsText())
    {
        const LMString run = AddText(value.AsText());
        return {run.index, run.length};
    }
    Refuse("a number or a text", value);
}

TablePacker::LMPolyArray TablePacker::AddList(const Json& items)
{
    if (!items.IsArray())
    {
        Refuse("a list", items);
    }
    // The list's JSON text is the key, so [1, 2] in two tables shares one place.
    const auto [known, isNew] = lists.try_emplace(items.Write());
    if (!isNew)
    {
        return known->second;
    }
    // The place is taken before the items are added. AddValue puts nothing into `values` itself
    // and refuses nested lists, so the items stay together: with 10 values there already, three
    // items get {10, 3}.
    const LMPolyArray list = known->second = Refer(values.size(), items.Size());
    for (const Json& item : items.Items())
    {
        values.push_back(AddValue(item));
    }
    return list;
}

TablePacker::LMPolyArray TablePacker::AddRows(const Json& value)
{
    const auto [known, isNew] = listsOfLists.try_emplace(value.Write());
    if (isNew)
    {
        // The rows are gathered first and appended in one piece, because a reference needs them
        // side by side in `arrays`. Two equal rows give two entries there that refer to the same
        // list.
        std::vector<LMPolyArray> rows;
        for (const Json& row : value.Items())
        {
            rows.push_back(AddList(row));
        }
        known->second = Refer(arrays.size(), rows.size());
        arrays.insert(arrays.end(), rows.begin(), rows.end());
    }
    return known->second;
}

// Writes exactly CellSize(type) bytes, or the cells behind it would be misplaced. Null, which
// stands for a value that the row lacks, becomes 0 or an empty reference. A number's tag follows
// the value and not the column: 8 in a Float column gets 1, 8.5 gets 2.
void TablePacker::WriteCell(Engine::ByteWriter& payload, BaseType type, const Json& value)
{
    switch (type)
    {
    case BaseType::LMString:
        payload.Write(value.IsNull() ? LMString() : AddText(value.AsText()));
        break;
    case BaseType::LMPolyArray1d:
        payload.Write(value.IsNull() ? LMPolyArray() : AddList(value));
        break;
    case BaseType::LMPolyArray2d:
    {
        if (!value.IsNull() && !value.IsArray())
        {
            Refuse("a list of lists", value);
        }
        payload.Write(AddRows(value));
        break;
    }
    case BaseType::LMPolyObject:
        if (!value.IsNull() && !value.IsObject())
        {
            Refuse("an object", value);
        }
        // Taken before the pairs are added, so that it holds their start. Equal objects are not
        // shared, unlike lists.
        payload.Write(Refer(pairs.size(), value.Size()));
        for (const auto& [key, item] : value.Members())
        {
            pairs.push_back({AddText(key), AddValue(item)});
        }
        break;
    default:
        // The tag tells a whole number (1) from a float (2).
        if (value.IsDouble())
        {
            payload.Write(uint16_t(2));
            payload.Write(static_cast<float>(value.AsDouble()));
        }
        else
        {
            payload.Write(uint16_t(1));
            payload.Write(value.IsNull() ? 0 : value.AsInt());
        }
    }
}

void TablePacker::Add(const std::string& name, const Json& rows, std::vector<std::string> columns)
{
    const ConfigTable& table = ConfigTable::Get(name);
    if (columns.empty())
    {
        std::ranges::transform(table.GetColumns(), std::back_inserter(columns), &ConfigColumn::name);
    }
    std::vector<Client::FieldOffRetInfo> descriptors;
    for (const std::string& column : columns)
    {
        const BaseType type = TypeOf(table.GetColumn(column), rows);
        // Cells lie without gaps: columns of a number, a text and a list start at 0, 6 and 14, and
        // a row takes 18 bytes.
        const int32_t start = descriptors.empty() ? 0 : descriptors.back().start + descriptors.back().length;
        descriptors.push_back(
            {start, CellSize(type), static_cast<int32_t>(type), table.GetColumn(column).metaId});
    }

    Engine::ByteWriter payload;
    for (const Json& row : rows.Items())
    {
        std::string at = Engine::Concat(name, " ", row["id"].ToText());
        try
        {
            // Goes through the row's own members and not `columns`, so values that the file leaves
            // out are checked too.
            for (const auto& [column, value] : row.Members())
            {
                Check(value, table.GetColumn(column).kind);
            }
            for (size_t i = 0; i < columns.size(); ++i)
            {
                // `at` follows the work, so that an error below names the column being written.
                at = Engine::Concat(name, " ", row["id"].ToText(), ", ", columns[i]);
                WriteCell(payload, static_cast<BaseType>(descriptors[i].ret_t), row[columns[i]]);
            }
        }
        catch (const std::exception& error)
        {
            throw std::runtime_error(Engine::Concat(at, ": ", error.what()));
        }
    }

    // Nothing reaches `tables` until all rows are packed, so a table that throws leaves no half
    // entry there.
    tables.WriteSized(name);
    tables.Write(static_cast<int32_t>(descriptors.size()));
    for (const auto& descriptor : descriptors)
    {
        tables.Write(descriptor);
    }
    // No row count is written. It follows from the size: 36 bytes with rows of 18 are two rows.
    tables.WriteSized(payload.GetData());
}

std::string TablePacker::GetFile() const
{
    Engine::ByteWriter file = tables;
    const auto add = [&file](std::string_view kind, const auto& records)
    {
        file.WriteSized(kind);
        // A pool is laid out as a table is: name, number of columns, data. It has no columns,
        // hence the 0.
        file.Write(int32_t(0));
        file.WriteSized(records);
    };
    add("text", text);
    add("float", floats);
    add("polyvalue", values);
    add("array1d", arrays);
    add("kvpair", pairs);
    return file.GetData();
}

} // namespace Tools
