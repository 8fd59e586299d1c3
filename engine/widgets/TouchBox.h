#pragma once

#include "engine/scene/Component.h"

namespace Engine
{

class Widget;

/// Makes a node feel the pointer. Whatever lies under it feels nothing, even if this node does nothing with
/// the touch. A faded-out widget and what a panel cuts off are not felt.
class TouchBox : public Component
{
public:
    /// As large as the node's widget; else `center` and `size` say.
    bool fitsWidget = true;
    Vector2 center{0};
    Vector2 size{100, 100};

    /// In its node's space.
    Rect GetSides() const;
    /// Where the ray goes through its plane, if that is inside and can be felt.
    std::optional<Vector3> Find(const Ray& ray) const;
    /// Drawn later, so nearer to the player.
    bool IsAbove(const TouchBox& other) const;

    /// Those that are on.
    static const std::vector<TouchBox*>& GetAll();

private:
    void OnEnabled() override;
    void OnDisabled() override;

    std::tuple<int, uint64_t, int, int> GetOrder() const;
};

} // namespace Engine
