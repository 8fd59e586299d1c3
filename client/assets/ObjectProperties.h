#pragma once

#include "engine/scene/Component.h"

namespace Engine
{
class Animator;
class ParticleSystem;
class TrailRenderer;
} // namespace Engine

namespace Client
{

/// What a pooled instance looked like when it was made, to park it out of sight and bring it back.
class ObjectProperties : public Engine::Component
{
public:
    /// Looks at the node and its active children.
    void Init(std::string key);
    const std::string& GetKey() const { return key; }

    /// Out of every camera's picture, live or at rest.
    void SetObjectPoolLayer(int layer, bool enabled);
    /// As it was made, with its effects and animations from their start.
    void SetOriginalLayer();
    /// Its routines must not go on for its next user.
    void StopRoutines();

    bool isParked = false;

    /// The node and its active children, unless the node is on that layer already.
    static void ChangeLayers(Engine::Node& node, int layer);

private:
    template <class T> using Links = std::vector<Engine::Link<T>>; // they outlive the stay in the pool

    std::string key;
    int originalLayer = 0;
    Links<Engine::Component> behaviours; // those that were on
    Links<Engine::Component> colliders;
    Links<Engine::ParticleSystem> particles;
    Links<Engine::TrailRenderer> trailRenderers;
    std::vector<std::pair<Engine::Link<Engine::Animator>, int>> animators; // with the state that it was in
};

} // namespace Client
