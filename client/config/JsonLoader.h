#pragma once

#include "engine/core/Json.h"
#include "engine/core/Object.h"

namespace Client
{

/// The few configuration tables that are JSON: files of the folder "Configures" and two texts among the
/// assets.
class JsonLoader : public Engine::Object
{
public:
    static JsonLoader& GetInstance();

    /// "god_mode" is a whole table, "god_mode&1001&name" a value in it; null for what is not there. A table
    /// is read once: what comes back is shared by all who ask, and not to be changed.
    Engine::Json GetConfigByName(std::string_view query);
    /// Rows with their column names in row 0 become an object of objects, by the text of each row's first
    /// cell. An empty table becomes an empty object itself.
    static Engine::Json ConvertJson(Engine::Json table);

private:
    static Engine::Json Read(const std::string& name);

    std::unordered_map<std::string, Engine::Json> tables;
};

} // namespace Client
