#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Client
{

enum class ChapterNodeType
{
    Normal = 1,
    Elite,
    Boss,
    Box
};

/// A button on the map of a chapter: the level behind it.
class ChapterNodeBehaviour : public Engine::Component
{
public:
    int SceneId = 0;
    ChapterNodeType Type = ChapterNodeType::Normal;
};

/// The map of a chapter. Scripts lay it out and say which of its nodes are open.
class ChapterLevelBehaviour : public Engine::Component
{
public:
    std::vector<Engine::Link<ChapterNodeBehaviour>> Nodes; // open ones
    std::vector<Engine::Link<ChapterNodeBehaviour>> Boxes;
    Engine::Link<Engine::Node> NormalRoot;
    Engine::Link<Engine::Node> EliteRoot;
    Engine::Link<Engine::Node> BossRoot;
    Engine::Link<Engine::Node> BoxRoot;
    Engine::Link<Engine::Node> MainSceneRoot;

    void Init();
    void ShowMapLevelInfo(Engine::Node& button);
};

} // namespace Client
