#pragma once

#include "engine/core/Json.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace TavGamePlay
{
class SkillBehaviour;
}

namespace Client
{

enum class MainSceneThemeTypes
{
    Normal_Day = 1,
    Normal_Night,
    Auto // by the server's clock
};

/// What lights the home scene, or a screen that borrows it.
enum class SceneRenderingControllerTypes
{
    NormalDay = 1,
    NormalNight,
    HeroInfo,
    Drunby,
    BossChallenge,
    AllianceBoss,
    DrawCard,
    WorldBoss
};

/// The home of the game, behind the menus: the player's team on its stands, by day or by night. Now and then
/// one of them shows something, each in his turn; a tap on one opens his panel.
class MainSceneUI : public Engine::Component
{
public:
    using Node = Engine::Node;
    using Places = std::vector<Engine::Link<Node>>;

    // What the scene fills.
    Places HeroList; // the stands, by place in the formation
    Places Shadow;
    Engine::Link<Node> SceneRenderingController;
    Engine::Link<Node> CutScene; // where the camera stands
    Engine::Link<Node> RelaxPool;
    Places SceneThemes; // day, night
    Places RenderingControllers;
    Engine::Link<Node> HeroInfoScene;

    std::vector<Engine::Ref<Node>> Heros; // the models that are shown
    Engine::Link<Node> Environment;       // of the present theme
    MainSceneThemeTypes MainSceneThemeType = MainSceneThemeTypes::Normal_Day;
    SceneRenderingControllerTypes SceneRenderType = SceneRenderingControllerTypes::NormalDay;
    bool IsNeedRefreshTheme = false; // by the next ResetSceneRenderingController
    bool IsAwake = false;

    void SetMainSceneTheme(MainSceneThemeTypes type);
    Node* SetSceneRenderingController(SceneRenderingControllerTypes type);
    void ResetSceneRenderingController();
    /// Off behind panels that cover everything.
    void SetEnvironmentState(bool state);
    void ShowMainScenePanel();
    void ResetCamera();

    /// The formation may have changed: whoever left his stand goes, then all are placed anew.
    void CheckHeroData();
    void RefreshHeroList();
    void LookAtCamera();

    void SetActive(bool isActive);
    void ShowHeroInfo(int heroId, int pageIndex);

private:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDestroyed() override;

    /// A model, and what its bundle is let go by.
    struct Model
    {
        Engine::Ref<Node> node;
        std::string path;
    };

    Node* CreateHeroModel(int heroId);
    void DestroyHeroModel(int heroId);
    void PlaceHero(Node& stand, int heroId);
    void LoadRelaxation(Node& model, const std::string& path);
    void OnRelaxationLoaded(Node* model, Node* performance);
    void StoreRelaxations();
    Engine::Routine PlayRelaxation();

    void HandleOnFingerDown(int finger, Engine::Vector2 position);
    void HandleOnFingerUp(int finger, Engine::Vector2 position);
    Node* FindTouchedHero() const;

    std::map<int, Model> heroPool; // by hero id
    std::vector<Engine::Ref<TavGamePlay::SkillBehaviour>> relax;
    int loadingRelaxations = 0;
    int refreshes = 0; // what an earlier one still loads is dropped
    Engine::RoutineHandle playRelaxRoutine;
    std::vector<int> formation;
    Engine::Ref<Node> currentClickHero;
    Engine::Ref<Node> heroGroup; // all stands
};

/// On each hero's model: the way back to the scene that shows it.
class MainSceneActorEvent : public Engine::Component
{
public:
    Engine::Ref<MainSceneUI> mainSceneUI;
};

} // namespace Client
