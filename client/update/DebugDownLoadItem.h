#pragma once

#include "engine/scene/Component.h"

namespace Engine
{
class Label;
class Toggle;
} // namespace Engine

namespace Client
{

/// A row of the test packages.
class DebugDownLoadItem : public Engine::Component
{
public:
    Engine::Link<Engine::Toggle> Select;
    Engine::Link<Engine::Label> FoldName;
    Engine::Link<Engine::Label> Tips; // whether it is installed
};

} // namespace Client
