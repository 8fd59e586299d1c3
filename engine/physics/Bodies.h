#pragma once

#include "engine/physics/Collider.h"

namespace Engine
{

/// The colliders that are on, in the order in which they went on.
class Bodies
{
public:
    struct Body
    {
        Collider* collider;
        uint32_t serial; // a new one each time that it goes on
        bool isController;
        uint32_t placeVersion = 0; // of its shape; 0 when it has none yet
        bool isObstacle = false;   // for characters: solid, and no part of one
        Shape shape = {};
        Bounds bounds = {};

        /// Follows the node if that has moved.
        void Follow();
    };

    static void Add(Collider& collider);
    static void Remove(Collider& collider);
    static std::vector<Body>& All();
    /// Null when that one has gone off since.
    static Collider* Find(uint32_t serial);
    /// Takes all measures anew.
    static void Measure();
};

} // namespace Engine
