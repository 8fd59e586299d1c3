#pragma once

#include "engine/core/Ref.h"

namespace Engine
{
class ProgressBar;
}

namespace Client
{

class BattleMainUI;

/// How far somebody who walks beside the fights has come, and how far behind him the team is.
class EscortProgress
{
public:
    explicit EscortProgress(BattleMainUI& panel) : panel(panel) {}

    void Configure();
    /// Where there is an escort.
    void Show();
    void Advance(float seconds);

private:
    void Refresh();

    BattleMainUI& panel;
    Engine::Link<Engine::ProgressBar> escort; // none: nobody is escorted
    Engine::Link<Engine::ProgressBar> team;
    float time = 0;
};

} // namespace Client
