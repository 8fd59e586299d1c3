#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class ParticleSystem;
class TrailRenderer;
} // namespace Engine

namespace Client
{

/// Makes an effect larger or smaller: its particles, its trails and its object.
class ParticleScaler : public Engine::Component
{
public:
    /// Of the size that it was made in. Zero and less change nothing.
    void SetParticleScale(float scale);
    /// Of an effect or a model, as it was made.
    static void ChangeObjectScale(Engine::Node* object, float scale);
    /// For an effect around somebody of this radius.
    static float GetParticleFxScale(float radius);

    float ParticleScale = 1;
    bool AlsoScaleObject = true;

protected:
    void Collect();
    virtual void Scale(Engine::ParticleSystem& particles, float factor) const;
    void Apply();

private:
    void OnCreated() override { Collect(); }

    std::vector<Engine::Link<Engine::ParticleSystem>> systems;
    std::vector<Engine::Link<Engine::TrailRenderer>> trails;
    float previousScale = 1;
};

} // namespace Client
