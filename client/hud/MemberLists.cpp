/*
 * Fills the team frame of the battle panel with lists of fighters, or with single buttons for
 * friends who join. Configure empties the frame and picks the filling by the battle's terms; where
 * the battle can be joined it adds nothing, and Insert brings the buttons. The filling itself
 * happens in functions given to LoadPart, which get the template and read the fighters at that
 * time. What they make is kept in lists and buttons, through which Refresh and Clear reach it.
 * Show, Hide and Place deal with the frame as a whole.
 */
#include "client/hud/MemberLists.h"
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

namespace Client
{

using TavGamePlay::ActorList;
using TavGamePlay::Fighters;

namespace
{

constexpr const char* ListPath = "TavPrefabs/UI/BattleUI/MemberList_3.prefab";
constexpr const char* ButtonPath = "TavPrefabs/UI/BattleUI/MemberButton.prefab";

} // namespace

void MemberLists::Configure()
{
    panel.MembersContainer->SetAlpha(0);
    isShown = false;
    Clear();
    if (panel.GetTerms().CanBeJoined())
    {
        return;
    }
    if (panel.GetTerms().type == TavGamePlay::BattleTypes::MPVE)
    {
        FillOtherPlayers();
        UIManager::ShowTipPanel("TeamChatPanel");
    }
    else if (panel.GetTerms().ShowsOwnTeam())
    {
        FillOwnTeam();
    }
}

void MemberLists::RefreshOwnTeam()
{
    if (panel.GetTerms().ShowsOwnTeam())
    {
        // Without this the new lists would stand beside the old ones.
        Clear();
        FillOwnTeam();
    }
}

void MemberLists::FillOwnTeam()
{
    const auto fill = [this](const Engine::Template& source)
    {
        const auto& fighters = Fighters::Of(panel.GetBattle());
        // A copy, so that sorting leaves the order in the fight alone.
        ActorList own = fighters.players;
        // An empty place counts as 0, so it comes before positive ids: 7, none and 3 become none,
        // 3 and 7.
        const auto getId = [](const auto& actor) { return actor ? actor->ActorId : 0; };
        std::ranges::stable_sort(own, {}, getId); // as they were chosen, wherever they stand by now
        Add(source, *panel.MemberGrid2, own, Services::player->GetName());
        Add(source, *panel.MemberGrid2, fighters.allies, "NPC");
        panel.MemberGrid2->repositionNow = true;
    };
    panel.LoadPart(ListPath, fill);
}

void MemberLists::FillOtherPlayers()
{
    const auto fill = [this](const Engine::Template& source)
    {
        const auto& fighters = Fighters::Of(panel.GetBattle());
        std::vector<std::pair<int, ActorList>> players; // by team number
        for (const auto& actor : fighters.allies)
        {
            const int number = actor ? Services::serverBattleManager->GetTeamNumber(*actor) : 0;
            // Allies without a team number belong to no player and get no list.
            if (number != 0)
            {
                GetOrAdd(players, number).push_back(actor);
            }
        }
        // The player himself is not counted here: 14 others make 15 lists with his own. Up to 3
        // others, so four lists, go into the first grid, and 4 to 13 into the middle one, unless
        // it is an alliance team.
        const bool isCrowd =
            players.size() > 13 || panel.GetTerms().Is(TavGamePlay::BattleModules::MPVE_Alliance_Team);
        Engine::Grid& grid = isCrowd              ? *panel.MemberGrid15
                             : players.size() > 3 ? *panel.MemberGrid5
                                                  : *panel.MemberGrid2;
        // The player's own list is added before those of the others.
        Add(source, grid, fighters.players, Services::player->GetName());
        for (const auto& [number, actors] : players)
        {
            Add(source, grid, actors, Services::serverBattleManager->GetPlayerName(number));
        }
        grid.repositionNow = true;
    };
    panel.LoadPart(ListPath, fill);
}

void MemberLists::Add(const Engine::Template& source, Engine::Grid& grid, const ActorList& actors,
                      const std::string& name)
{
    // Nobody to show means no list, not an empty one under a name.
    if (!actors.empty())
    {
        Engine::Node& made = source.Instantiate(&grid.GetNode());
        HudEffects::PutInto(made, grid.GetNode());
        lists.emplace_back(made.Get<MemberButtonList>());
        lists.back()->InitData(actors, name, panel.GetTerms().GetLevel().MapType);
    }
}

// Sorts a copy by job, the highest number first; equal jobs keep their order, and places without a
// hero count as 0. The copy goes into the callback, as the caller's list may have changed or gone
// by the time it runs.
void MemberLists::Insert(const ActorList& actors)
{
    ActorList sorted = actors;
    const auto getJob = [](const auto& actor)
    { return actor && actor->Hero ? actor->Hero->CharacterItem->JobType : 0; };
    std::ranges::stable_sort(sorted, std::greater(), getJob);
    const auto fill = [this, sorted](const Engine::Template& source)
    {
        // Laid out for the small lists of many players; single buttons are as large as a thumb.
        Engine::Grid& grid = *panel.MemberGrid15;
        grid.GetNode().SetLocalScale(Engine::Vector3(1));
        grid.cellHeight = 76;
        // Checked against the buttons at the time of filling, which also catches a fighter who is
        // in the list twice, since each new button is entered at once.
        const auto isThere = [this](const auto& actor)
        {
            return actor && std::ranges::any_of(buttons, [&actor](const auto& button)
                                                { return button->IsOf(*actor); });
        };
        for (const auto& actor : sorted)
        {
            if (isThere(actor)) // since an earlier friend came
            {
                continue;
            }
            Engine::Node& made = source.Instantiate(&grid.GetNode());
            HudEffects::PutInto(made, grid.GetNode());
            buttons.emplace_back(made.Get<MemberButton>());
            buttons.back()->InitData(actor.Get());
        }
        grid.repositionNow = true;
    };
    panel.LoadPart(ButtonPath, fill);
}

void MemberLists::Refresh()
{
    for (const auto& list : lists)
    {
        list->RefreshState();
    }
    for (const auto& button : buttons)
    {
        button->RefreshState();
    }
}

void MemberLists::Clear()
{
    // The nodes are destroyed before the vectors are emptied, because afterwards nothing here
    // could find them.
    for (const auto& list : lists)
    {
        list->GetNode().Destroy();
    }
    for (const auto& button : buttons)
    {
        button->GetNode().Destroy();
    }
    lists.clear();
    buttons.clear();
}

void MemberLists::Show(float seconds)
{
    // A fade starts from alpha 0, so a repeated call must not begin another, or the frame would
    // blink. A refused call leaves isShown false, and a later one can still succeed.
    if (!isShown && BattleMainUI::CanShowTeamFrame())
    {
        isShown = true;
        HudEffects::FadeIn(*panel.MembersContainer, seconds);
    }
}

void MemberLists::Hide()
{
    // Only the first call after Show does anything.
    if (std::exchange(isShown, false))
    {
        HudEffects::Hide(*panel.MembersContainer);
    }
}

void MemberLists::Place() const
{
    constexpr float gap = 60;
    const Engine::Node& goals = panel.StarRuleContainer->GetNode();
    // Puts the lists 60 below the lower edge of the goals, but never above 0: an edge at -100
    // gives -160, while one at 90 gives 30 and so 0. Without goals they stand at 0.
    const float top =
        panel.goals.IsEmpty()
            ? 0
            : Engine::Widget::MeasureBounds(panel.MembersContainer->GetNode(), goals).min.y - gap;
    // All three are moved, whichever is in use.
    for (const auto& grid : {panel.MemberGrid2, panel.MemberGrid5, panel.MemberGrid15})
    {
        grid->GetNode().SetLocalPosition({0, std::min(top, 0.0f), 0});
    }
}

} // namespace Client
