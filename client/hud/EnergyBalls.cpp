/*
 * Keeps a row of balls in step with a count of collected drops. Init comes first, as the other
 * methods use its widgets, and Configure then builds the row from the grid's first child. Add only
 * counts and bursts, while Light is a separate call, so a ball can light up later than its drop
 * was counted.
 */
#include "client/hud/EnergyBalls.h"
#include "client/config/DescriptionFormatter.h"
#include "client/hud/HudEffects.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Grid.h"
#include "engine/widgets/Label.h"

namespace Client
{

void EnergyBalls::Init(Engine::Node* newContainer, Engine::Grid* newGrid, Engine::Label* newTip)
{
    container = newContainer;
    grid = newGrid;
    tip = newTip;
    Clear();
    container->SetActive(false);
}

void EnergyBalls::Configure(int count)
{
    container->SetActive(true);
    tip->SetText(DescriptionFormatter::GetInstance().DescFormat("ui_battleMainUIPanel_energyTip", count));
    // A row of the right length is kept together with its energy, and only the tip is written
    // anew.
    if (count < 1 || count == static_cast<int>(balls.size()))
    {
        return;
    }
    Engine::Node& first = *grid->GetNode().GetChild(0);
    // The first ball survives because the others are cloned from it. Going from 5 balls to 3
    // destroys four and clones two.
    while (balls.size() > 1)
    {
        balls.back().node->Destroy();
        balls.pop_back();
    }
    balls.clear();
    energy = 0;
    AddBall(first);
    while (static_cast<int>(balls.size()) < count)
    {
        Engine::Node& copy = first.Clone(&grid->GetNode());
        copy.SetLocalPosition(Engine::Vector3(0));
        copy.SetLocalScale(Engine::Vector3(1));
        AddBall(copy);
    }
    grid->Reposition();
}

void EnergyBalls::AddBall(Engine::Node& node)
{
    balls.push_back({&node, node.FindChild("Light"), node.FindChild("Bomb")});
    balls.back().light->SetActive(false);
    balls.back().burst->SetActive(false);
}

int EnergyBalls::Add()
{
    // In a row of 3, the calls return 1, 2 and then 0, when all lights go out and the bursts play.
    if (++energy < static_cast<int>(balls.size()))
    {
        return energy;
    }
    energy = 0;
    for (const Ball& ball : balls)
    {
        ball.light->SetActive(false);
        HudEffects::Restart(*ball.burst);
    }
    return 0;
}

Engine::Vector3 EnergyBalls::GetCurrentPosition() const
{
    // This is the ball counted last, or the first one while energy is 0. An empty row gives the
    // origin.
    const size_t index = static_cast<size_t>(std::max(energy - 1, 0));
    return index < balls.size() ? balls[index].node->GetPosition() : Engine::Vector3(0);
}

void EnergyBalls::Light(int ball) const
{
    // A number above the energy is out of date: the row has burst or been cleared since, and the
    // ball stays dark.
    if (ball >= 1 && ball <= energy)
    {
        HudEffects::Restart(*balls[static_cast<size_t>(ball - 1)].light);
    }
}

void EnergyBalls::Clear()
{
    energy = 0;
    for (const Ball& ball : balls)
    {
        ball.light->SetActive(false);
        ball.burst->SetActive(false);
    }
}

} // namespace Client
