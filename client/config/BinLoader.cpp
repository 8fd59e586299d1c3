/*
 * Reads binary config files into tables and serves their cells by table number, row and column. A
 * file is a run of named blocks: one with column descriptors is a table, while the support blocks
 * hold the text, floats, values, arrays and pairs that the cells of the same file refer to.
 * ReadFolder parses into a separate Content; Add appends that to the shared one, gives ConfigTable
 * the new numbers and builds the id indexes. The field getters find a cell through GetCell, and
 * further getters resolve its reference through the Support of the table's own file.
 */
#include "client/config/BinLoader.h"

#include "client/base/DiskManager.h"
#include "client/config/CellLimit.h"
#include "client/config/ConfigTable.h"
#include "engine/core/ByteReader.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"

namespace Client
{

using StaticConfigStructures::LMPolyKVPair;
using StaticConfigStructures::LMPolyValue;

namespace
{

// Tags in LMPolyValue::t. With floatEntry, i is a place in the floats; with wholeNumber, i is the
// number itself. A tag of 0 or above means text: t and i then form an LMString.
constexpr int32_t floatEntry = -1;
constexpr int32_t wholeNumber = -2;

constexpr uint16_t intTag = 1;
constexpr uint16_t floatTag = 2;
constexpr int32_t numberSize = 6; // a tag and four bytes

// Copies the bytes instead of casting the pointer, because a value may lie at an address not
// aligned for T: a number's four bytes follow a tag of two.
template <class T> T LoadAt(const uint8_t* bytes)
{
    T value;
    std::memcpy(&value, bytes, sizeof(T));
    return value;
}

/// The entry of a list that a reference points at.
template <class T> const T& At(const std::vector<T>& list, int64_t index, const char* what)
{
    // The index is 64 bits wide so that a caller can add an offset to a head index without
    // overflow.
    if (index < 0 || index >= static_cast<int64_t>(list.size()))
    {
        throw TableError(Engine::Concat("entry ", index, " of ", list.size(), " ", what, " is wanted"));
    }
    return list[static_cast<size_t>(index)];
}

} // namespace

// One loaded table. Its payload is a view into Support::data of the file numbered group, so that
// file has to stay in Content as long as the table does. rows stays empty for a table whose ids
// are text.
struct BinLoader::Table
{
    std::string name;
    std::vector<FieldOffRetInfo> fields;
    std::span<const uint8_t> payload; // in the data of its file
    int64_t rowSize = 0;
    int32_t rowCount = 0;
    int32_t group = 0;
    std::vector<std::pair<int32_t, int32_t>> rows;    // id and row, in order
    std::unordered_map<std::string, int32_t> textIds; // of global_setting and panel
};

struct BinLoader::Support
{
    // Held by pointer so that the characters keep their address when a Support moves, be it
    // because the vector of files grows or because Add takes it over. The payloads of the tables
    // point at these characters, and a short string held directly would carry them along.
    std::unique_ptr<const std::string> data;
    std::u16string text;
    std::vector<double> floats;
    std::vector<LMPolyValue> values;
    std::vector<LMPolyArray> arrays;
    std::vector<LMPolyKVPair> pairs;

    std::string TextAt(LMString run) const
    {
        // Index and length count UTF-16 units of the converted text, not bytes of the file. The
        // sum is formed in 64 bits, as an index near the 32-bit maximum would overflow before the
        // comparison.
        if (run.index < 0 || run.length < 0 ||
            int64_t(run.index) + run.length > static_cast<int64_t>(text.size()))
        {
            throw TableError(Engine::Concat("the text run ", run.index, " + ", run.length,
                                            " lies outside of ", text.size(), " characters"));
        }
        return Engine::ToUtf8(std::u16string_view(text).substr(static_cast<size_t>(run.index),
                                                               static_cast<size_t>(run.length)));
    }

