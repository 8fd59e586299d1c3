#pragma once

#include "engine/scene/Component.h"

namespace Engine
{

/// Beside a toggle: shows some nodes while it is on, and others while it is off.
class ToggledObjects : public Component
{
public:
    std::vector<Link<Node>> shownWhenOn;
    std::vector<Link<Node>> shownWhenOff;

    void Follow();

private:
    void OnCreated() override;
};

} // namespace Engine
