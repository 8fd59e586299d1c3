#pragma once

#include "engine/core/Math.h"
#include "engine/core/Ref.h"

namespace Engine
{
class Grid;
class Label;
class Node;
} // namespace Engine

namespace Client
{

/// The row of balls that collected drops light. The last drop bursts them all, and the row begins anew.
class EnergyBalls
{
public:
    void Init(Engine::Node* newContainer, Engine::Grid* newGrid, Engine::Label* newTip);
    void Configure(int count);
    /// A drop may fly there: it isn't the last one.
    bool CanFlyToCollect() const { return energy < static_cast<int>(balls.size()) - 1; }
    /// The ball that it lights, from 1; 0 for the last.
    int Add();
    Engine::Vector3 GetCurrentPosition() const;
    void Light(int ball) const;
    void Clear();

private:
    struct Ball
    {
        Engine::Link<Engine::Node> node;
        Engine::Link<Engine::Node> light;
        Engine::Link<Engine::Node> burst;
    };
    void AddBall(Engine::Node& node);

    Engine::Link<Engine::Node> container;
    Engine::Link<Engine::Grid> grid;
    Engine::Link<Engine::Label> tip;
    std::vector<Ball> balls;
    int energy = 0;
};

} // namespace Client
