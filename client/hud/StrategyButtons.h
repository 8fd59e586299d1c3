#pragma once

#include "engine/core/Ref.h"

namespace Engine
{
class Node;
class Sprite;
} // namespace Engine

namespace Client
{

class BattleMainUI;

/// Whether the team stays together round a boss. It takes a while to regroup.
class StrategyButtons
{
public:
    explicit StrategyButtons(BattleMainUI& panel) : panel(panel) {}

    void Configure();
    void Show();
    void Hide() const;
    void Advance(float seconds);
    void Choose(bool isTogether);

private:
    BattleMainUI& panel;
    Engine::Link<Engine::Node> together;
    Engine::Link<Engine::Node> separate;
    Engine::Link<Engine::Sprite> cover;
    float time = 0;
    bool isReady = false;
    bool isShown = false;
};

} // namespace Client
