/*
 * Gives names to the list and map instantiations that scripts work with and describes them to the
 * script layer. The aliases in the Collections namespace fix the element types, and the COLLECTION
 * macro then turns an alias into a description with a base type and a default constructor. A
 * container type with no alias and COLLECTION line here gets no description from this code.
 */
#include "client/script/Collections.h"
#include "client/actors/Actor.h"
#include "client/heroes/Skill.h"
#include "client/playerdata/InventoryItem.h"
#include "engine/core/Describe.h"
#include "engine/core/Json.h"
#include "engine/scene/Call.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Label.h"

namespace Collections
{

using IntList = List<int>;
using StringList = List<std::string>;
using NodeList = List<Engine::Ref<Engine::Node>>;
using JsonList = List<Engine::Json>;
using CallList = List<Engine::Call>;
using ActorList = List<Engine::Ref<TavGamePlay::Actor>>;
using IntToInventoryItem = Map<int, std::shared_ptr<Client::InventoryItem>>;
using IntToSkill = Map<int, std::shared_ptr<Client::Skill>>;
using IntToLabel = Map<int, Engine::Ref<Engine::Label>>;
using IntToNode = Map<int, Engine::Ref<Engine::Node>>;
using IntToJson = Map<int, Engine::Json>;
using IntToIntList = Map<int, std::vector<int>>;
using TextToInt = Map<std::string, int>;
using TextToFloat = Map<std::string, float>;

} // namespace Collections

// NAME is pasted behind Collections::, so a new alias has to stand in that namespace. The alias
// also keeps commas out of the macro argument: Map<int, float> written there directly would be
// split in two by the preprocessor.
#define COLLECTION(NAME, BASE)                                                                               \
    DESCRIBE(Collections::NAME, BASE)                                                                        \
    {                                                                                                        \
        Constructor<>();                                                                                     \
    }

// The base has to fit the alias: List types go under Engine::LiveList and Map types under
// Engine::LiveMap.
COLLECTION(IntList, Engine::LiveList)
COLLECTION(StringList, Engine::LiveList)
COLLECTION(NodeList, Engine::LiveList)
COLLECTION(JsonList, Engine::LiveList)
COLLECTION(CallList, Engine::LiveList)
COLLECTION(ActorList, Engine::LiveList)
COLLECTION(IntToInventoryItem, Engine::LiveMap)
COLLECTION(IntToSkill, Engine::LiveMap)
COLLECTION(IntToLabel, Engine::LiveMap)
COLLECTION(IntToNode, Engine::LiveMap)
COLLECTION(IntToJson, Engine::LiveMap)
COLLECTION(IntToIntList, Engine::LiveMap)
COLLECTION(TextToInt, Engine::LiveMap)
COLLECTION(TextToFloat, Engine::LiveMap)
