#pragma once

#include "client/ui/panels/TemplatePanel.h"
#include "engine/core/Json.h"

namespace Engine
{
class Grid;
class Label;
} // namespace Engine

namespace Client
{

class GodModeUI;
class GodModeUIBoard;

/// A button of the tuning panel. The keypad's digit of its number presses it too.
class GodModeUIItem : public Engine::Component
{
public:
    Engine::Link<Engine::Label> Index;
    Engine::Link<Engine::Node> Btn; // its label has the name

    void Init(const std::string& itemName, GodModeUI& parent);
    void SetIndex(int index);

private:
    void OnFrame() override;
    void OnClickHandle(Engine::Node& button);

    int number = 0;
    Engine::Ref<GodModeUI> godModeUI;
};

/// For developers: the configuration "god_mode" as a tree of buttons, whose leaves are values with a slider.
///
///     {"content": [["name",   "Height"],
///                  ["Camera", {"handle": "F0Handle", "type": "float", "min": 0, "max": 10}]]}
class GodModeUI : public TavGameUI::TemplatePanel
{
public:
    Engine::Link<Engine::Node> StateBtn;
    Engine::Link<Engine::Node> Main; // what that button shows and hides
    Engine::Link<Engine::Grid> UpSelected;
    Engine::Link<Engine::Node> ReturnBtn;
    Engine::Link<Engine::Node> Down; // where the board stands

    /// The first item of that name, anywhere in the tree.
    void Choose(const std::string& itemName);

private:
    void OnStarted() override;
    void ShowItems(std::vector<Engine::Json> way);
    void OnReturnBtnHandle(Engine::Node& button);
    void OnShowGodModeHandle(Engine::Node& button);

    std::vector<Engine::Json> way; // from the root to what is shown
    Engine::Ref<GodModeUIBoard> board;
};

} // namespace Client
