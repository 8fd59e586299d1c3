#pragma once

#include "client/story/PlotEvent.h"
#include "engine/scene/Component.h"

namespace Client
{

class PlotManagerBehaviour;
class PlotPartBehaviour;

// What a scene's author puts beside the plots.

/// Where an actor of the plots stands at first.
class NpcPoint : public Engine::Component
{
public:
    int ItemId = 0; // a monster's record
    int ActorId = 0;

    // For authors.
    std::string AvatarName;
    Engine::Ref<Engine::Node> Npc;
    Engine::Ref<PlotManagerBehaviour> Pmb;
    PlotEvent Pe;

private:
    void OnStarted() override;
};

/// A volume that starts a part when a fighter walks in. It works once, whoever comes.
class PlotMoveTrigger : public Engine::Component
{
public:
    Engine::Ref<PlotPartBehaviour> pp;

private:
    void OnTriggerEnter(Engine::Collider& other) override;
};

/// A place that plots name, for its author.
class PlotWayPoint : public Engine::Component
{
public:
    Engine::Ref<Engine::Node> MoveObject;
    Engine::Ref<PlotManagerBehaviour> Pmb;
    PlotEvent Pe;
};

} // namespace Client
