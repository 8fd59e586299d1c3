#pragma once

#include "engine/core/Ref.h"

namespace Engine
{
class Label;
class Node;
} // namespace Engine

namespace Client
{

class BattleMainUI;

/// How long the battle may still last. Its last ten seconds are counted down in large figures.
class LeftTime
{
public:
    explicit LeftTime(BattleMainUI& panel) : panel(panel) {}

    void Configure();
    /// On the clock of that container too: a boss has one of his own, which is seen once he is there.
    void ShowIn(const Engine::Node& clock);
    void Refresh();
    void HideCountDown() const;

private:
    void CountDown(int seconds);

    BattleMainUI& panel;
    std::vector<Engine::Link<Engine::Label>> clocks;
    int lastSecond = 0;
};

} // namespace Client
