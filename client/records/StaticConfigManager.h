#pragma once

#include "engine/core/Describe.h"

#define GETTER(NAME, SPACE, RECORD)                                                                          \
    namespace SPACE                                                                                          \
    {                                                                                                        \
    struct RECORD;                                                                                           \
    }
#include "client/records/Getters.inc"
#undef GETTER

namespace Client
{

class RecordType;
struct PanelItem;
struct Record;

/// The registry of typed configuration records: one getter for each type, by the record's id. A record is
/// read on its first request and kept until InitConfigData(); whoever holds one then keeps the old one. An id
/// that the table lacks throws TableError on every request.
///
///     const auto skill = StaticConfigManager::GetInstance().GetSkillItemByItemID(id);
class StaticConfigManager : public Engine::Object
{
public:
    /// The first call checks the columns that the records name; std::logic_error tells which are wrong.
    static StaticConfigManager& GetInstance();

#define GETTER(NAME, SPACE, RECORD) std::shared_ptr<const SPACE::RECORD> NAME(int itemId);
#include "client/records/Getters.inc"
#undef GETTER
    std::shared_ptr<const PanelItem> GetPanelItemByName(const std::string& name);

    /// For callers whom an id that this build doesn't know costs what it names, and nothing else: null, and
    /// the log tells of it once.
    ///
    ///     if (const auto buff = records.Find(&StaticConfigManager::GetBuffItemByItemID, id))
    template <class T>
    std::shared_ptr<const T> Find(std::shared_ptr<const T> (StaticConfigManager::*get)(int), int itemId)
    {
        try
        {
            return (this->*get)(itemId);
        }
        catch (const std::exception& error)
        {
            TellOnce(error.what());
            return nullptr;
        }
    }

    /// The same of what an account has chosen: 0 where it hasn't.
    template <class T>
    std::shared_ptr<const T> FindChosen(std::shared_ptr<const T> (StaticConfigManager::*get)(int), int itemId)
    {
        return itemId != 0 ? Find(get, itemId) : nullptr;
    }

    /// Of something in the tables that costs only itself.
    void TellOnce(const std::string& error);

    /// Forgets all records, so that the next requests read the tables anew.
    void InitConfigData();

private:
    DESCRIBED;
    StaticConfigManager();

    std::shared_ptr<const Record> Get(size_t getter, int itemId);

    template <class Key> using Cache = std::unordered_map<Key, std::shared_ptr<const Record>>;

    std::vector<Cache<int>> records; // by getter
    Cache<std::string> panels;
    std::set<std::string> told; // what could not be read
};

} // namespace Client
