/*
 * Turns a folder of JSON tables into the client's packed form, loads that through BinLoader and
 * reads the rows by the client's own record types. A row fails here with the exception that the
 * client would get, and its text becomes the log line. Loading has to come first, as both the
 * table lookup and the reading use what BinLoader holds.
 */
#include "tools/tables/RecordCheck.h"
#include "client/config/BinLoader.h"
#include "client/config/ConfigTable.h"
#include "client/records/RecordType.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "tools/tables/ContentTables.h"

#include <unistd.h>

namespace Tools
{

void CheckRecords(const std::filesystem::path& tables)
{
    // The process id keeps two runs at the same time from writing to one path.
    const auto packed =
        std::filesystem::temp_directory_path() / Engine::Concat("packed-tables-", int64_t(getpid()));
    PackTables(tables, packed);
    const bool isLoaded = Client::BinLoader::GetInstance().LoadBinaryFile(packed);
    Engine::Files::Delete(packed);
    Client::StaticConfigManager::GetInstance().InitConfigData();
    std::set<std::string> told; // several records may need what one lacks
    for (const auto& type : Client::RecordType::All())
    {
        const auto* table = type.GetTable() != nullptr ? Client::ConfigTable::Find(type.GetTable()) : nullptr;
        // Rows are read by a number, so a table whose id column holds anything else is left out.
        if (!isLoaded || table == nullptr || table->GetColumn("id").kind != Client::CellKind::Int)
        {
            continue;
        }
        for (const int id : Client::BinLoader::GetInstance().GetIdsOf(type.GetTable()))
        {
            try
            {
                (void)type.Read(id);
            }
            catch (const std::exception& error)
            {
                // Only what follows the last ": " is kept: "A 5: B 7: no row" becomes "no row".
                const std::string what = error.what(); // behind the records that asked for it
                const std::string line = Engine::Concat("tables/", type.GetTable(), ".json: row ", id, ": ",
                                                        what.substr(what.rfind(": ") + 2));
                if (told.insert(line).second)
                {
                    Engine::Log::Error(line);
                }
            }
        }
    }
}

} // namespace Tools
