#pragma once

#include "client/config/ConfigStructures.h"

namespace Client
{

/// How the client reads a column's cells.
enum class CellKind : uint8_t
{
    Unread, // by the client's own code; scripts read it as the file's descriptor says
    Int,
    Float,
    Double,
    Text,
    IntList,
    FloatList,
    TextList,
    IntRows,
    FloatRows,
    DoubleRows,
    TextRows,
    IntMap,
    FloatMap
};

/// A column of a known table. It lives as long as the program: keep a reference to it where a cell is read
/// often. Each load of its table sets its position anew, so the files may store their columns in any order.
struct ConfigColumn
{
    std::string name;
    int32_t metaId; // what identifies the column in the files
    CellKind kind;
    int32_t position; // in the loaded file; the meta id while no loaded file has the column

    bool IsLoaded() const { return position != metaId; }
};

/// One of the tables that the client knows, with its columns: all of them are listed in Tables.inc.
///
///     const ConfigColumn& cdTime = ConfigTable::Get("skill_base").GetColumn("cdTime");
class ConfigTable
{
public:
    /// A name that is not listed is a mistake in our code: TableError.
    static ConfigTable& Get(std::string_view name);
    static ConfigTable* Find(std::string_view name);
    static std::vector<ConfigTable>& All();
    /// The lines of Tables.inc.
    static std::vector<std::string> ReadList();
    /// Before a load: no table and no column has a place in the store.
    static void ForgetAll();

    const std::string& GetName() const { return name; }
    /// "SkillBase" for skill_base: its name in `Configs`, and in `SkillBaseIndexMapper`.
    const std::string& GetScriptName() const { return scriptName; }
    int32_t GetNumber() const { return number; }
    /// Whether scripts see its column mapper.
    bool IsForScripts() const { return isForScripts; }

    std::vector<ConfigColumn>& GetColumns() { return columns; }
    const std::vector<ConfigColumn>& GetColumns() const { return columns; }
    const ConfigColumn* FindColumn(std::string_view column) const;
    /// TableError, with table and column, for a name that the table does not list.
    const ConfigColumn& GetColumn(std::string_view column) const;

    /// Takes the positions of the columns from a file's descriptors.
    void Init(std::span<const FieldOffRetInfo> descriptors);

    int32_t index = -1; // in the store; -1 while no loaded file has the table

private:
    static std::vector<ConfigTable> Parse();

    std::string name;
    std::string scriptName;
    int32_t number = 0;
    bool isForScripts = false;
    std::vector<ConfigColumn> columns;
    std::unordered_map<std::string_view, size_t> columnsByName;
};

} // namespace Client
