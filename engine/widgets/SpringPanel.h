#pragma once

#include "engine/widgets/SpringPosition.h"

namespace Engine
{

class ScrollView;

/// Pulls the content of a scroll view to a place; its view stays.
class SpringPanel : public SpringPosition
{
public:
    static SpringPanel& Begin(ScrollView& view, Vector3 target, float strength);

protected:
    void MoveTo(Vector3 place) override;
};

} // namespace Engine
