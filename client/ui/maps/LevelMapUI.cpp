/*
 * Leads from a tap on a level button to the panel of that level. OnStarted gives each group in the
 * grid the main scene and lets it connect its buttons. A tap then goes to the group's
 * ShowHeroSelectUI, which finds the level by the number in the button's name, passes it to the
 * battle manager and swaps the panels.
 */
#include "client/ui/maps/LevelMapUI.h"
#include "client/base/Services.h"
#include "client/battle/ClientBattleManager.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/widgets/EventListener.h"

namespace Client
{

using Engine::Node;

namespace
{

/// Behind the first "_" of its name.
std::optional<int> ReadNumber(const Node& button)
{
    // "Level_3" gives 3. A name without "_" gives nothing, for which ShowHeroSelectUI logs an
    // error.
    const std::string& name = button.GetName();
    const size_t mark = name.find('_');
    return mark != std::string::npos ? Engine::ParseInt(name.substr(mark + 1)) : std::nullopt;
}

} // namespace

void LevelMapUI::OnStarted()
{
    const Node* const grid = GetNode().FindChild("Map_Panel/Grid");
    // Without the grid the list is empty and no group is connected.
    for (const Node* group : grid != nullptr ? grid->GetChildren() : std::vector<Node*>())
    {
        if (auto* levels = group->Get<GameLevelsBehaviour>())
        {
            levels->MainSceneRoot = MainScene;
            levels->Init();
        }
    }
}

void GameLevelsBehaviour::Init()
{
    for (const auto& button : LevelBtns)
    {
        if (button)
        {
            Engine::EventListener::Get(*button).onClick.Set<&GameLevelsBehaviour::ShowHeroSelectUI>(*this);
        }
    }
}

void GameLevelsBehaviour::ShowHeroSelectUI(Node& button)
{
    const auto number = ReadNumber(button);
    // Entries count from 0, so 3 scenes allow the numbers 0 to 2. The sign is checked before the
    // cast, which would turn a negative number into a huge one.
    if (!number || *number < 0 || static_cast<size_t>(*number) >= Scenes.size())
    {
        Engine::Log::Error(Engine::Concat("the button ", button.GetName(), " has no level"));
        return;
    }
    const int levelId = Scenes[static_cast<size_t>(*number)];
    Services::clientBattleManager->InitMapLevelInfo(levelId);
    UIManager::CloseUIPanel(false, true);
    // A group that does not lie below a LevelMapUI skips this step.
    if (GetNode().GetInParents<LevelMapUI>() != nullptr) // which the line above knows nothing of
    {
        UIManager::CloseUIPanelByName("LevelMap", false, true);
    }
    UIManager::ShowUIPanel("MapLevelInfoPanel", true, {Engine::Value::OfInt(levelId)});
}

} // namespace Client

DESCRIBE(Client::LevelMapUI, TavGameUI::TemplatePanel)
{
    Field("MainScene", &Self::MainScene);
}

DESCRIBE(Client::GameLevelsBehaviour, Engine::Component)
{
    Field("LevelBtns", &Self::LevelBtns);
    Field("LevelIcons", &Self::LevelIcons);
    Field("Scenes", &Self::Scenes);
    Field("LevelIconList", &Self::LevelIconList);
    Field("LevelBtnList", &Self::LevelBtnList);
    Field("MainSceneRoot", &Self::MainSceneRoot);
    Method("Init", &Self::Init);
    Method("ShowHeroSelectUI", &Self::ShowHeroSelectUI);
    Method(
        "OnSkillSelectBtn", +[](Self&, Engine::Node*) {});
}
