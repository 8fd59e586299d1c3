/*
 * Loads JSON tables on demand, keeps them by name and answers queries that walk into them.
 * GetConfigByName splits the query at "&", has Read fetch the table on its first use and then
 * follows the remaining parts as keys. Tables from the folder pass through ConvertJson first, so
 * that their rows can be found by id.
 */
#include "client/config/JsonLoader.h"

#include "client/base/DiskManager.h"
#include "client/base/lmDebug.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "engine/io/TextAsset.h"
#include "engine/scene/AssetSource.h"

namespace Client
{

using Engine::Json;

namespace
{

/// Null when the text is no JSON.
Json Parse(const std::string& name, std::string_view text)
{
    std::string fault;
    const auto json = Json::Parse(text, &fault);
    if (!json)
    {
        lmDebug::LogError(Engine::Concat("Config named \"", name, "\" is damaged: ", fault));
    }
    return json.value_or(nullptr);
}

} // namespace

JsonLoader& JsonLoader::GetInstance()
{
    static JsonLoader instance;
    return instance;
}

Json JsonLoader::Read(const std::string& name)
{
    // These two come from the assets and are returned as parsed, without ConvertJson. If the asset
    // is missing, the folder is not tried.
    if (name == "audio" || name == "skill_resource_table")
    {
        if (const auto asset = Engine::AssetSource::Find<Engine::TextAsset>("Config/" + name))
        {
            return Parse(name, asset->GetText());
        }
    }
    // The name may come from a script: it must not lead out of the folder.
    else if (name.find_first_of("/\\") == std::string::npos)
    {
        if (const auto text = Engine::Files::Read(DiskManager::GetConfigPath() / (name + ".json")))
        {
            const Json file = Parse(name, *text);
            // The rows are under "content". A damaged file stays null, so that it is not stored as
            // a table.
            return file.IsNull() ? file : ConvertJson(file["content"]);
        }
    }
    lmDebug::LogError(Engine::Concat("Config named \"", name, "\" is not exist !!!"));
    return nullptr;
}

Json JsonLoader::GetConfigByName(std::string_view query)
{
    const auto parts = Engine::Split(query, '&');
    auto table = tables.find(parts[0]);
    if (table == tables.end())
    {
        const Json read = Read(parts[0]);
        if (read.IsNull())
        {
            return read; // the next call tries again
        }
        table = tables.emplace(parts[0], read).first;
    }
    Json value = table->second;
    for (size_t i = 1; i < parts.size(); ++i)
    {
        // Once a step meets something that is no object, the value is null and stays null for the
        // remaining parts.
        value = value.IsObject() ? value[parts[i]] : Json();
    }
    return value;
}

Json JsonLoader::ConvertJson(Json table)
{
    if (table.Size() == 0)
    {
        if (table.IsArray() || table.GetKind() == Json::Kind::Empty)
        {
            table.Assign(Json::Object());
        }
        return table.IsObject() ? table : Json::Object();
    }
    // [["id","name"],[1001,"x"]] becomes {"1001":{"id":1001,"name":"x"}}, so the parts "1001" and
    // "name" lead to "x". The first column serves as key and also stays in the row.
    Json rows = Json::Object();
    const Json header = table.At(0);
    for (size_t i = 1; i < table.Size(); ++i)
    {
        const Json cells = table.At(i);
        Json row = Json::Object();
        for (size_t column = 0; column < header.Size(); ++column)
        {
            row.Set(header.At(column).ToText(), cells.At(column));
        }
        rows.Set(cells.At(0).ToText(), row);
    }
    return rows;
}

} // namespace Client

DESCRIBE(Client::JsonLoader)
{
    Static(
        "GetInstance", +[] { return &Self::GetInstance(); });
    Method("GetConfigByName", &Self::GetConfigByName);
    Method(
        "ConvertJson", +[](Self&, const Engine::Json& table) { return Self::ConvertJson(table); });
}
