#pragma once

#include "engine/core/Ref.h"

namespace Engine
{
class Toggle;
}

namespace Client
{

class BattleMainUI;

/// How fast a fight goes by, and whether the heroes choose their skills themselves.
class FightControls
{
public:
    explicit FightControls(BattleMainUI& panel) : panel(panel) {}

    void Configure();
    /// Where the player has the choice.
    void Show();
    void ChooseNextSpeed();
    void TakeAutomatic();

private:
    void ShowSpeed() const;

    BattleMainUI& panel;
    Engine::Link<Engine::Toggle> automatic;
};

} // namespace Client
