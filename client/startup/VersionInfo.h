#pragma once

#include "engine/core/Describe.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Label;
}

namespace TavNotification
{
class TavEventArgs;
}

namespace TavAux
{

/// Shows the client's full version, from the first time that the update says which content is there.
class VersionInfo : public Engine::Component
{
    void OnEnabled() override;

    DESCRIBED;
    void ConfigVersionLabel(Engine::Object* sender, TavNotification::TavEventArgs* arguments);

    Engine::Link<Engine::Label> VersionLabel;
};

} // namespace TavAux