    // Lists and maps read a value's tag apart.
    double NumberInList(LMPolyValue value) const
    {
        // The two readings differ only for tags other than the two negative ones. For t = 5 and i
        // = 3, a list takes the fourth float, while a map takes the number 3.
        return value.t == wholeNumber ? value.i : At(floats, value.i, "floats");
    }
    double NumberInMap(LMPolyValue value) const
    {
        return value.t == floatEntry ? At(floats, value.i, "floats") : value.i;
    }
    std::string TextInList(LMPolyValue value) const
    {
        // Numbers in a list of texts are written out as text; a negative tag that is neither of
        // the two known ones gives an empty string.
        return value.t >= 0             ? TextAt({value.t, value.i})
               : value.t == wholeNumber ? Engine::ToText(value.i)
               : value.t == floatEntry  ? Engine::ToText(At(floats, value.i, "floats"))
                                        : std::string();
    }

    template <class T, class Convert> std::vector<T> List(LMPolyArray array, const Convert& convert) const
    {
        std::vector<T> items;
        items.reserve(array.length);
        CellLimit limit;
        for (int64_t i = 0; i < array.length; ++i)
        {
            // An entry outside of the values throws, so a list comes back whole or not at all.
            items.push_back(convert(*this, At(values, array.headIndex + i, "values")));
            limit.Add(items.back());
        }
        return items;
    }
    template <class T, class Convert> Pairs<T> Map(LMPolyObject object, const Convert& convert) const
    {
        // The pairs keep the order of the file. Looking for a repeated key goes through all
        // earlier pairs, so the cost grows with the square of the object's length.
        Pairs<T> items;
        CellLimit limit;
        for (int64_t i = 0; i < object.length; ++i)
        {
            const LMPolyKVPair& pair = At(pairs, object.headIndex + i, "pairs");
            std::string key = TextAt(pair.key);
            limit.Add(key);
            if (std::ranges::find(items, key, &std::pair<std::string, T>::first) != items.end())
            {
                throw TableError(Engine::Concat("an object has the key ", key, " twice"));
            }
            items.emplace_back(std::move(key), convert(*this, pair.value));
            limit.Add(items.back().second);
        }
        return items;
    }
};

// A table's number is its place in tables, and its group is a place in files. Add only appends, so
// numbers already handed out stay valid until LoadBinaryFile replaces everything.
struct BinLoader::Content
{
    std::vector<Table> tables;
    std::vector<Support> files;
};

BinLoader::BinLoader() : content(std::make_unique<Content>()) {}
// Defined here because Content is complete only in this file, and destroying it through the
// unique_ptr needs the whole type.
BinLoader::~BinLoader() = default;

BinLoader& BinLoader::GetInstance()
{
    static BinLoader instance;
    return instance;
}

// Splits one file into blocks, each made of a name's length, the name, a column count, the
// descriptors, a payload's length and the payload. If a read throws halfway, the blocks before it
// stay in `into`.
void BinLoader::ReadFile(std::string data, Content& into)
{
    const auto group = static_cast<int32_t>(into.files.size());
    Support& support = into.files.emplace_back();
    support.data = std::make_unique<const std::string>(std::move(data));
    Engine::ByteReader reader({reinterpret_cast<const uint8_t*>(support.data->data()), support.data->size()});
    while (reader.GetRemaining() > 0)
    {
        const std::string_view name = reader.TakeText(reader.Read<int32_t>());
        const int64_t fieldCount = reader.Read<int32_t>();
        // A negative count takes no descriptors, and the block is then treated like one with a
        // count of 0: as a support block, known by its name. Blocks with other names are passed
        // over.
        const auto descriptors =
            reader.Take(std::max<int64_t>(fieldCount, 0) * int64_t(sizeof(FieldOffRetInfo)));
        const auto payload = reader.Take(reader.Read<int32_t>());
        if (fieldCount > 0)
        {
            Table& table = into.tables.emplace_back();
            table.name = name;
            table.group = group;
            table.fields = Engine::ByteReader::Records<FieldOffRetInfo>(descriptors);
            table.payload = payload;
            // The last descriptor sets the row size, so it has to be the column that ends the row.
            // With a start of 14 and a length of 6, a row has 20 bytes, and a payload of 105 bytes
            // gives 5 rows; the 5 bytes left over are ignored.
            table.rowSize = int64_t(table.fields.back().start) + table.fields.back().length;
            table.rowCount =
                table.rowSize > 0 ? static_cast<int32_t>(int64_t(payload.size()) / table.rowSize) : 0;
        }
        else if (name == "text")
        {
            support.text = Engine::ToUtf16({reinterpret_cast<const char*>(payload.data()), payload.size()});
        }
        else if (name == "float")
        {
            support.floats.clear();
            for (const float value : Engine::ByteReader::Records<float>(payload))
            {
                // Takes the same way from float to double as GetDoubleField, so that a number
                // reads alike in a list and in a cell.
                support.floats.push_back(Engine::ThroughText(value));
            }
        }
        else if (name == "polyvalue")
        {
            support.values = Engine::ByteReader::Records<LMPolyValue>(payload);
        }
        else if (name == "array1d")
        {
            support.arrays = Engine::ByteReader::Records<LMPolyArray>(payload);
        }
        else if (name == "kvpair")
        {
            support.pairs = Engine::ByteReader::Records<LMPolyKVPair>(payload);
        }
    }
}

/// Whether the folder and all its files were sound; what could be read is added in any case.
bool BinLoader::ReadFolder(const std::string& folder, Content& into)
{
    if (!std::filesystem::is_directory(folder))
    {
        Engine::Log::Caught(folder, "input directory is not exsit");
        return false;
    }
    bool isSound = true;
    for (const auto& file : Engine::Files::FilesIn(folder))
    {
        // To std::filesystem, a name that is nothing but a dot and an ending has no extension, so
        // it is looked for by its whole name. It is logged and skipped, but does not make the
        // result false.
        if (file.filename() == DiskManager::BinaryEnding)
        {
            Engine::Log::Error(Engine::Concat("----filePath error : ", file.string()));
        }
        else if (file.extension() == DiskManager::BinaryEnding)
        {
            auto data = Engine::Files::Read(file);
            // A file that cannot be read or parsed makes the result false, yet the loop goes on
            // with the remaining files.
            isSound &= data && Engine::Guard(file.string(), [&] { ReadFile(std::move(*data), into); });
        }
    }
    return isSound;
}

bool BinLoader::LoadBinaryFile(const std::string& inputDirectory)
{
    Content read;
    const bool isSound = ReadFolder(inputDirectory, read);
    // The folder is read aside first, so a missing or empty one leaves the tables loaded before in
    // place.
    if (read.tables.empty())
    {
        Engine::Log::Error(Engine::Concat("there are no tables in ", inputDirectory));
        return false;
    }
    *content = {};
    ConfigTable::ForgetAll();
    // False does not mean that nothing was loaded: the old tables are gone by now, and whatever
    // could be read has taken their place.
    return Add(std::move(read), {}) && isSound;
}

// Parses into a Content that is thrown away, so the loaded tables are not touched. A file that
// cannot be read at all does not count as damaged.
bool BinLoader::IsDamaged(const std::filesystem::path& file)
{
    const auto data = Engine::Files::Read(file);
    Content read;
    return data && !Engine::Guard(file.string(), [&] { ReadFile(*data, read); });
}

// Unlike LoadBinaryFile, this keeps the tables already there and adds to them; `luaAction` is then
// called for each new table.
bool BinLoader::LoadBinaryFileForLua(const std::string& inputDirectory, const TableAction& luaAction)
{
    Content read;
    const bool isSound = ReadFolder(inputDirectory, read);
    return Add(std::move(read), luaAction) && isSound;
}

bool BinLoader::Add(Content&& read, const TableAction& luaAction)
{
    const auto firstTable = static_cast<int32_t>(content->tables.size());
    const auto firstFile = static_cast<int32_t>(content->files.size());
    std::ranges::move(read.files, std::back_inserter(content->files));
    for (Table& table : read.tables)
    {
        // Groups were counted from 0 within this batch. With 3 files loaded before, group 1
        // becomes 4.
        table.group += firstFile;
        content->tables.push_back(std::move(table));
    }
    const auto end = static_cast<int32_t>(content->tables.size());
    bool isSound = true;
    for (auto index = firstTable; index < end; ++index)
    {
        const std::string name = GetTable(index).name;
        if (ConfigTable* known = ConfigTable::Find(name))
        {
            // This has to come before IndexIds, which takes the position of the id column from the
            // ConfigTable. When a name is loaded again, the ConfigTable moves on to the newer
            // table, while the older one keeps its number in content.
            known->Init(GetTable(index).fields);
            known->index = index;
        }
        isSound &= Engine::Guard(name, [&] { IndexIds(index); });
    }
    // Done after each batch, even one that brings neither table. If one of them has not been
    // loaded by then, IndexTextIds throws and the result is false, though the new tables stay.
    for (const char* name : {"global_setting", "panel"})
    {
        isSound &= Engine::Guard(name, [&] { IndexTextIds(ConfigTable::Get(name)); });
    }
    for (auto index = firstTable; luaAction && index < end; ++index) // last: it may fail, or load more tables
    {
        // Name and fields are passed as copies, because a nested load can grow the vector of
        // tables and move what GetTable refers to. `end` was fixed earlier, so tables from a
        // nested load are not reported a second time.
        luaAction(index, std::string(GetTable(index).name), std::vector(GetTable(index).fields));
    }
    return isSound;
}

void BinLoader::IndexIds(int32_t tableIndex)
{
    const ConfigTable* known = ConfigTable::Find(GetTable(tableIndex).name);
    const ConfigColumn* id = known != nullptr ? &known->GetColumn("id") : nullptr;
    // A table without a ConfigTable, or without a loaded id column, is indexed by its first
    // column.
    const int32_t column = id != nullptr && id->IsLoaded() ? id->position : 0;
    Table& table = content->tables[static_cast<size_t>(tableIndex)];
    if (table.fields[static_cast<size_t>(column)].ret_t == static_cast<int32_t>(BaseType::LMString))
    {
        return;
    }
    if (table.rowCount == 0)
    {
        return;
    }
    table.rows.resize(static_cast<size_t>(table.rowCount));
    // GetCell checks the first row only. The others follow at steps of rowSize and lie within the
    // payload, since rowCount was derived from its size. The tag is skipped without a look at it.
    const uint8_t* cell = GetCell(tableIndex, 0, column, numberSize) + sizeof(uint16_t);
    bool isSorted = true;
    int32_t last = std::numeric_limits<int32_t>::min();
    for (int32_t row = 0; row < table.rowCount; ++row, cell += table.rowSize)
    {
        const auto value = LoadAt<int32_t>(cell);
        table.rows[static_cast<size_t>(row)] = {value, row};
        isSorted &= last <= value;
        last = value;
    }
    if (!isSorted)
    {
        // Pairs are compared by id and then by row, so equal ids keep the order of their rows: the
        // ids 5, 3, 5 become (3, 1), (5, 0), (5, 2). GetIdIndex relies on this order.
        std::ranges::sort(table.rows);
    }
}

void BinLoader::IndexTextIds(const ConfigTable& known)
{
    if (known.index < 0)
    {
        throw TableError("no such table is loaded");
    }
    const int32_t id = known.GetColumn("id").position;
    std::unordered_map<std::string, int32_t> rows;
    for (int32_t row = 0; row < GetObjectCount(known.index); ++row)
    {
        const LMString run = GetLMStringField(known.index, row, id);
        constexpr int longestId = 1000;
        // Checked before the text is converted, so that an overlong run is refused without
        // building its string.
        if (run.length > longestId)
        {
            throw TableError(Engine::Concat("row ", row, " has an id of ", run.length, " characters"));
        }
        const std::string text = GetString(run, known.index);
        // The first row with an id keeps it; a later one is only logged.
        if (!rows.emplace(text, row).second)
        {
            Engine::Log::Error(Engine::Concat("the table ", known.GetName(), " has the id ", text, " twice"));
        }
    }
    // Stored only when complete, so an exception on the way leaves the former index as it was.
    content->tables[static_cast<size_t>(known.index)].textIds = std::move(rows);
}

// The reference holds until tables are added or replaced; code that may load in between has to ask
// again by number.
const BinLoader::Table& BinLoader::GetTable(int32_t tableIndex) const
{
    if (tableIndex < 0 || static_cast<size_t>(tableIndex) >= content->tables.size())
    {
        throw TableError(Engine::Concat("no table is loaded as number ", tableIndex));
    }
    return content->tables[static_cast<size_t>(tableIndex)];
}

const BinLoader::Support& BinLoader::GetSupport(int32_t tableIndex) const
{
    return content->files[static_cast<size_t>(GetTable(tableIndex).group)];
}

/// Every offset comes from a file, so each is checked, in arithmetic that cannot overflow.
const uint8_t* BinLoader::GetCell(int32_t tableIndex, int32_t itemIndex, int32_t field, int32_t size) const
{
    const Table& table = GetTable(tableIndex);
    if (itemIndex < 0 || itemIndex >= table.rowCount)
    {
        throw TableError(Engine::Concat("the table ", table.name, " has no row ", itemIndex));
    }
    if (field < 0 || static_cast<size_t>(field) >= table.fields.size())
    {
        throw TableError(Engine::Concat("the loaded table ", table.name, " has no column ", field));
    }
    const FieldOffRetInfo& info = table.fields[static_cast<size_t>(field)];
    // A cell may be longer than the size wanted, but not shorter, and the bytes wanted have to end
    // within the row.
    if (info.start < 0 || info.length < size || int64_t(info.start) + size > table.rowSize)
    {
        throw TableError(
            Engine::Concat("column ", field, " of the table ", table.name, " has cells of another kind"));
    }
    // Row 2 of a table with rows of 20 bytes, in a column starting at 6, lies 2 * 20 + 6 = 46
    // bytes into the payload.
    return table.payload.data() + itemIndex * table.rowSize + info.start;
}

int32_t BinLoader::GetObjectCount(int32_t tableIndex) const
{
    return GetTable(tableIndex).rowCount;
}

int32_t BinLoader::GetStructureSize(int32_t tableIndex) const
{
    return Engine::Saturate<int32_t>(GetTable(tableIndex).rowSize);
}

int32_t BinLoader::GetStartBytePos(int32_t tableIndex, int32_t itemIndex, int32_t field) const
{
    const Table& table = GetTable(tableIndex);
    // Counted from the start of the table's payload, not of the file. Only the column is checked
    // here: row 3 with rows of 20 bytes and a start of 6 gives 66, however many rows there are.
    return Engine::Saturate<int32_t>(At(table.fields, field, "columns").start + itemIndex * table.rowSize);
}

const std::vector<FieldOffRetInfo>& BinLoader::GetFieldORInfo(int32_t tableIndex) const
{
    return GetTable(tableIndex).fields;
}

int32_t BinLoader::GetGroupIndex(int32_t tableIndex) const
{
    return GetTable(tableIndex).group;
}

std::vector<int32_t> BinLoader::GetIdsByConfigTableIndex(int32_t tableIndex, int32_t idFieldIndex) const
{
    const int32_t count = GetObjectCount(tableIndex);
    std::vector<int32_t> ids;
    ids.reserve(static_cast<size_t>(count));
    for (int32_t row = 0; row < count; ++row)
    {
        ids.push_back(GetIntField(tableIndex, row, idFieldIndex));
    }
    return ids;
}

std::vector<int32_t> BinLoader::GetIdsOf(std::string_view tableName) const
{
    const ConfigTable& table = ConfigTable::Get(tableName);
    // A table that is not loaded gives an empty list instead of an exception.
    return table.index < 0 ? std::vector<int32_t>()
                           : GetIdsByConfigTableIndex(table.index, table.GetColumn("id").position);
}

int32_t BinLoader::GetIdIndex(int32_t tableIndex, int32_t id) const
{
    const auto& rows = GetTable(tableIndex).rows;
    // Most tables count their rows without a gap.
    const int64_t guess = rows.empty() ? -1 : int64_t(id) - rows.front().first;
    const auto isAt = [&](int64_t place)
    { return place >= 0 && place < std::ssize(rows) && rows[static_cast<size_t>(place)].first == id; };
    // The place before is checked because of repeated ids. With 1, 3, 3, the guess for 3 is place
    // 2, but place 1 holds the same id, so the search below has to find the first one.
    if (isAt(guess) && !isAt(guess - 1))
    {
        return rows[static_cast<size_t>(guess)].second;
    }
    const auto found = std::ranges::lower_bound(rows, id, {}, &std::pair<int32_t, int32_t>::first);
    return found != rows.end() && found->first == id ? found->second : -1; // the first of equal ids
}

int32_t BinLoader::RequireIdIndex(int32_t tableIndex, int32_t id) const
{
    const int32_t row = GetIdIndex(tableIndex, id);
    if (row < 0)
    {
        throw TableError(Engine::Concat("the table ", GetTable(tableIndex).name, " has no id ", id));
    }
    return row;
}

bool BinLoader::IsIdExist(int32_t tableIndex, int32_t id) const
{
    return GetIdIndex(tableIndex, id) >= 0;
}

int32_t BinLoader::FindTextId(int32_t tableIndex, std::string_view id) const
{
    // Only global_setting and panel have this index; for other tables it is empty and the answer
    // is -1.
    const auto& rows = GetTable(tableIndex).textIds;
    const auto found = rows.find(std::string(id));
    return found != rows.end() ? found->second : -1;
}

int32_t BinLoader::StringIdToIndex(std::string_view id, int32_t tableIndex) const
{
    const int32_t row = FindTextId(tableIndex, id);
    if (row < 0)
    {
        throw TableError(Engine::Concat("the table ", GetTable(tableIndex).name, " has no id ", id));
    }
    return row;
}

bool BinLoader::IsGlobalSettingsIdExist(std::string_view id) const
{
    // The ConfigTable is looked up once and kept, but its index is read at each call, since a
    // later load changes it.
    static const ConfigTable& settings = ConfigTable::Get("global_setting");
    return settings.index >= 0 && FindTextId(settings.index, id) >= 0;
}

float BinLoader::GetGlobalSettingValueById(std::string_view id) const
{
    static const ConfigTable& settings = ConfigTable::Get("global_setting");
    static const ConfigColumn& value = settings.GetColumn("value");
    // Checked first so that the message names the setting that was wanted, and not just a bad
    // table number.
    if (settings.index < 0)
    {
        throw TableError(Engine::Concat("no table global_setting is loaded to read ", id, " from"));
    }
    return GetFloatField(settings.index, StringIdToIndex(id, settings.index), value.position);
}

int32_t BinLoader::GetIntField(int32_t tableIndex, int32_t itemIndex, int32_t field) const
{
    // The four bytes are taken as an integer whatever the tag says, so the column has to hold
    // integers.
    return LoadAt<int32_t>(GetCell(tableIndex, itemIndex, field, numberSize) + sizeof(uint16_t));
}

float BinLoader::GetFloatField(int32_t tableIndex, int32_t itemIndex, int32_t field) const
{
    const uint8_t* cell = GetCell(tableIndex, itemIndex, field, numberSize);
    const auto tag = LoadAt<uint16_t>(cell);
    // An integer cell is converted, which rounds above 2^24: 16777217 becomes 16777216.
    // GetDoubleField keeps such a number exact. In both, a cell with another tag counts as 0.
    return tag == floatTag ? LoadAt<float>(cell + sizeof(tag))
           : tag == intTag ? static_cast<float>(LoadAt<int32_t>(cell + sizeof(tag)))
                           : 0.0f;
}

double BinLoader::GetDoubleField(int32_t tableIndex, int32_t itemIndex, int32_t field) const
{
    const uint8_t* cell = GetCell(tableIndex, itemIndex, field, numberSize);
    const auto tag = LoadAt<uint16_t>(cell);
    return tag == floatTag ? Engine::ThroughText(LoadAt<float>(cell + sizeof(tag)))
           : tag == intTag ? LoadAt<int32_t>(cell + sizeof(tag))
                           : 0.0;
}

BinLoader::LMString BinLoader::GetLMStringField(int32_t tableIndex, int32_t itemIndex, int32_t field) const
{
    // This is only a reference into the text of the table's file. GetString has to be given a
    // table of the same file, or it reads other characters. The same goes for the arrays and
    // objects below.
    return LoadAt<LMString>(GetCell(tableIndex, itemIndex, field, sizeof(LMString)));
}

BinLoader::LMPolyArray BinLoader::GetLMPolyArrayField(int32_t tableIndex, int32_t itemIndex,
                                                      int32_t field) const
{
    return LoadAt<LMPolyArray>(GetCell(tableIndex, itemIndex, field, sizeof(LMPolyArray)));
}

BinLoader::LMPolyArray2D BinLoader::GetLMPolyArray2DField(int32_t tableIndex, int32_t itemIndex,
                                                          int32_t field) const
{
    return LoadAt<LMPolyArray2D>(GetCell(tableIndex, itemIndex, field, sizeof(LMPolyArray2D)));
}

BinLoader::LMPolyObject BinLoader::GetLMPolyObjectField(int32_t tableIndex, int32_t itemIndex,
                                                        int32_t field) const
{
    return LoadAt<LMPolyObject>(GetCell(tableIndex, itemIndex, field, sizeof(LMPolyObject)));
}

std::string BinLoader::GetString(LMString text, int32_t tableIndex) const
{
    return GetSupport(tableIndex).TextAt(text);
}

std::vector<int32_t> BinLoader::GetIntArray1D(LMPolyArray array, int32_t tableIndex) const
{
    // Takes i whatever the tag is, whereas GetIntObject gives 0 for a value that is not tagged as
    // a whole number.
    return GetSupport(tableIndex)
        .List<int32_t>(array, [](const Support&, LMPolyValue value) { return value.i; });
}

std::vector<float> BinLoader::GetFloatArray1D(LMPolyArray array, int32_t tableIndex) const
{
    return GetSupport(tableIndex)
        .List<float>(array, [](const Support& file, LMPolyValue value)
                     { return static_cast<float>(file.NumberInList(value)); });
}

std::vector<double> BinLoader::GetDoubleArray1D(LMPolyArray array, int32_t tableIndex) const
{
    return GetSupport(tableIndex)
        .List<double>(array, [](const Support& file, LMPolyValue value) { return file.NumberInList(value); });
}

std::vector<std::string> BinLoader::GetStringArray1D(LMPolyArray array, int32_t tableIndex) const
{
    return GetSupport(tableIndex)
        .List<std::string>(array,
                           [](const Support& file, LMPolyValue value) { return file.TextInList(value); });
}

BinLoader::LMPolyArray BinLoader::GetPolyArray1D(LMPolyArray2D array, int32_t offset,
                                                 int32_t tableIndex) const
{
    // An offset outside of the outer array gives a value-initialised row; an exception comes only
    // when the row's place lies outside of the file's arrays. With a head index of 10, offset 2 is
    // entry 12.
    if (offset < 0 || offset >= array.length)
    {
        return {};
    }
    return At(GetSupport(tableIndex).arrays, int64_t(array.headIndex) + offset, "rows");
}

BinLoader::Pairs<int32_t> BinLoader::GetIntObject(LMPolyObject object, int32_t tableIndex) const
{
    return GetSupport(tableIndex)
        .Map<int32_t>(object,
                      [](const Support&, LMPolyValue value) { return value.t == wholeNumber ? value.i : 0; });
}

BinLoader::Pairs<float> BinLoader::GetFloatObject(LMPolyObject object, int32_t tableIndex) const
{
    return GetSupport(tableIndex)
        .Map<float>(object, [](const Support& file, LMPolyValue value)
                    { return static_cast<float>(file.NumberInMap(value)); });
}

BinLoader::Pairs<double> BinLoader::GetDoubleObject(LMPolyObject object, int32_t tableIndex) const
{
    return GetSupport(tableIndex)
        .Map<double>(object, [](const Support& file, LMPolyValue value) { return file.NumberInMap(value); });
}

BinLoader::Pairs<std::string> BinLoader::GetStringObject(LMPolyObject object, int32_t tableIndex) const
{
    return GetSupport(tableIndex)
        .Map<std::string>(object,
                          [](const Support& file, LMPolyValue value) {
                              // Only text is taken over. A number gives an empty string here,
                              // while TextInList would write it out.
                              return value.t >= 0 ? file.TextAt({value.t, value.i}) : "";
                          });
}

} // namespace Client
