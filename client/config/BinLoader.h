#pragma once

#include "client/config/ConfigStructures.h"
#include "engine/core/Object.h"

namespace Engine
{
class Value;
}

namespace Client
{

class ConfigTable;

/// The store of all binary configuration tables. A cell is named by the table's index (ConfigTable::index,
/// `Configs` in scripts), its row (GetIdIndex) and its column's position (ConfigColumn::position, the column
/// mappers in scripts). Rows stay as they were loaded; every read decodes its cell. In C++ a Row reads more
/// comfortably.
///
/// A read that the loaded tables cannot serve throws TableError.
class BinLoader : public Engine::Object
{
public:
    using LMString = StaticConfigStructures::LMString;
    using LMPolyArray = StaticConfigStructures::LMPolyArray;
    using LMPolyArray2D = StaticConfigStructures::LMPolyArray2D;
    using LMPolyObject = StaticConfigStructures::LMPolyObject;
    template <class T> using Pairs = std::vector<std::pair<std::string, T>>; // in the file's order
    using TableAction =
        std::function<void(int32_t tableIndex, const std::string& name, const std::vector<FieldOffRetInfo>&)>;

    /// What ConvertFieldData makes of a cell for a script.
    enum class ReturnTypeForLua
    {
        Int,
        Float,
        String,
        IntArray1D,
        IntArray2D,
        StringIntObject,
        FloatArray1D,
        FloatArray2D,
        StringFloatObject,
        StringArray1D,
        StringArray2D,
        StringStringObject
    };

    static BinLoader& GetInstance();

    /// Replaces all tables by those of the folder's files. What a damaged file holds before the damage is
    /// kept, and only a folder without any table leaves the old ones; false, with the reasons in the log,
    /// when anything was wrong.
    [[nodiscard]] bool LoadBinaryFile(const std::string& inputDirectory);
    /// One that can't be read just now is not.
    static bool IsDamaged(const std::filesystem::path& file);
    /// Adds the folder's tables to those that are loaded.
    bool LoadBinaryFileForLua(const std::string& inputDirectory, const TableAction& luaAction);

    int32_t GetObjectCount(int32_t tableIndex) const;
    int32_t GetStructureSize(int32_t tableIndex) const;
    int32_t GetStartBytePos(int32_t tableIndex, int32_t itemIndex, int32_t field) const;
    const std::vector<FieldOffRetInfo>& GetFieldORInfo(int32_t tableIndex) const;
    int32_t GetGroupIndex(int32_t tableIndex) const;
    std::vector<int32_t> GetIdsByConfigTableIndex(int32_t tableIndex, int32_t idFieldIndex) const;

    /// In the order of the file; none while the table is not loaded.
    std::vector<int32_t> GetIdsOf(std::string_view tableName) const;

    /// The row of an id, or -1.
    int32_t GetIdIndex(int32_t tableIndex, int32_t id) const;
    bool IsIdExist(int32_t tableIndex, int32_t id) const;
    /// The row of a text id of global_setting or panel.
    int32_t StringIdToIndex(std::string_view id, int32_t tableIndex) const;
    int32_t FindTextId(int32_t tableIndex, std::string_view id) const; // -1 when it is not there
    bool IsGlobalSettingsIdExist(std::string_view id) const;
    float GetGlobalSettingValueById(std::string_view id) const;

    int32_t GetIntField(int32_t tableIndex, int32_t itemIndex, int32_t field) const;
    float GetFloatField(int32_t tableIndex, int32_t itemIndex, int32_t field) const;
    double GetDoubleField(int32_t tableIndex, int32_t itemIndex, int32_t field) const;
    LMString GetLMStringField(int32_t tableIndex, int32_t itemIndex, int32_t field) const;
    LMPolyArray GetLMPolyArrayField(int32_t tableIndex, int32_t itemIndex, int32_t field) const;
    LMPolyArray2D GetLMPolyArray2DField(int32_t tableIndex, int32_t itemIndex, int32_t field) const;
    LMPolyObject GetLMPolyObjectField(int32_t tableIndex, int32_t itemIndex, int32_t field) const;
    /// The row of an id; TableError for an id that the table lacks.
    int32_t RequireIdIndex(int32_t tableIndex, int32_t id) const;

    // What a reference points at, in the file that holds the table.
    std::string GetString(LMString text, int32_t tableIndex) const;
    std::vector<int32_t> GetIntArray1D(LMPolyArray array, int32_t tableIndex) const;
    std::vector<float> GetFloatArray1D(LMPolyArray array, int32_t tableIndex) const;
    std::vector<double> GetDoubleArray1D(LMPolyArray array, int32_t tableIndex) const;
    std::vector<std::string> GetStringArray1D(LMPolyArray array, int32_t tableIndex) const;
    /// Row `offset` of a 2-D array; beyond its end an empty one.
    LMPolyArray GetPolyArray1D(LMPolyArray2D array, int32_t offset, int32_t tableIndex) const;
    Pairs<int32_t> GetIntObject(LMPolyObject object, int32_t tableIndex) const;
    Pairs<float> GetFloatObject(LMPolyObject object, int32_t tableIndex) const;
    Pairs<double> GetDoubleObject(LMPolyObject object, int32_t tableIndex) const;
    Pairs<std::string> GetStringObject(LMPolyObject object, int32_t tableIndex) const;

    /// For scripts: the cells of a row, as (conversion, column) pairs ask for them.
    std::vector<Engine::Value> GetStaticItemForLuaById(int32_t id, int32_t tableIndex,
                                                       const std::vector<int32_t>& packageParams) const;
    Engine::Value ConvertFieldData(ReturnTypeForLua type, int32_t tableIndex, int32_t objectIndex,
                                   int32_t fieldIndex) const;

private:
    BinLoader();
    ~BinLoader() override;

    struct Table;
    struct Support;
    struct Content;

    static void ReadFile(std::string data, Content& into);
    static bool ReadFolder(const std::string& folder, Content& into);
    bool Add(Content&& read, const TableAction& luaAction);
    void IndexIds(int32_t tableIndex);
    void IndexTextIds(const ConfigTable& known);
    const Table& GetTable(int32_t tableIndex) const;
    const Support& GetSupport(int32_t tableIndex) const;
    const uint8_t* GetCell(int32_t tableIndex, int32_t itemIndex, int32_t field, int32_t size) const;

    std::unique_ptr<Content> content;
};

} // namespace Client
