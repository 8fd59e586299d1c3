#pragma once

#include "engine/core/Ref.h"

namespace Engine
{
class Sprite;
}

namespace Client
{

class BattleMainUI;

/// What the level gives its stars for, and which of them the player has by now.
class StarGoals
{
public:
    explicit StarGoals(BattleMainUI& panel) : panel(panel) {}

    void Configure();
    void Refresh();
    /// A story in the middle of a fight hides them.
    void Show();
    void Hide();
    bool IsEmpty() const { return stars.empty(); }

private:
    BattleMainUI& panel;
    std::vector<Engine::Link<Engine::Sprite>> stars;
};

} // namespace Client
