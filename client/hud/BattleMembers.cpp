/*
 * Fills the battle panel with entries for the fighters, grouped by player, and destroys them
 * again. ConfigMembers clears first and then picks by the battle's terms: the player's own team
 * with the NPC allies, the allies split up by team number, or nothing. The entries are made in
 * callbacks handed to LoadPart, so a caller must not count on them being there when the
 * configuring call returns. memberLists and memberButtons hold whatever has been made, and
 * refreshing and clearing work through these two alone.
 */
#include "client/actors/Actor.h"
#include "client/base/Services.h"
#include "client/battle/Fighters.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Hero.h"
#include "client/hud/BattleMainUI.h"
#include "client/hud/HudEffects.h"
#include "client/hud/MemberButton.h"
#include "client/hud/MemberButtonList.h"
#include "client/playerdata/Player.h"
#include "client/records/HeroRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/ui/panels/UIManager.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"
#include "engine/widgets/Grid.h"
#include "engine/widgets/Widget.h"

/// Who fights along, by player.
namespace Client
{

using TavGamePlay::ActorList;
using TavGamePlay::BattleModules;
using TavGamePlay::BattleTypes;
using TavGamePlay::Fighters;

namespace
{

constexpr const char* ListPath = "TavPrefabs/UI/BattleUI/MemberList_3.prefab";
constexpr const char* ButtonPath = "TavPrefabs/UI/BattleUI/MemberButton.prefab";

} // namespace

// A battle that matches no branch is left with no entries and an alpha of 0, which isn't raised
// again here. The alliance boss is tested before the type, so such a battle gets no lists even if
// its type is MPVE.
void BattleMainUI::ConfigMembers()
{
    MembersContainer->SetAlpha(0);
    ClearMembers();
    if (BattleTerms::Of(GetBattle()).Is(BattleModules::MPVE_ALLIANCEBOSS))
    {
        return;
    }
    if (BattleTerms::Of(GetBattle()).type == BattleTypes::MPVE)
    {
        ConfigAllianceMembers();
        UIManager::ShowTipPanel("TeamChatPanel");
    }
    else if (HasPlayerMembers())
    {
        ConfigPlayerMembers();
    }
}

bool BattleMainUI::HasPlayerMembers() const
{
    return BattleTerms::Of(GetBattle())
        .Is(BattleModules::PVE_ProfessionChallenge, BattleModules::PVE_ENDLESS_CHALLENGE);
}

void BattleMainUI::ConfigPlayerMembers()
{
    ClearMembers();
    // The fighters are read when the template has come, not when it is asked for, so the lists
    // show who is in the battle by then. The bare this relies on LoadPart dropping the call when
    // the panel is gone.
    const auto fill = [this](const Engine::Template& source)
    {
        AddMemberList(source, *MemberGrid2, Fighters::Of(GetBattle()).players, Services::player->GetName());
        AddMemberList(source, *MemberGrid2, Fighters::Of(GetBattle()).allies, "NPC");
        MemberGrid2->repositionNow = true;
    };
    LoadPart(ListPath, fill);
}

void BattleMainUI::ConfigAllianceMembers()
{
    const auto fill = [this](const Engine::Template& source)
    {
        std::vector<std::pair<int, ActorList>> players; // by team number
        for (const auto& actor : Fighters::Of(GetBattle()).allies)
        {
            // A null actor or a team number of 0 leaves the ally out: it gets no list and doesn't
            // count when the grid is chosen.
            const int number = actor ? Services::serverBattleManager->GetTeamNumber(*actor) : 0;
            if (number != 0)
            {
                GetOrAdd(players, number).push_back(actor);
            }
        }
        // Up to 3 teams of allies go into MemberGrid2, 4 to 13 into MemberGrid5, and 14 or more
        // into MemberGrid15, which MPVE_Alliance_Team takes whatever the number. The player's own
        // list isn't counted, so 3 teams can mean 4 lists in MemberGrid2.
        const bool isCrowd =
            players.size() > 13 || BattleTerms::Of(GetBattle()).Is(BattleModules::MPVE_Alliance_Team);
        Engine::Grid& grid = isCrowd ? *MemberGrid15 : players.size() > 3 ? *MemberGrid5 : *MemberGrid2;
        AddMemberList(source, grid, Fighters::Of(GetBattle()).players, Services::player->GetName());
        for (const auto& [number, actors] : players)
        {
            AddMemberList(source, grid, actors, Services::serverBattleManager->GetPlayerName(number));
        }
        grid.repositionNow = true;
    };
    LoadPart(ListPath, fill);
}

void BattleMainUI::AddMemberList(const Engine::Template& source, Engine::Grid& grid, const ActorList& actors,
                                 const std::string& name)
{
    // An empty group makes no entry, so a battle without allies shows no bare "NPC" heading.
    if (!actors.empty())
    {
        Node& made = source.Instantiate(&grid.GetNode());
        HudEffects::PutInto(made, grid.GetNode());
        memberLists.emplace_back(made.Get<MemberButtonList>());
        memberLists.back()->InitData(actors, name, BattleTerms::Of(GetBattle()).GetLevel().MapType);
    }
}

void BattleMainUI::InsertMemberButtons(const ActorList& actors)
{
    ActorList sorted = actors;
    const auto getJob = [](const auto& actor)
    { return actor && actor->Hero ? actor->Hero->CharacterItem->JobType : 0; };
    // The highest JobType comes first, and a missing actor or hero counts as 0. The sort is
    // stable, so equals keep the order they were given in: 1, 3, none, 3 becomes 3, 3, 1, none.
    std::stable_sort(sorted.begin(), sorted.end(), [&](auto& a, auto& b) { return getJob(a) > getJob(b); });
    // The sorted list is captured by value because the template may come after this method has
    // returned. Buttons are added to those already there; nothing is cleared here.
    const auto fill = [this, sorted](const Engine::Template& source)
    {
        // Laid out for the small lists of many players; single buttons are as large as a thumb.
        MemberGrid15->GetNode().SetLocalScale(Engine::Vector3(1));
        MemberGrid15->cellHeight = 76;
        for (const auto& actor : sorted)
        {
            Node& made = source.Instantiate(&MemberGrid15->GetNode());
            HudEffects::PutInto(made, MemberGrid15->GetNode());
            memberButtons.emplace_back(made.Get<MemberButton>());
            memberButtons.back()->InitData(actor.Get());
        }
        MemberGrid15->repositionNow = true;
    };
    LoadPart(ButtonPath, fill);
}

void BattleMainUI::RefreshMemberButtons()
{
    for (const auto& list : memberLists)
    {
        list->RefreshState();
    }
    for (const auto& button : memberButtons)
    {
        button->RefreshState();
    }
}

void BattleMainUI::ClearMembers()
{
    // The nodes are destroyed while the links still lead to them, and only then are the links
    // dropped. If they were kept, RefreshMemberButtons would go on calling entries that are gone.
    for (const auto& list : memberLists)
    {
        list->GetNode().Destroy();
    }
    for (const auto& button : memberButtons)
    {
        button->GetNode().Destroy();
    }
    memberLists.clear();
    memberButtons.clear();
}

} // namespace Client
