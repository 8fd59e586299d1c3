#pragma once

#include "client/config/ConfigTable.h"

namespace Client
{

/// An object cell: its pairs in the file's order.
template <class T> using CellMap = std::vector<std::pair<std::string, T>>;

/// One row of a table, for reading it once into a record. Use it within a call: a load of the tables ends it.
///
///     const Row row("skill_base", id);                              // or (table, "text id") for panel
///     cdTime = row.Get<float>("cdTime");
///     effects = row.Get<std::vector<std::vector<double>>>("effects");
///     name = DescriptionFormatter::GetInstance().DescFormat(row.TextKey("name"));   // skill_base_name_17
///
/// Read are: whole numbers, bool, enumerations, float, double, std::string, lists of them, lists of such
/// lists, and CellMap of int32_t or float. Names are looked up in the table's column list, which costs a
/// hash; a ConfigColumn kept by the caller saves it.
///
/// Reading an absent row, or a column that the loaded file lacks, throws TableError.
class Row
{
public:
    Row(const ConfigTable& table, int32_t id);
    Row(const ConfigTable& table, std::string_view id);
    Row(std::string_view table, int32_t id) : Row(ConfigTable::Get(table), id) {}
    Row(std::string_view table, std::string_view id) : Row(ConfigTable::Get(table), id) {}

    /// Whether the table has the id.
    explicit operator bool() const { return index >= 0; }

    template <class T> T Get(std::string_view column) const { return Get<T>(table->GetColumn(column)); }
    template <class T> T Get(const ConfigColumn& column) const;

    /// The key of one of the row's localized texts: table, column and id joined by underscores.
    std::string TextKey(std::string_view column) const;

    /// What the loaded file says that the column's cells hold, None for a column that it lacks: for the few
    /// columns whose kind the client does not fix (CellKind::Unread).
    BaseType GetStoredType(std::string_view column) const;

    /// Whether a column that the client reads as `kind` can fill a T: a record's columns are checked with it.
    template <class T> static bool CanRead(CellKind kind) { return CanRead(KindOf<T>(), kind); }

private:
    template <class T> static constexpr CellKind KindOf();
    static bool CanRead(CellKind wanted, CellKind kind);
    /// For the types that cells decode to.
    template <class T> T Read(const ConfigColumn& column) const;

    const ConfigTable* table;
    std::string id;
    int32_t index = -1;
};

namespace Detail
{

template <class T> struct ItemOf
{
    using Type = void;
};
template <class T> struct ItemOf<std::vector<T>>
{
    using Type = T;
};

} // namespace Detail

template <class T> constexpr CellKind Row::KindOf()
{
    using Item = typename Detail::ItemOf<T>::Type;
    if constexpr (std::is_integral_v<T> || std::is_enum_v<T>)
    {
        return CellKind::Int;
    }
    else if constexpr (std::is_floating_point_v<T>)
    {
        return std::is_same_v<T, float> ? CellKind::Float : CellKind::Double;
    }
    else if constexpr (std::is_same_v<T, std::string>)
    {
        return CellKind::Text;
    }
    else if constexpr (std::is_integral_v<Item> || std::is_enum_v<Item>)
    {
        return CellKind::IntList;
    }
    else if constexpr (std::is_floating_point_v<Item>)
    {
        return CellKind::FloatList;
    }
    else if constexpr (std::is_same_v<Item, std::string>)
    {
        return CellKind::TextList;
    }
    else if constexpr (!std::is_void_v<typename Detail::ItemOf<Item>::Type>)
    {
        constexpr CellKind row = KindOf<Item>();
        return row == CellKind::IntList     ? CellKind::IntRows
               : row == CellKind::FloatList ? CellKind::FloatRows
                                            : CellKind::TextRows;
    }
    else
    {
        return std::is_integral_v<typename Item::second_type> ? CellKind::IntMap : CellKind::FloatMap;
    }
}

template <class T> T Row::Get(const ConfigColumn& column) const
{
    using Item = typename Detail::ItemOf<T>::Type;
    if constexpr (std::is_same_v<T, bool>)
    {
        return Get<int32_t>(column) != 0;
    }
    else if constexpr (std::is_enum_v<T> || (std::is_integral_v<T> && !std::is_same_v<T, int32_t>))
    {
        return static_cast<T>(Get<int32_t>(column));
    }
    else if constexpr (std::is_enum_v<Item>)
    {
        T items;
        for (const int32_t item : Get<std::vector<int32_t>>(column))
        {
            items.push_back(static_cast<Item>(item));
        }
        return items;
    }
    else
    {
        return Read<T>(column);
    }
}

} // namespace Client
