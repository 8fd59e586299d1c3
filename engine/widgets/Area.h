#pragma once

#include "engine/scene/Node.h"

namespace Engine
{

class Widget;

/// Holds one edge of an area at a place of another node: a share of the way across the other's area, plus
/// whole units.
struct Anchor
{
    Link<Node> target; // none: the edge is free
    float relative = 0;
    int absolute = 0;
};

/// What widgets and panels share: a rectangle that can be anchored, and an alpha that everything below
/// inherits.
class Area : public Component
{
public:
    virtual Widget* AsWidget() { return nullptr; }

    Anchor leftAnchor;
    Anchor rightAnchor;
    Anchor bottomAnchor;
    Anchor topAnchor;
    /// Every edge at the same edge of the target, so many units further right and up.
    void SetAnchor(Node& target, int left = 0, int bottom = 0, int right = 0, int top = 0);
    void ClearAnchors();
    /// Also while all that it was anchored to is gone.
    bool IsAnchored() const
    {
        const auto isFree = [](const Anchor& anchor) { return int(anchor.target.IsUnset()); };
        return (isFree(leftAnchor) & isFree(rightAnchor) & isFree(bottomAnchor) & isFree(topAnchor)) == 0;
    }
    /// Anchored areas follow by themselves before each drawing; this brings one up to date at once.
    void UpdateAnchors();

    float GetAlpha() const { return alpha; }
    void SetAlpha(float value);
    /// Times the alpha of every area above it.
    float GetFinalAlpha() const;

    /// In its node's own space.
    virtual Rect GetSides() const = 0;
    /// The rectangle that anchors to that node refer to; empty at the place of a node without any.
    static Rect FindSides(const Node& node);
    Area* GetParentArea() const;

protected:
    /// Takes up that rectangle in the space of its node's parent. Only what is anchored differs from before.
    virtual void SetSides(const Rect& sides) = 0;
    virtual void GoOff() {}

    float alpha = 1;

private:
    friend class Drawing;
    void OnCreated() final;
    void OnEnabled() final;
    void OnDisabled() final;
    void FollowAnchors();

    uint64_t serial = 0; // in the order in which they were created
    size_t place = 0;    // among those that are on
    int anchoredFrame = -1;
    mutable Ref<Area> parentArea;
    mutable uint64_t parentVersion = 0; // of the tree, when the parent was looked up
};

} // namespace Engine
