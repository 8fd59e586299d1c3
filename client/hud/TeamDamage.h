#pragma once

#include "engine/core/Ref.h"

namespace Engine
{
class Label;
}

namespace Client
{

class BattleMainUI;

/// How much the team has hurt a boss of all players, where that is what counts.
class TeamDamage
{
public:
    explicit TeamDamage(BattleMainUI& panel) : panel(panel) {}

    void Configure();
    void Show() const;
    void Refresh() const;

private:
    BattleMainUI& panel;
    Engine::Link<Engine::Label> number;
};

} // namespace Client
