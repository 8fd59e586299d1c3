/*
 * Runs the home scene: its theme and lighting, the team's models on their stands, their idle
 * performances and taps on them. CheckHeroData compares the stands with the stored formation and
 * calls RefreshHeroList, which places a model on each stand and requests its performance. When the
 * last request is settled, PlayRelaxation begins to give them turns. The refreshes number ties the
 * loads to the refresh that began them, and loadingRelaxations counts those still open. Models are
 * kept in heroPool by hero id, and their node names carry that id for CheckHeroData and the taps.
 */
#include "client/ui/home/MainSceneUI.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/PoolManager.h"
#include "client/base/DiskManager.h"
#include "client/base/Numbers.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/base/TimeManager.h"
#include "client/config/GlobalSetting.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/playerdata/InstanceDataManager.h"
#include "client/publisher/ChannelManager.h"
#include "client/records/HeroRecords.h"
#include "client/render/camera/MainCameraController.h"
#include "client/render/looks/ParticleScaler.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "client/ui/panels/UIManager.h"
#include "engine/animation/Animator.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Text.h"
#include "engine/graphics/Camera.h"
#include "engine/input/Gestures.h"
#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"
#include "engine/widgets/InterfaceCamera.h"

namespace Client
{

using Engine::Node;
using Engine::Vector3;
using TavAux::GlobalSetting;
using TavRender::LumoplayRenderMasterControlAgent;

namespace
{

// The order is kept, because the index of an id is also the index of its stand in HeroList.
std::vector<int> ReadFormation()
{
    std::vector<int> heroes;
    for (const Engine::Json& id :
         DataCenterManager::GetInstance().GetUserDataByKey("user_formation&&d1&&heros").Items())
    {
        heroes.push_back(IntOf(id));
    }
    return heroes;
}

// A stored number outside 1 to 3 becomes Normal_Day: 3 is read as Auto, while 0 or 4 falls back.
MainSceneThemeTypes ReadTheme()
{
    const Engine::Json stored = DiskManager::ReadSetting("sceneState");
    const auto theme = static_cast<MainSceneThemeTypes>(IntOf(stored));
    const bool isKnown = theme >= MainSceneThemeTypes::Normal_Day && theme <= MainSceneThemeTypes::Auto;
    return isKnown ? theme : MainSceneThemeTypes::Normal_Day;
}

// The day includes its first hour and excludes the night's first: with settings of 6 and 18, hour
// 6 is day and hour 18 is night. The day setting has to be the smaller one, or no hour counts as
// day.
bool IsDay()
{
    const auto hour = static_cast<float>(Services::timeManager->GetDayOfHour());
    return hour >= GlobalSetting::GetValueByName("mainSceneDayThemeTime") &&
           hour < GlobalSetting::GetValueByName("mainSceneNightThemeTime");
}

/// As if he had been there all the time: whoever is switched on would else show how he joins a battle.
void StandBy(const Node* hero)
{
    // Null and models without an Animator are passed over, so callers needn't check.
    if (auto* animator = hero != nullptr ? hero->Get<Engine::Animator>() : nullptr)
    {
        animator->Play("Idle");
        animator->SetLayerWeight(1, 1);
        animator->SetTrigger("Standby_A");
    }
}

// Gives null for an index beyond the list as well as for an empty place, so a scene with fewer
// places filled in needs no special case.
Node* At(const MainSceneUI::Places& places, size_t index)
{
    return index < places.size() ? places[index].Get() : nullptr;
}

} // namespace

// The theme comes before SetEnvironmentState because it chooses the Environment that is switched
// there. The formation is only read here; models are placed by CheckHeroData or RefreshHeroList.
void MainSceneUI::OnCreated()
{
    Services::mainScene = GetNode();
    if (const Node* first = At(HeroList, 0))
    {
        // Taken from the first stand only, so the stands have to share this parent for
        // SetEnvironmentState to switch them together.
        heroGroup = first->GetParent();
    }
    SetMainSceneTheme(ReadTheme());
    SetEnvironmentState(true);
    formation = ReadFormation();
    IsAwake = true;
    ShowMainScenePanel();
    LumoplayChannel::ChannelManager::GetInstance().ToggleFloatingMenu(true);
}

void MainSceneUI::OnEnabled()
{
    Engine::Gestures::FingerDown().Add<&MainSceneUI::HandleOnFingerDown>(*this);
    Engine::Gestures::FingerUp().Add<&MainSceneUI::HandleOnFingerUp>(*this);
    // Pairs each subscription with its removal, so that switching the scene off and on doesn't
    // leave a handler registered twice.
    WhenOff(
        [this]
        {
            Engine::Gestures::FingerDown().Remove<&MainSceneUI::HandleOnFingerDown>(*this);
            Engine::Gestures::FingerUp().Remove<&MainSceneUI::HandleOnFingerUp>(*this);
        });
}

void MainSceneUI::OnDestroyed()
{
    StoreRelaxations(); // the pool outlives the scene
}

// Day and night

void MainSceneUI::SetMainSceneTheme(MainSceneThemeTypes type)
{
    MainSceneThemeType = type;
    // All themes go off first, so that only the chosen one is on at the end.
    for (const auto& theme : SceneThemes)
    {
        if (theme)
        {
            theme->SetActive(false);
        }
    }
    // A type out of range keeps the former Environment and SceneRenderType, and these are switched
    // on again below.
    if (type >= MainSceneThemeTypes::Normal_Day && type <= MainSceneThemeTypes::Auto)
    {
        // Auto is settled here, at the moment of the call; the scene follows the clock only when
        // the theme is set again.
        const bool isDay =
            type == MainSceneThemeTypes::Auto ? IsDay() : type == MainSceneThemeTypes::Normal_Day;
        Environment = At(SceneThemes, isDay ? 0 : 1);
        SceneRenderType =
            isDay ? SceneRenderingControllerTypes::NormalDay : SceneRenderingControllerTypes::NormalNight;
    }
    SetSceneRenderingController(SceneRenderType);
    if (Environment)
    {
        Environment->SetActive(true);
    }
}

Node* MainSceneUI::SetSceneRenderingController(SceneRenderingControllerTypes type)
{
    const bool isKnown =
        type >= SceneRenderingControllerTypes::NormalDay && type <= SceneRenderingControllerTypes::WorldBoss;
    // An unknown type is lit like HeroInfo.
    const auto chosen = isKnown ? type : SceneRenderingControllerTypes::HeroInfo;
    // The enum starts at 1 and the list at 0, so HeroInfo, which is 3, takes the place with index
    // 2. The list has to keep the order of the enum.
    Node* const controller = At(RenderingControllers, static_cast<size_t>(chosen) - 1);
    if (controller != nullptr)
    {
        controller->SetActive(true);
        // One that was on all the time would not take the picture back by itself.
        LumoplayRenderMasterControlAgent::ConnectWithSceneRenderParams(controller, true);
    }
    // Done even when no controller was found, so each call also turns the drawing of the scene on.
    LumoplayRenderMasterControlAgent::ToggleSceneContentRendering(true);
    return controller;
}

void MainSceneUI::ResetSceneRenderingController()
{
    // The exchange clears the flag, so the whole theme is set anew once, and Auto reads the clock
    // again. Otherwise only the lighting is taken back.
    if (std::exchange(IsNeedRefreshTheme, false))
    {
        SetMainSceneTheme(MainSceneThemeType);
    }
    else
    {
        SetSceneRenderingController(SceneRenderType);
    }
}

void MainSceneUI::SetEnvironmentState(bool state)
{
    if (Environment)
    {
        Environment->SetActive(state);
    }
    // Only a real change gets here; a repeated call with the same state leaves the heroes' poses
    // alone.
    if (heroGroup && heroGroup->IsActiveSelf() != state)
    {
        heroGroup->SetActive(state);
        for (const auto& hero : Heros)
        {
            StandBy(hero.Get());
        }
    }
    LumoplayRenderMasterControlAgent::ToggleSceneContentRendering(state);
}

void MainSceneUI::ShowMainScenePanel()
{
    UIManager::ShowHeader();
}

// Gives the main camera back the home scene's angle and pose after a screen that changed them, as
// the recruit stage does with its 18. Without CutScene or a controller only the angle is set.
void MainSceneUI::ResetCamera()
{
    constexpr float fieldOfView = 32;
    LumoplayRenderMasterControlAgent::SetMainCameraFOV(fieldOfView);
    if (CutScene && Services::mainCameraController)
    {
        Services::mainCameraController->SwitchToStatic(CutScene->GetPosition(), CutScene->GetRotation(),
                                                       TavRender::CameraUpdateMode::Immediate);
    }
}

void MainSceneUI::SetActive(bool isActive)
{
    GetNode().SetActive(isActive);
}

// The team

void MainSceneUI::CheckHeroData()
{
    // Compares each stand's models with the id wanted there. A hero who merely changes stands is
    // destroyed too: when 7, 9 becomes 9, 7, both models go and RefreshHeroList makes them again.
    const std::vector<int> wanted = ReadFormation();
    for (size_t i = 0; i < HeroList.size(); ++i)
    {
        if (!HeroList[i])
        {
            continue;
        }
        for (const Node* model : HeroList[i]->GetChildren())
        {
            const auto id = Engine::ParseInt(model->GetName());
            // PlaceHero named the models by hero id; children whose names are no numbers are left
            // alone. A stand beyond the end of a shorter formation loses its hero.
            if (id && (i >= wanted.size() || wanted[i] != *id))
            {
                DestroyHeroModel(*id);
            }
        }
    }
    // RefreshHeroList reads the member, so it has to be set first.
    formation = wanted;
    RefreshHeroList();
    // Comes last because RefreshHeroList gives the stands the camera's full rotation, which this
    // replaces by an upright one.
    LookAtCamera();
}

// Clears the stands and fills them from formation. Models of heroPool are hidden and used again,
// while performances go back to the pool and are requested anew.
void MainSceneUI::RefreshHeroList()
{
    // PlayRelaxation has to stop before StoreRelaxations empties the list it indexes.
    StopAllRoutines();
    ++refreshes;
    for (const auto& model : std::exchange(Heros, {}))
    {
        if (model)
        {
            model->SetActive(false);
        }
    }
    StoreRelaxations();
    const size_t count = std::min(formation.size(), HeroList.size());
    // Set in full before the loop, since each place reports back once, perhaps while the loop
    // still runs. With no places nothing reports, and PlayRelaxation isn't started.
    loadingRelaxations = static_cast<int>(count);
    const int refresh = refreshes;
    // If placing a hero leads to another refresh, that one has set up its own count, and this loop
    // ends rather than disturb it.
    for (size_t i = 0; i < count && refresh == refreshes; ++i)
    {
        Node* const stand = HeroList[i].Get();
        Node* const model = stand != nullptr ? CreateHeroModel(formation[i]) : nullptr;
        if (model == nullptr)
        {
            // A place without a model still reports, or the count would never reach zero and the
            // others would not perform.
            OnRelaxationLoaded(nullptr, nullptr);
            continue;
        }
        if (Services::mainCamera)
        {
            stand->SetLocalRotation(Services::mainCamera->GetRotation());
        }
        PlaceHero(*stand, formation[i]);
    }
}

// Needs a successful CreateHeroModel for the same id just before: the pool entry and the hero's
// records are used unchecked.
void MainSceneUI::PlaceHero(Node& stand, int heroId)
{
    const auto hero = InstanceDataManager::GetInstance().GetHeroByInstanceID(heroId);
    Node& model = *heroPool[heroId].node;
    // CheckHeroData and HandleOnFingerUp read the hero id back from this name.
    model.SetName(Engine::ToText(heroId));
    model.SetParent(&stand, false);
    model.SetLocalPosition(Vector3(0));
    model.SetLocalEuler(Vector3(0));
    ParticleScaler::ChangeObjectScale(&model, hero->Item->ScalingSize);
    model.SetActive(true);
    // Added before the performance is requested, because PlayRelaxation takes its pause from the
    // size of Heros.
    Heros.emplace_back(model);
    StandBy(&model);
    LoadRelaxation(model, hero->CharacterItem->RelaxActionPath);
}

/// Null for a hero that the player hasn't got, and for one without a model.
Node* MainSceneUI::CreateHeroModel(int heroId)
{
    const auto hero = InstanceDataManager::GetInstance().GetHeroByInstanceID(heroId);
    if (!hero || !hero->Item || !hero->CharacterItem)
    {
        Engine::Log::Warning(Engine::Concat("the formation has a hero that the player has not: ", heroId));
        return nullptr;
    }
    // A model made earlier is used again; an entry whose node is gone is loaded and overwritten.
    if (const auto known = heroPool.find(heroId); known != heroPool.end() && known->second.node)
    {
        return known->second.node.Get();
    }
    const std::string& path = hero->CharacterItem->HighModelURL;
    // Loaded while the caller waits, so that PlaceHero can use the model at once.
    const auto source = AssetLoader::LoadAsset<Engine::Template>(path);
    if (!source)
    {
        return nullptr;
    }
    Node& model = source->Instantiate();
    // FindTouchedHero accepts only nodes with this tag.
    model.SetTag(Tags::Player);
    model.Add<MainSceneActorEvent>().mainSceneUI = *this;
    heroPool[heroId] = {model, path};
    return &model;
}

// Takes the entry out of heroPool first, so the next CreateHeroModel loads afresh. An id that
// isn't there is ignored, and the bundle is let go even if the node has already vanished.
void MainSceneUI::DestroyHeroModel(int heroId)
{
    const auto model = heroPool.extract(heroId);
    if (!model)
    {
        return;
    }
    if (model.mapped().node)
    {
        model.mapped().node->Destroy();
    }
    AssetLoader::UnloadAssetBundle(model.mapped().path, true);
}

void MainSceneUI::LookAtCamera()
{
    if (!Services::mainCamera)
    {
        return;
    }
    for (const auto& stand : HeroList)
    {
        if (stand)
        {
            Vector3 way = Services::mainCamera->GetPosition() - stand->GetPosition();
            // Without the height the stand turns only about the vertical: for a camera at (0, 3,
            // -10) and a stand at the origin the way is (0, 0, -10), and the hero doesn't lean
            // back.
            way.y = 0;
            stand->SetRotation(Engine::LookRotation(way));
        }
    }
}

// What they do while nobody calls them

void MainSceneUI::LoadRelaxation(Node& model, const std::string& path)
{
    // A hero without a performance counts as settled at once.
    if (path.empty())
    {
        OnRelaxationLoaded(nullptr, nullptr);
        return;
    }
    const auto loaded =
        [self = Engine::Ref(this), refresh = refreshes, wearer = Engine::Ref(model)](Node* made)
    {
        // A result from an earlier refresh must not lower the present count, so it goes straight
        // back to the pool, as it does when the scene is gone. The wearer is held by reference
        // because his model may be destroyed meanwhile.
        if (self && self->refreshes == refresh)
        {
            self->OnRelaxationLoaded(wearer.Get(), made);
        }
        else if (made != nullptr)
        {
            PoolManager::GetInstance().Store(made);
        }
    };
    PoolManager::GetInstance().InstantiateTemplate(loaded, path, Vector3(0), {1, 0, 0, 0});
}

/// One less to wait for, whatever came of it.
void MainSceneUI::OnRelaxationLoaded(Node* model, Node* performance)
{
    auto* const behaviour =
        performance != nullptr ? performance->Get<TavGamePlay::SkillBehaviour>() : nullptr;
    // Kept only if it has a SkillBehaviour and its hero still exists; any other instance returns
    // to the pool.
    if (behaviour != nullptr && model != nullptr)
    {
        behaviour->InitActorDataForRelax(*model);
        relax.emplace_back(behaviour);
    }
    else if (performance != nullptr)
    {
        PoolManager::GetInstance().Store(performance);
    }
    // The last one to report starts the turns. Until then relax may still grow; afterwards it
    // stays the same until the next refresh.
    if (--loadingRelaxations == 0)
    {
        StopRoutine(playRelaxRoutine);
        playRelaxRoutine = StartRoutine(PlayRelaxation(), "idle performances");
    }
}

void MainSceneUI::StoreRelaxations()
{
    // The list is emptied before its entries are handed over, and each performance is reset first
    // so that it doesn't enter the pool still running.
    for (const auto& performance : std::exchange(relax, {}))
    {
        if (performance)
        {
            performance->Reset();
            PoolManager::GetInstance().Store(&performance->GetNode());
        }
    }
}

/// Everybody has his turn before anybody has another. A small team leaves longer pauses.
Engine::Routine MainSceneUI::PlayRelaxation()
{
    // Five heroes get the setting itself as the pause in seconds, and two get three more.
    const int interval =
        GlobalSetting::GetIntByName("relaxPlayInterval") + 5 - static_cast<int>(Heros.size());
    // Entries below playCount still wait for their turn, and those from it on have had theirs.
    // With no performances the routine ends at once.
    size_t playCount = relax.size();
    while (playCount > 0)
    {
        co_await Engine::WaitSeconds(interval);
        const auto draw = static_cast<size_t>(Engine::Random::Look(0, static_cast<float>(playCount)));
        // The draw may equal playCount, so it is held to the last waiting index. With A, B, C and
        // a draw of 0, A performs and is swapped with C; the next draw is between C and B.
        const size_t chosen = std::min(draw, --playCount);
        // A performance that no longer exists still uses up its turn.
        if (relax[chosen])
        {
            relax[chosen]->StartPerformingForRelax();
        }
        std::swap(relax[chosen], relax[playCount]);
        if (playCount == 0)
        {
            // All have had their turn, so everyone waits again; the loop runs until the routine is
            // stopped.
            playCount = relax.size();
        }
    }
}

// Taps

Node* MainSceneUI::FindTouchedHero() const
{
    constexpr float reach = 100;
    // Uses the last touch in the list, and nothing counts while the scene is off or a widget lies
    // under the finger.
    const auto& touches = Engine::Input::GetTouches();
    if (touches.empty() || !GetNode().IsActive() || !Services::mainCameraComponent ||
        Engine::InterfaceCamera::IsOverWidget(touches.back().position))
    {
        return nullptr;
    }
    const Engine::Ray ray = Services::mainCameraComponent->ScreenToRay(Vector3(touches.back().position, 0));
    const auto hit = Engine::Physics::Raycast(ray, reach);
    if (!hit || !hit->collider || hit->collider->GetNode().GetTag() != Tags::Player)
    {
        return nullptr;
    }
    // This is the collider's own node, so the collider has to sit on the model that PlaceHero
    // named for the id to be readable.
    return &hit->collider->GetNode();
}

void MainSceneUI::HandleOnFingerDown(int, Engine::Vector2)
{
    if (Node* const touched = FindTouchedHero())
    {
        currentClickHero = touched;
    }
}

// Counts as a tap only if the finger leaves the same model that was last pressed; sliding from one
// hero to another opens nothing.
void MainSceneUI::HandleOnFingerUp(int, Engine::Vector2)
{
    const Node* const touched = FindTouchedHero();
    if (touched == nullptr || !(currentClickHero == touched))
    {
        return;
    }
    currentClickHero = nullptr;
    if (const auto id = Engine::ParseInt(touched->GetName()))
    {
        ShowHeroInfo(*id, 0);
    }
}

// Only the hero id reaches the panel; the page index plays no part.
void MainSceneUI::ShowHeroInfo(int heroId, int)
{
    UIManager::ShowUIPanel("HeroInfoPanelNew", true, {Engine::Value::OfInt(heroId)});
}

} // namespace Client

