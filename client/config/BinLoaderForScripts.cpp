/*
 * Opens the store of tables to scripts. ConvertFieldData turns one cell into a script value: it
 * reads the cell through a typed getter and, where the cell holds only a reference, follows that
 * with the same table index. GetStaticItemForLuaById runs it over a list of requests. The DESCRIBE
 * blocks at the end name what scripts can reach: the reference structs, the store's methods, and
 * small adapters for those whose C++ form doesn't suit a script. A script can thus ask for a
 * converted cell in one step, or take a reference from one method and hand it to another.
 */
#include "client/config/BinLoader.h"
#include "engine/core/Describe.h"

namespace Client
{

namespace
{

using Engine::ToValue;
using Engine::Value;
using ReturnType = BinLoader::ReturnTypeForLua;

/// The rows of a 2-D cell, each read as a list.
template <auto Reader> Value ReadRows(const BinLoader& store, int32_t table, int32_t row, int32_t column)
{
    // The cell only refers to its rows, so each row's own reference is fetched first and then
    // resolved by Reader; both steps need the index of the table that the cell came from. A cell
    // without rows gives an empty list.
    const auto rows = store.GetLMPolyArray2DField(table, row, column);
    Value::List items;
    for (int32_t i = 0; i < rows.length; ++i)
    {
        items.push_back(ToValue((store.*Reader)(store.GetPolyArray1D(rows, i, table), table)));
    }
    return Value::OfList(std::move(items));
}

// Scripts read references without an instance, and cells by an id as well as by a row.

template <auto Method> struct OnInstance;
// Takes the method's pointer type apart, so that Call has the same parameters as the method and no
// store among them. It matches const methods only: one that changes the store doesn't compile
// here.
template <class Result, class... Arguments, Result (BinLoader::*Method)(Arguments...) const>
struct OnInstance<Method>
{
    static Result Call(Arguments... arguments) { return (BinLoader::GetInstance().*Method)(arguments...); }
};

// Reader expects a row, so the id is turned into one first. RequireIdIndex throws for an id that
// the table lacks, where GetIdIndex would give -1, so Reader isn't called for a row that doesn't
// exist.
template <auto Reader> auto ReadById(BinLoader& store, int32_t tableIndex, int32_t id, int32_t field)
{
    return (store.*Reader)(tableIndex, store.RequireIdIndex(tableIndex, id), field);
}

/// The start-up looks at what a load returns; a script would go on without its tables.
void RequireFolder(const std::string& folder)
{
    if (!std::filesystem::is_directory(folder))
    {
        throw TableError("input directory is not exsit");
    }
}

// The folder is checked before the store is touched, so a wrong path ends in a TableError and
// leaves the loaded tables as they are. Trouble with the files themselves still comes back as
// false.
bool LoadForScript(BinLoader& store, const std::string& folder)
{
    RequireFolder(folder);
    return store.LoadBinaryFile(folder);
}

// Checks the folder as LoadForScript does, but then adds to the loaded tables instead of replacing
// them.
bool LoadMoreForScript(BinLoader& store, const std::string& folder, const BinLoader::TableAction& luaAction)
{
    RequireFolder(folder);
    return store.LoadBinaryFileForLua(folder, luaAction);
}

} // namespace

// Each pair yields one value, in the order asked. For {0, 3, 2, 5} the result holds column 3 as an
// Int and then column 5 as a String, since 0 and 2 are the values of those enumerators. An empty
// request gives an empty list without a look at the id.
std::vector<Value> BinLoader::GetStaticItemForLuaById(int32_t id, int32_t tableIndex,
                                                      const std::vector<int32_t>& packageParams) const
{
    // With an odd count, packageParams[i + 1] in the last round would lie past the end.
    if (packageParams.size() % 2 != 0)
    {
        throw TableError("cells are asked for in pairs of conversion and column");
    }
    std::vector<Value> cells;
    for (size_t i = 0; i < packageParams.size(); i += 2)
    {
        // A number that names no conversion passes the cast and gets an empty value from
        // ConvertFieldData.
        cells.push_back(ConvertFieldData(static_cast<ReturnType>(packageParams[i]), tableIndex,
                                         GetIdIndex(tableIndex, id), packageParams[i + 1]));
    }
    return cells;
}

// Numbers come from the cell itself; texts, lists and maps take two reads, one for the reference
// and one for what it points at. objectIndex is a row, not an id.
Value BinLoader::ConvertFieldData(ReturnType type, int32_t tableIndex, int32_t objectIndex,
                                  int32_t fieldIndex) const
{
    // Lambdas, so that the cell is read as a list or a map only in the cases that call them; a
    // plain read up here would also run for numbers and texts.
    const auto list = [&] { return GetLMPolyArrayField(tableIndex, objectIndex, fieldIndex); };
    const auto object = [&] { return GetLMPolyObjectField(tableIndex, objectIndex, fieldIndex); };
    switch (type)
    {
    case ReturnType::Int:
        return ToValue(GetIntField(tableIndex, objectIndex, fieldIndex));
    case ReturnType::Float:
        return ToValue(GetFloatField(tableIndex, objectIndex, fieldIndex));
    case ReturnType::String:
        return ToValue(GetString(GetLMStringField(tableIndex, objectIndex, fieldIndex), tableIndex));
    case ReturnType::IntArray1D:
        return ToValue(GetIntArray1D(list(), tableIndex));
    case ReturnType::FloatArray1D:
        return ToValue(GetFloatArray1D(list(), tableIndex));
    case ReturnType::StringArray1D:
        return ToValue(GetStringArray1D(list(), tableIndex));
    case ReturnType::IntArray2D:
        return ReadRows<&BinLoader::GetIntArray1D>(*this, tableIndex, objectIndex, fieldIndex);
    case ReturnType::FloatArray2D:
        return ReadRows<&BinLoader::GetFloatArray1D>(*this, tableIndex, objectIndex, fieldIndex);
    case ReturnType::StringIntObject:
        return ToValue(GetIntObject(object(), tableIndex));
    case ReturnType::StringFloatObject:
        return ToValue(GetFloatObject(object(), tableIndex));
    case ReturnType::StringStringObject:
        return ToValue(GetStringObject(object(), tableIndex));
    case ReturnType::StringArray2D: // scripts count on getting nothing
        break;
    }
    // Reached for StringArray2D and for numbers outside the enum. The cell isn't read on this way,
    // so a wrong row or column throws nothing.
    return {};
}

} // namespace Client

