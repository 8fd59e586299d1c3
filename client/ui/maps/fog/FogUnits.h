#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Client
{
struct Revealer;
}

namespace Engine
{
class Widget;
}

namespace Lumoplay_FogOfWar
{

/// What looks through the fog from its node.
class FogSeer : public Engine::Component
{
public:
    float VisionRange = 6; // in cells
    float UpVision = 0;

protected:
    virtual int GetFaction() const { return 0; }
    virtual void Watch() {}

private:
    void OnEnabled() final;
    void OnFrame() final;
    void OnDisabled() final;

    std::shared_ptr<Client::Revealer> revealer;
};

/// The hero's marker.
class FogOfWarRevealer : public FogSeer
{
};

} // namespace Lumoplay_FogOfWar

namespace Client
{

/// A unit of any faction, shown as an image. Of another faction's the player sees only those whose place he
/// sees.
class ExampleUnitSprites : public Lumoplay_FogOfWar::FogSeer
{
public:
    int Faction = 0;
    Engine::Link<Engine::Widget> Image;
    float TurnOffDelay = 0; // seconds that it stays after it was last seen

private:
    int GetFaction() const override { return Faction; }
    void Watch() override;

    float unseenTime = 0;
};

/// Makes the fog and the hero's marker when its scene begins.
class FowsStarter : public Engine::Component
{
    void OnStarted() override;
};

/// Its object outlives scenes.
class FogOfWarDontDestroy : public Engine::Component
{
    void OnStarted() override;
};

} // namespace Client
