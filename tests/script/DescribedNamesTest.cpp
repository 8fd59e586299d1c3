/*
 * Looks for described names that mean the same thing within one class. Both tests feed Twins with
 * names and what they stand for: the numbers of enumerators in the first, the bytes of thunks in
 * the second. Twins keeps the first name for each meaning and notes each later one, and the tests
 * compare these notes with the pairs that are allowed.
 */
#include "client/script/LuaBinder.h"
#include "engine/core/Class.h"
#include "engine/core/Text.h"

#include <gmock/gmock.h>

namespace
{

using Engine::Class;
using Engine::Thunk;

/// Two names for one thing are more often a slip than meant. Those that are meant stand in a list.
template <class Key> class Twins
{
public:
    void Add(const Class& type, const std::string& name, const Key& meaning)
    {
        // The class is part of the key, so equal meanings in two classes are no twins.
        const auto [first, isNew] = names.emplace(std::pair(&type, meaning), name);
        if (!isNew)
        {
            // Later names are paired with the first one: A, B and C for one meaning give "A B" and
            // "A C", but not "B C".
            found.push_back(Engine::Concat(type.GetName(), ": ", first->second, " ", name));
        }
    }
    const std::vector<std::string>& Find() const { return found; }
    // Counts the different meanings, not the names.
    size_t Count() const { return names.size(); }

private:
    std::map<std::pair<const Class*, Key>, std::string> names;
    std::vector<std::string> found;
};

TEST(DescribedNames, OfAnEnumerationHaveAValueEach)
{
    Twins<int> values;
    for (const Class* type : Class::All())
    {
        for (const auto& [name, value] : type->GetEnumerators())
        {
            values.Add(*type, name, value);
        }
    }
    EXPECT_THAT(values.Find(), testing::UnorderedElementsAre());
    EXPECT_GT(values.Count(), 500u);
}

TEST(DescribedNames, ThatScriptsUseStandForAFunctionOrAValueEach)
{
    // Two names are twins if their thunks have the same bytes. The size is given because a zero
    // byte would otherwise end the string.
    const auto bytesOf = [](const Thunk& thunk)
    { return std::string(reinterpret_cast<const char*>(&thunk), sizeof(thunk)); };
    // A set, because a class that scripts know under two paths would otherwise be added twice, and
    // each of its names would be reported as its own twin.
    std::set<const Class*> types;
    for (const auto& name : Client::LuaBinder::GetClasses())
    {
        types.insert(name.type);
    }
    // Entries without a class are possible, and the loop below follows each pointer.
    types.erase(nullptr);
    Twins<std::string> meanings;
    for (const Class* type : types)
    {
        for (const Class::Callable& function : type->GetFunctions())
        {
            meanings.Add(*type, function.name, bytesOf(function.thunk));
        }
        for (const Class::Member& member : type->GetMembers())
        {
            // The getter alone decides: members that read through the same one are twins, whatever
            // their setters do.
            meanings.Add(*type, member.name, bytesOf(member.get));
        }
        for (const Class::EventMember& event : type->GetEvents())
        {
            meanings.Add(*type, event.name, bytesOf(event.add));
        }
    }
    // The name that was added first stands first, functions before members before events. Changing
    // the order in which names are described can therefore change an entry.
    const auto meant = {
        "Client.CtrlUtilities: ByteArrayToString StringToByteArray",
        "Client.NetWorkConnection: CopyLanguageToPersistentPath ExtractStaticConfigs",
        "Client.PoolManager: LoadAudioClipById PreLoadBattleAudio",
        "Client.ScrollViewScissor: Scissor StartScissor",
        "Client.UIManager: ShowDock HideDock",
        "Engine.Json: get_Item Get",
        "Engine.LiveList: __len Count",
        "Engine.LiveMap: __len Count",
        "Engine.LiveMap: set_Item Add",
        "Engine.Sprite: type spriteType",
        "TavGamePlay.Actor: SetProgressValue SetHpProgressValue",
        "TavGamePlay.ClientBattleManager: ReadyToSetPlayerToNextBattle TeacherModeSetPlayerToNextBattle",
        "TavGamePlay.HeroStatusInfoBar: SetSheildProgressValue RefreshHPProgressUI",
        "TavNotification.EventData: set_Item Add",
        "TavRender.LumoplayRenderMasterControlAgent: ToggleToneMappingInFinalCompose ToggleARCamera",
        "TavRender.LumoplayRenderMasterControlAgent: ToggleToneMappingInFinalCompose ToggleAux1Layer",
        "TavRender.LumoplayRenderMasterControlAgent: ToggleToneMappingInFinalCompose ToggleAux2Layer",
        "TavRender.LumoplayRenderMasterControlAgent: ToggleToneMappingInFinalCompose ToggleCustomShadowMap",
        "UILuaToCoreUtility.UILua2CoreUtil: PushControl PushControlByControlState",
    };
    // An entry whose names have come to differ fails the test as well, and must leave the list.
    EXPECT_THAT(meanings.Find(), testing::UnorderedElementsAreArray(meant));
    EXPECT_GT(meanings.Count(), 3000u);
}

} // namespace