// Scripts get this from GetLMStringField and hand it back to GetString.
DESCRIBE(StaticConfigStructures::LMString)
{
    Field("index", &Self::index);
    Field("length", &Self::length);
}
DESCRIBE(StaticConfigStructures::LMPolyValue)
{
    Field("t", &Self::t);
    Field("i", &Self::i);
}
DESCRIBE(StaticConfigStructures::LMPolyKVPair)
{
    Field("key", &Self::key);
    Field("value", &Self::value);
}
// This struct and the two below have the same fields but stay distinct types, as each goes to
// other readers: LMPolyArray to GetIntArray1D and its like, LMPolyArray2D to GetPolyArray1D,
// LMPolyObject to GetIntObject and its like.
DESCRIBE(StaticConfigStructures::LMPolyArray)
{
    Field("headIndex", &Self::headIndex);
    Field("length", &Self::length);
}
DESCRIBE(StaticConfigStructures::LMPolyArray2D)
{
    Field("headIndex", &Self::headIndex);
    Field("length", &Self::length);
}
DESCRIBE(StaticConfigStructures::LMPolyObject)
{
    Field("headIndex", &Self::headIndex);
    Field("length", &Self::length);
}

DESCRIBE(Client::BinLoader)
{
    using namespace Client;
    // Gives the address, so that scripts work on the one store and not on a copy. The plus sign
    // turns the lambda into a plain function pointer.
    StaticProperty(
        "Instance", +[] { return &BinLoader::GetInstance(); });
    // Both loads are bound to the free functions above, whose first parameter takes the instance,
    // so that a missing folder throws.
    Method("LoadBinaryFile", &LoadForScript);
    Method("LoadBinaryFileForLua", &LoadMoreForScript);

    Method("GetObjectCount", &Self::GetObjectCount);
    Method("GetStructureSize", &Self::GetStructureSize);
    Method("GetStartBytePos", &Self::GetStartBytePos);
    Method("GetFieldORInfo", &Self::GetFieldORInfo);
    Static("GetGroupIndex", &OnInstance<&Self::GetGroupIndex>::Call);
    Method("GetIdsByConfigTableIndex", &Self::GetIdsByConfigTableIndex);

    Method("GetIdIndex", &Self::GetIdIndex);
    Method("IsIdExist", &Self::IsIdExist);
    Method("StringIdToIndex", &Self::StringIdToIndex);
    Method("IsGlobalSettingsIdExist", &Self::IsGlobalSettingsIdExist);
    Method("GetGlobalSettingValueById", &Self::GetGlobalSettingValueById);

    Method("GetIntField", &Self::GetIntField);
    Method("GetFloatField", &Self::GetFloatField);
    Method("GetDoubleField", &Self::GetDoubleField);
    Method("GetLMStringField", &Self::GetLMStringField);
    Method("GetLMPolyArrayField", &Self::GetLMPolyArrayField);
    Method("GetLMPolyArray2DField", &Self::GetLMPolyArray2DField);
    Method("GetLMPolyObjectField", &Self::GetLMPolyObjectField);
    // These read the same cells as the methods above, but their second argument is an id instead
    // of a row.
    Method("GetIntFieldAsId", &ReadById<&Self::GetIntField>);
    Method("GetFloatFieldAsId", &ReadById<&Self::GetFloatField>);
    Method("GetDoubleFieldAsId", &ReadById<&Self::GetDoubleField>);
    Method("GetLMStringFieldAsId", &ReadById<&Self::GetLMStringField>);
    Method("GetLMPolyArrayFieldAsId", &ReadById<&Self::GetLMPolyArrayField>);
    Method("GetLMPolyArray2DFieldAsId", &ReadById<&Self::GetLMPolyArray2DField>);
    Method("GetLMPolyObjectFieldAsId", &ReadById<&Self::GetLMPolyObjectField>);

    // A reference doesn't say which file it belongs to, so the table index given here has to be
    // that of a table from the same file; another would look it up in the wrong support data.
    Static("GetString", &OnInstance<&Self::GetString>::Call);
    Static("GetIntArray1D", &OnInstance<&Self::GetIntArray1D>::Call);
    Static("GetFloatArray1D", &OnInstance<&Self::GetFloatArray1D>::Call);
    Static("GetDoubleArray1D", &OnInstance<&Self::GetDoubleArray1D>::Call);
    Static("GetStringArray1D", &OnInstance<&Self::GetStringArray1D>::Call);
    Static("GetPolyArray1D", &OnInstance<&Self::GetPolyArray1D>::Call);
    Static("GetIntObject", &OnInstance<&Self::GetIntObject>::Call);
    Static("GetFloatObject", &OnInstance<&Self::GetFloatObject>::Call);
    Static("GetDoubleObject", &OnInstance<&Self::GetDoubleObject>::Call);
    Static("GetStringObject", &OnInstance<&Self::GetStringObject>::Call);

    Method("GetStaticItemForLuaById", &Self::GetStaticItemForLuaById);
    Method("ConvertFieldData", &Self::ConvertFieldData);
    // The names stand for the numbers that packageParams carries, from 0 for Int to 11 for
    // StringStringObject. A new conversion needs an enumerator, an entry here and a case in
    // ConvertFieldData; put in the middle of the enum, it shifts the numbers behind it.
    Enum<ReturnType>("ReturnTypeForLua", {{"Int", ReturnType::Int},
                                          {"Float", ReturnType::Float},
                                          {"String", ReturnType::String},
                                          {"IntArray1D", ReturnType::IntArray1D},
                                          {"IntArray2D", ReturnType::IntArray2D},
                                          {"StringIntObject", ReturnType::StringIntObject},
                                          {"FloatArray1D", ReturnType::FloatArray1D},
                                          {"FloatArray2D", ReturnType::FloatArray2D},
                                          {"StringFloatObject", ReturnType::StringFloatObject},
                                          {"StringArray1D", ReturnType::StringArray1D},
                                          {"StringArray2D", ReturnType::StringArray2D},
                                          {"StringStringObject", ReturnType::StringStringObject}});
}
