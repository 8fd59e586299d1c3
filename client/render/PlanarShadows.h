#pragma once

#include "engine/core/Ref.h"

namespace Engine
{
class Node;
class Renderer;
} // namespace Engine

namespace TavRender
{

/// How models get their shadows on the ground: the render master sets these.
struct PlanarShadows
{
    struct Caster
    {
        Engine::Ref<Engine::Renderer> renderer;
        Engine::Ref<Engine::Node> height; // stands on the ground that takes the shadow
        bool needClip = false;
        float radius = 0;
        float standHeight = 1;
    };

    /// The caster's id, or -1 when there is no room.
    static inline std::function<int(const Caster& caster)> Add;
    static inline std::function<void(int id)> Delete;
};

} // namespace TavRender
