/*
 * Two components that work on particle systems in each frame. One gathers the systems below its
 * node at the start and moves them on by unscaled time while the time scale is 0. The other works
 * out the present particle size and passes it to the shader through the material.
 */
#include "engine/core/Describe.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace Client
{

using Engine::ParticleSystem;
using Engine::Time;

/// The effects below it go on while the battle is paused.
class UnpauseParticleSystem : public Engine::Component
{
private:
    void OnStarted() override
    {
        for (auto* const particles : GetNode().GetAllInChildren<ParticleSystem>(true))
        {
            systems.emplace_back(particles);
        }
    }
    void OnFrame() override
    {
        // At any other scale the systems are left to run by themselves; a step from here would
        // come on top of that.
        if (Time::GetScale() != 0)
        {
            return;
        }
        for (const auto& particles : systems)
        {
            if (particles)
            {
                particles->Simulate(Time::UnscaledDelta(), false, false);
                particles->Play(false);
            }
        }
    }

    std::vector<Engine::Link<ParticleSystem>> systems;
};

/// Tells the shader of its particles how large they are now.
class ParticleSystemParameterAnimation : public Engine::Component
{
public:
    bool enableSizeAnimation = true;
    float fixedSize = 1;
    // A result while the animation is on, overwritten in each frame. If the system has no
    // duration, it keeps its value, and that is what is shown.
    float size = 0;

private:
    void OnFrame() override
    {
        static const Engine::PropertyId ParticleSize("_ParticleSize");
        const auto* const particles = Get<ParticleSystem>();
        if (particles == nullptr || !particles->GetMaterial())
        {
            return;
        }
        if (enableSizeAnimation && particles->duration > 0)
        {
            const auto& curve = particles->sizeOverLifetime;
            // Without keys the size doesn't change over time. Otherwise, 1 second into 4 reads the
            // curve at 0.25; a share of 0.5 and a largest start size of 6 give 3.
            const float share =
                curve.keys.empty() ? 1 : curve.Evaluate(particles->GetTime() / particles->duration);
            size = share * particles->startSize.max;
        }
        const float shown = enableSizeAnimation ? size : fixedSize;
        // The shader gets the reciprocal as well, so a size of 0 is skipped and the last value
        // stays in the material.
        if (shown != 0)
        {
            particles->GetMaterial()->SetVector(ParticleSize, {1 / shown, shown, 0, 0});
        }
    }
};

} // namespace Client

DESCRIBE(Client::UnpauseParticleSystem, Engine::Component) {}

DESCRIBE(Client::ParticleSystemParameterAnimation, Engine::Component)
{
    Field("enableSizeAnimation", &Self::enableSizeAnimation);
    Field("fixedSize", &Self::fixedSize);
    Field("size", &Self::size);
}
