#pragma once

#include "client/battle/ActorList.h"

namespace Engine
{
class Grid;
class Template;
} // namespace Engine

namespace Client
{

class BattleMainUI;
class MemberButton;
class MemberButtonList;

/// Who fights along, by player.
class MemberLists
{
public:
    explicit MemberLists(BattleMainUI& panel) : panel(panel) {}

    void Configure();
    /// Where it is listed.
    void RefreshOwnTeam();
    void Insert(const TavGamePlay::ActorList& actors);
    void Refresh();
    void Clear();
    /// For a player who wants to see them.
    void Show(float seconds);
    void Hide();
    /// Below the goals, where the level has some.
    void Place() const;

private:
    void FillOwnTeam();
    void FillOtherPlayers();
    void Add(const Engine::Template& source, Engine::Grid& grid, const TavGamePlay::ActorList& actors,
             const std::string& name);

    BattleMainUI& panel;
    std::vector<Engine::Link<MemberButtonList>> lists;
    std::vector<Engine::Link<MemberButton>> buttons;
    bool isShown = false;
};

} // namespace Client