DESCRIBE_ENUM(Client::MainSceneThemeTypes, Normal_Day, Normal_Night, Auto)
DESCRIBE_ENUM(Client::SceneRenderingControllerTypes, NormalDay, NormalNight, HeroInfo, Drunby, BossChallenge,
              AllianceBoss, DrawCard, WorldBoss)

DESCRIBE(Client::MainSceneActorEvent, Engine::Component)
{
    Field("mainSceneUI", &Self::mainSceneUI);
}

DESCRIBE(Client::MainSceneUI, Engine::Component)
{
    using Client::MainSceneThemeTypes;
    Field("HeroList", &Self::HeroList);
    Field("Heros", &Self::Heros);
    Field("Shadow", &Self::Shadow);
    Field("Environment", &Self::Environment);
    Field("SceneRenderingController", &Self::SceneRenderingController);
    Field("CutScene", &Self::CutScene);
    Field("RelaxPool", &Self::RelaxPool);
    Field("MainSceneThemeType", &Self::MainSceneThemeType);
    Field("SceneThemes", &Self::SceneThemes);
    Field("SceneRenderType", &Self::SceneRenderType);
    Field("RenderingControllers", &Self::RenderingControllers);
    Field("IsNeedRefreshTheme", &Self::IsNeedRefreshTheme);
    Field("HeroInfoScene", &Self::HeroInfoScene);
    Field("IsAwake", &Self::IsAwake);
    Method("SetMainSceneTheme", &Self::SetMainSceneTheme);
    Method(
        "SetThemeDayCallBack", +[](Self& self) { self.SetMainSceneTheme(MainSceneThemeTypes::Normal_Day); });
    Method(
        "SetThemeNightCallBack",
        +[](Self& self) { self.SetMainSceneTheme(MainSceneThemeTypes::Normal_Night); });
    Method("SetSceneRenderingController", &Self::SetSceneRenderingController);
    Method("ResetSceneRenderingController", &Self::ResetSceneRenderingController);
    Method("SetEnvironmentState", &Self::SetEnvironmentState);
    Method("ShowMainScenePanel", &Self::ShowMainScenePanel);
    // Accepts the call and does nothing; the header shown by ShowMainScenePanel stays.
    Method(
        "CloseMainScenePanel", +[](Self&) {});
    Method("ResetCamera", &Self::ResetCamera);
    Method("CheckHeroData", &Self::CheckHeroData);
    Method("RefreshHeroList", &Self::RefreshHeroList);
    Method("LookAtCamera", &Self::LookAtCamera);
    Method("SetActive", &Self::SetActive);
    Method("ShowHeroInfo", &Self::ShowHeroInfo);
}
