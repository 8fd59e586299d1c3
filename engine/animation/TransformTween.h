#pragma once

#include "engine/animation/Tween.h"

namespace Engine
{

/// Moves, turns and scales its node from one node's place to another's; both may move meanwhile.
class TransformTween : public Tween
{
public:
    Link<Node> from; // none: where it was when it began
    Link<Node> to;

    /// From where it is now.
    static TransformTween& Begin(Node& node, float duration, Node& to);

protected:
    void Show(float part) override;

private:
    Vector3 startPosition{0};
    Quaternion startRotation{1, 0, 0, 0};
    Vector3 startScale{1};
    bool hasStart = false;
};

} // namespace Engine
