/*
 * Reads folders of JSON tables and texts, checks them and writes them in the binary form that the
 * client loads. Reading goes through ReadJson and writing through Write, and both throw on
 * failure. PackTables takes the checked rows of ReadTables and gives each table a TablePacker of
 * its own; PackTexts merges the files of a locale with ReadTexts, fills its gaps from en_us and
 * lays it out with PackLocale. Files are written one by one, so a throw leaves the earlier ones in
 * place.
 */
#include "tools/tables/ContentTables.h"

#include "client/base/DiskManager.h"
#include "engine/core/ByteWriter.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "tools/tables/TablePacker.h"

namespace Tools
{

using Engine::Files;
using Engine::Json;

namespace
{

Json ReadJson(const std::filesystem::path& file)
{
    // This stays the message when there is no text to parse; otherwise Parse can put its own here.
    std::string fault = "it cannot be read";
    const auto text = Files::Read(file);
    const auto json = text ? Json::Parse(*text, &fault) : std::nullopt;
    if (!json)
    {
        throw std::runtime_error(Engine::Concat(file.string(), ": ", fault));
    }
    return *json;
}

/// What the program says by itself. It comes with the program, also to games that have other words for it.
constexpr std::string_view ProgramTexts = "program.json";

/// Not the backups and swap files that editors keep beside them.
std::vector<std::filesystem::path> JsonFilesIn(const std::filesystem::path& folder)
{
    auto files = Files::FilesIn(folder);
    std::erase_if(files, [](const auto& file) { return file.extension() != ".json"; });
    return files;
}

void Write(const std::filesystem::path& file, const std::string& data)
{
    if (!Files::Write(file, data))
    {
        throw std::runtime_error(Engine::Concat(file.string(), " cannot be written"));
    }
}

} // namespace

Json ReadTexts(const std::filesystem::path& locale)
{
    Json all = Json::Object();
    std::unordered_map<std::string, std::string> places; // of each key
    auto files = JsonFilesIn(locale);
    // program.json goes last, so that the keys of all other files are in places before it comes.
    // The others keep their order.
    std::ranges::stable_partition(files, [](const auto& file) { return file.filename() != ProgramTexts; });
    for (const auto& file : files)
    {
        for (const auto& [key, text] : ReadJson(file).Members())
        {
            const auto [place, isNew] = places.try_emplace(key, file.filename().string());
            // This must come before the check below, which throws for a key that stands in two
            // files. A key in a.json and b.json throws; one in a.json and program.json keeps the
            // text of a.json.
            if (!isNew && file.filename() == ProgramTexts)
            {
                continue;
            }
            if (!text.IsText() || !isNew)
            {
                throw std::runtime_error(
                    Engine::Concat(file.string(), ": \"", key, "\" ",
                                   isNew ? "is no text" : "stands in " + place->second + ", too"));
            }
            all.Set(key, text);
        }
    }
    return all;
}

TableRows ReadTables(const std::filesystem::path& tables)
{
    TableRows rows;
    for (const auto& file : JsonFilesIn(tables))
    {
        const std::string name = file.stem().string();
        rows[name] = ReadJson(file);
        if (!rows[name].IsArray())
        {
            throw std::runtime_error(Engine::Concat(file.string(), ": a table is a list of rows"));
        }
        // Ids are compared as text, so 7 and "7" clash within a table. RowsById uses the same text
        // as its key and relies on this.
        std::set<std::string> ids;
        for (const Json& row : rows[name].Items())
        {
            if (!row.Has("id") || !ids.insert(row["id"].ToText()).second)
            {
                throw std::runtime_error(
                    Engine::Concat(name, ": each row needs an id of its own: ", row.Write()));
            }
        }
    }
    return rows;
}

std::vector<Json> RowsOf(const TableRows& tables, const std::string& name)
{
    const auto table = tables.find(name);
    return table != tables.end() ? table->second.Items() : std::vector<Json>();
}

std::map<std::string, Json> RowsById(const TableRows& tables, const std::string& name)
{
    std::map<std::string, Json> rows;
    for (const Json& row : RowsOf(tables, name))
    {
        // Of rows with the same id emplace would keep the first; ReadTables lets no such rows
        // through.
        rows.emplace(row["id"].ToText(), row);
    }
    return rows;
}

void PackTables(const std::filesystem::path& tables, const std::filesystem::path& binaries)
{
    TableRows rows = ReadTables(tables);
    // The client counts the rows of some tables before it knows whether there are any.
    for (const auto& table : Client::ConfigTable::All())
    {
        // A table that was read stays as it is; only one that is lacking gets an empty list.
        rows.try_emplace(table.GetName(), Json::Array());
    }
    for (const auto& [name, content] : rows)
    {
        TablePacker packer;
        packer.Add(name, content);
        Write(binaries / (name + Client::DiskManager::BinaryEnding), packer.GetFile());
    }
}

// The number of texts comes first, then the key, position and length of each, and last all texts
// as one string without separators. Positions are right only because the same loop adds them up
// and appends the texts.
std::string PackLocale(const Json& texts)
{
    Engine::ByteWriter file;
    std::string all;
    int32_t position = 0;
    file.Write(static_cast<int32_t>(texts.Size()));
    for (const auto& [key, text] : texts.Members())
    {
        // Counted in UTF-16 units, not in bytes. After "Hi", the text "Née" gets position 2 and
        // length 3, though it takes 4 bytes in UTF-8.
        const auto length = static_cast<int32_t>(Engine::Utf16Length(text.AsText()));
        file.WriteSized(key);
        file.Write(position);
        file.Write(length);
        position += length;
        all += text.AsText();
    }
    file.WriteSized(all);
    return file.GetData();
}

void PackTexts(const std::filesystem::path& texts, const std::filesystem::path& locales)
{
    const Json usual = ReadTexts(texts / "en_us");
    for (const auto& locale : Files::FoldersIn(texts))
    {
        Json all = ReadTexts(locale);
        // Only gaps are filled: a key that the locale has keeps its own text, and one that en_us
        // lacks stays in that locale alone.
        for (const auto& [key, text] : usual.Members())
        {
            if (!all.Has(key)) // better in another language than not at all
            {
                all.Set(key, text);
            }
        }
        Write(locales / (locale.filename().string() + Client::DiskManager::BinaryEnding), PackLocale(all));
    }
}

} // namespace Tools
