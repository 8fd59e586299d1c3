/*
 * Reads configuration records on request, caches them and hands them out. Getters.inc is expanded
 * several times with different GETTER macros, to make the Getter index, the type list, the
 * registrations and the getters themselves; their common order is what ties an index to its type.
 * A getter calls Get() with its index, which looks in that type's cache and otherwise has the
 * RecordType read the table. Reading a record may come back here for others, as SkillItem does for
 * its effects and buffs.
 */
#include "engine/core/Precompiled.h" // not as it is precompiled: the optimiser does less here

#include "client/records/StaticConfigManager.h"

#include "client/records/ActivityRecords.h"
#include "client/records/AllianceRecords.h"
#include "client/records/ArtifactRecords.h"
#include "client/records/BonusRecords.h"
#include "client/records/ChallengeRecords.h"
#include "client/records/EquipmentRecords.h"
#include "client/records/FunctionRecords.h"
#include "client/records/HeroRecords.h"
#include "client/records/InstanceRecords.h"
#include "client/records/ItemRecords.h"
#include "client/records/LevelRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/MapRecords.h"
#include "client/records/PlayerRecords.h"
#include "client/records/RecordFields.h"
#include "client/records/RecordType.h"
#include "client/records/RewardRecords.h"
#include "client/records/ShopRecords.h"
#include "client/records/SkillItem.h"
#include "client/records/SkillRecords.h"
#include "client/records/TaskRecords.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace Client
{

namespace
{

// An entry's value is its place in RecordType::All() and, below GetterCount, in the caches.
enum Getter : size_t
{
#define GETTER(NAME, SPACE, RECORD) NAME,
#include "client/records/Getters.inc"
#undef GETTER
    GetterCount,
    // No getter by id hands these out.
    OfPanel = GetterCount,
    OfTalentLevel
};

// With the index as a template argument, each type gets a plain function whose address the
// registration can hold.
template <size_t index> void Describe(Engine::Class& description)
{
    RecordType::All()[index].Describe(description);
}

template <class T, size_t index> Engine::Class::Registration Register(const char* name)
{
    return Engine::Class::Registration({name, &typeid(T), nullptr, &Describe<index>, nullptr, nullptr});
}

const Engine::Class::Registration registrations[] = {
#define GETTER(NAME, SPACE, RECORD) Register<SPACE::RECORD, NAME>(#SPACE "::" #RECORD),
#include "client/records/Getters.inc"
#undef GETTER
    Register<PanelItem, OfPanel>("Client::PanelItem"),
    Register<TalentLevelItem, OfTalentLevel>("Client::TalentLevelItem")};

} // namespace

// The order has to match Getter: the lines of Getters.inc first, then PanelItem and
// TalentLevelItem. With 3 getters, PanelItem is entry 3 and TalentLevelItem entry 4. A mismatch
// would make the static casts in the getters treat a record as the wrong type.
const std::vector<RecordType>& RecordType::All()
{
    static const std::vector<RecordType> types{
#define GETTER(NAME, SPACE, RECORD) RecordType::Of<SPACE::RECORD>(#SPACE "::" #RECORD),
#include "client/records/Getters.inc"
#undef GETTER
        RecordType::Of<PanelItem>("Client::PanelItem"),
        RecordType::Of<TalentLevelItem>("Client::TalentLevelItem")};
    return types;
}

// Caches exist only for types with a getter by id, so Get() must not be called with OfPanel or
// OfTalentLevel. The errors of all types are gathered before the throw, one to a line, so that one
// start shows them all.
StaticConfigManager::StaticConfigManager() : records(GetterCount)
{
    std::string errors;
    for (const RecordType& type : RecordType::All())
    {
        for (const std::string& error : type.Check().errors)
        {
            errors += (errors.empty() ? "" : "\n") + error;
        }
    }
    if (!errors.empty())
    {
        throw std::logic_error(errors);
    }
}

StaticConfigManager& StaticConfigManager::GetInstance()
{
    // If the constructor throws, the instance isn't made and the next call checks everything
    // again.
    static StaticConfigManager instance;
    return instance;
}

#define GETTER(NAME, SPACE, RECORD)                                                                          \
    std::shared_ptr<const SPACE::RECORD> StaticConfigManager::NAME(int itemId)                               \
    {                                                                                                        \
        return std::static_pointer_cast<const SPACE::RECORD>(Get(Getter::NAME, itemId));                     \
    }
#include "client/records/Getters.inc"
#undef GETTER

std::shared_ptr<const PanelItem> StaticConfigManager::GetPanelItemByName(const std::string& name)
{
    auto found = panels.find(name);
    if (found == panels.end())
    {
        found = panels.emplace(name, RecordType::All()[OfPanel].Read(name)).first;
    }
    return std::static_pointer_cast<const PanelItem>(found->second);
}

void StaticConfigManager::InitConfigData()
{
    for (auto& cache : records)
    {
        cache.clear();
    }
    panels.clear();
    // Errors met before are forgotten as well, so that one still present after a reload is logged
    // again.
    told.clear();
}

void StaticConfigManager::TellOnce(const std::string& error)
{
    if (told.insert(error).second)
    {
        Engine::Log::Error(Engine::Concat("left out: ", error));
    }
}

std::shared_ptr<const Record> StaticConfigManager::Get(size_t getter, int itemId)
{
    if (const auto found = records[getter].find(itemId); found != records[getter].end())
    {
        return found->second;
    }
    // Reading one record may ask for others: the cache changes meanwhile.
    auto record = RecordType::All()[getter].Read(itemId);
    // Looks the cache up afresh after the read. If nested reads have already stored this id,
    // emplace() keeps that record and returns it, so later callers share one.
    return records[getter].emplace(itemId, std::move(record)).first->second;
}

} // namespace Client

DESCRIBE(Client::StaticConfigManager)
{
    Static("GetInstance", &Self::GetInstance);
    Method("InitConfigData", &Self::InitConfigData);
    Method("GetPanelItemByName", &Self::GetPanelItemByName);
    // All others alike, so that they need not be compiled one by one.
    const auto add = [this](const char* name, size_t getter)
    {
        // The lambda captures nothing and the + makes it a plain function pointer; the index
        // travels in the thunk, so one body serves each getter by id.
        const auto call =
            +[](const Engine::Thunk& thunk, void* self, std::span<const Engine::Value> arguments) {
                return Engine::ToValue(
                    static_cast<Self*>(self)->Get(thunk.Target<size_t>(), arguments[0].AsInt()));
            };
        description.Add(Engine::Class::Callable{Engine::Thunk::Of(call, getter),
                                                &Engine::TypeOf<std::shared_ptr<const Client::Record>>(),
                                                {&Engine::TypeOf<int>()},
                                                name});
    };
#define GETTER(NAME, SPACE, RECORD) add(#NAME, Client::Getter::NAME);
#include "client/records/Getters.inc"
#undef GETTER
}
