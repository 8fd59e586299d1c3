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
        uint32_t placeVersion = 0;  // of its shape; 0 when it has none yet
        bool isOfCharacter = false; // such are no obstacles for others
        uint64_t lineage = 0;       // of its node, when that was found out
        Collider::Measures measures = {};
        Shape shape = {};
        Bounds bounds = {};

        /// Follows the node if that has moved, and the collider's fields.
        void Follow();

    private:
        void Follow(uint32_t version);
    };

    static void Add(Collider& collider);
    static void Remove(Collider& collider);
    static std::vector<Body>& All();
    /// Null when that one has gone off since.
    static Collider* Find(uint32_t serial);

private:
    static void LookForCharacters();
};

} // namespace Engine
