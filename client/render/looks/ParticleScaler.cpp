/*
 * Resizes an effect by multiplying the values of its particle systems and trails. Collect gathers
 * them once on creation, so those added later are not reached. Apply multiplies by the ratio of
 * the new scale to the last one, which keeps repeated calls from adding up. A variant for the
 * interface sets its scale once by itself and overrides how a system is scaled.
 */
#include "client/render/looks/ParticleScaler.h"
#include "client/base/Services.h"
#include "engine/core/Describe.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/graphics/TrailRenderer.h"
#include "engine/scene/Node.h"
#include "engine/widgets/InterfaceRoot.h"

namespace Client
{

using Engine::ParticleSystem;
using Engine::Vector3;

namespace
{

void Multiply(ParticleSystem::Range& range, float factor)
{
    range = {range.min * factor, range.max * factor};
}

} // namespace

void ParticleScaler::Collect()
{
    for (auto* const particles : GetNode().GetAllInChildren<ParticleSystem>(true))
    {
        systems.emplace_back(particles);
    }
    for (auto* const trail : GetNode().GetAllInChildren<Engine::TrailRenderer>(true))
    {
        trails.emplace_back(trail);
    }
}

void ParticleScaler::SetParticleScale(float scale)
{
    // Zero or less is stored too, but Apply() leaves the effect and its last valid scale as they
    // are.
    ParticleScale = scale;
    Apply();
    if (AlsoScaleObject && scale > 0) // also when only the object has lost it, in a pool
    {
        GetNode().SetLocalScale(Vector3(scale));
    }
}

void ParticleScaler::Apply()
{
    // Written as a negation so that a scale that is not a number is turned away as well.
    if (ParticleScale == previousScale || !(ParticleScale > 0))
    {
        return;
    }
    // The values already carry the last scale. Going from 2 to 3 multiplies by 1.5, so a width
    // made as 4 goes from 8 to 12.
    const float factor = ParticleScale / std::exchange(previousScale, ParticleScale);
    for (const auto& particles : systems)
    {
        if (particles)
        {
            Scale(*particles, factor);
        }
    }
    for (const auto& trail : trails)
    {
        if (trail)
        {
            trail->startWidth *= factor;
            trail->endWidth *= factor;
        }
    }
}

void ParticleScaler::Scale(ParticleSystem& particles, float factor) const
{
    if (particles.scalingMode == ParticleSystem::Scaling::Hierarchy)
    {
        return; // they follow the object
    }
    Multiply(particles.startSpeed, factor);
    if (!particles.startSize.IsConstant())
    {
        particles.gravityModifier *= factor;
    }
    Multiply(particles.startSize, factor);
    particles.shapeScale *= factor;
}

/// Fits the effects of an interface that is drawn smaller, so that its whole width fits the screen.
class UIParticleScaler : public ParticleScaler
{
private:
    void OnCreated() override
    {
        // This replaces the base's OnCreated(), so it has to collect by itself, and before
        // Apply().
        Collect();
        AlsoScaleObject = false; // the interface does that
        if (const auto& root = Services::uiRoot)
        {
            // With a manual height of 720 and an active height of 960 the effects shrink to 0.75.
            // Without a root the scale stays as it was.
            ParticleScale =
                static_cast<float>(root->manualHeight) / static_cast<float>(root->GetActiveHeight());
        }
        Apply();
    }
    void Scale(ParticleSystem& particles, float factor) const override
    {
        Multiply(particles.startSpeed, factor);
        Multiply(particles.startSize, factor);
        particles.gravityModifier *= factor;
    }
};

void ParticleScaler::ChangeObjectScale(Engine::Node* object, float scale)
{
    if (object != nullptr)
    {
        auto* const scaler = object->Get<ParticleScaler>();
        (scaler != nullptr ? *scaler : object->Add<ParticleScaler>()).SetParticleScale(scale);
    }
}

float ParticleScaler::GetParticleFxScale(float radius)
{
    const float diameter = 2 * radius;
    // Diameters from 0.7 up to 1.8 count as normal size. A radius of 0.3 gives 0.6, 0.5 gives 1,
    // 1.2 gives 2.4, and from 1.5 on it stays at 3.
    return diameter >= 0.7f && diameter < 1.8f ? 1 : std::min(diameter, 3.0f);
}

} // namespace Client

DESCRIBE(Client::ParticleScaler, Engine::Component)
{
    Field("ParticleScale", &Self::ParticleScale);
    Field("AlsoScaleObject", &Self::AlsoScaleObject);
    Method("SetParticleScale", &Self::SetParticleScale);
}

DESCRIBE(Client::UIParticleScaler, Client::ParticleScaler) {}
