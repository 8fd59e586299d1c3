#pragma once

#include "client/ui/panels/TemplatePanel.h"

namespace Client
{

/// All levels of the game, in groups that lie in the grid "Map_Panel/Grid".
class LevelMapUI : public TavGameUI::TemplatePanel
{
public:
    Engine::Link<Engine::Node> MainScene; // handed on to the groups

private:
    void OnStarted() override;
};

/// A group of levels. The button whose name ends with "_3" opens entry 3 of `Scenes`.
class GameLevelsBehaviour : public Engine::Component
{
public:
    std::vector<Engine::Link<Engine::Node>> LevelBtns;
    std::vector<Engine::Link<Engine::Node>> LevelIcons;
    std::vector<int> Scenes; // levels
    Engine::Link<Engine::Node> LevelIconList;
    Engine::Link<Engine::Node> LevelBtnList;
    Engine::Link<Engine::Node> MainSceneRoot;

    void Init();
    void ShowHeroSelectUI(Engine::Node& button);
};

} // namespace Client
