#pragma once

#include "engine/physics/Collider.h"

namespace Engine
{

/// The colliders that are on, in the order in which they went on.
class Bodies
{
public:
    /// What each step reads of all of them comes first: in one line of the processor's cache.
    struct alignas(64) Body
    {
        Collider* collider;
        const Node* node;
        uint32_t serial; // a new one each time that it goes on
        bool isController;
        bool isOfCharacter = false; // such are no obstacles for others
        bool isScenery = false;     // once it was found to be
        uint32_t placeVersion = 0;  // of its shape; 0 when it has none yet
        Bounds bounds = {};

        uint64_t lineage = 0; // of its node, when it was found out whose it is
        Collider::Measures measures = {};
        Shape shape = {};

        /// Solid and static, as most are: then the collider needs no look any more.
        bool IsScenery()
        {
            isScenery = isScenery || (collider->isStatic && !collider->isTrigger);
            return isScenery;
        }
        bool IsTrigger() { return !IsScenery() && collider->isTrigger; }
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
