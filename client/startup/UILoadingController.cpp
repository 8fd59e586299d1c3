/*
 * Runs the opening of the log-in scene by a timer. OnCreated puts the object at its starting place
 * and OnStarted begins the slide and arms two steps, which OnFrame then takes once each: first the
 * logo, then the connection.
 */
#include "client/startup/UILoadingController.h"
#include "client/base/Services.h"
#include "client/net/NetWorkConnection.h"
#include "client/net/StartUpRoad.h"
#include "engine/animation/PositionTween.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/io/Resources.h"
#include "engine/scene/Template.h"
#include "engine/scene/Time.h"

namespace TavAux
{

using Client::Services;

namespace
{

constexpr Engine::Vector3 Start{0, -30, -80};
constexpr float SlideDuration = 0.8f;
constexpr const char* UI_LOGO_URL = "TavPrefabs/UI/Loading/UI_Loading_Logo";
// Both delays count from OnStarted: the logo comes just after the slide of 0.8 seconds, the
// connection about half a second later.
constexpr float LogoAnimationDelay = 0.83f;
constexpr float SwitchNetworkDelay = 1.3f;

} // namespace

void UILoadingController::OnCreated()
{
    GetNode().SetPosition(Start);
}

void UILoadingController::OnStarted()
{
    timer = 0;
    canPlayLogoAnimation = true;
    canSwitchNetwork = true;
    tween = Engine::PositionTween::Begin(GetNode(), SlideDuration, Engine::Vector3(0), true);
}

void UILoadingController::OnFrame()
{
    // The time is tested before this frame's is added. With frames of 0.5 seconds the tests see 0,
    // 0.5, 1.0 and 1.5: the logo comes in the third frame, the connection in the fourth.
    if (canPlayLogoAnimation && timer >= LogoAnimationDelay)
    {
        canPlayLogoAnimation = false;
        PlayLogoAnimation();
    }
    if (canSwitchNetwork && timer >= SwitchNetworkDelay)
    {
        canSwitchNetwork = false;
        ShowSwitchNetworkPanel();
    }
    timer += Engine::Time::Delta();
}

void UILoadingController::PlayLogoAnimation()
{
    const auto logo = Engine::Resources::Load<Engine::Template>(UI_LOGO_URL);
    // Without a logo the opening still goes on, since the connection has a flag of its own.
    if (!logo || !Services::scenePanels)
    {
        Engine::Log::Error(Engine::Concat("the logo ", UI_LOGO_URL, " cannot be shown"));
        return;
    }
    Engine::Node& shown = logo->Instantiate(Services::scenePanels.Get());
    shown.SetLocalPosition(Engine::Vector3(0));
    shown.SetLocalScale(Engine::Vector3(1));
}

void UILoadingController::ShowSwitchNetworkPanel()
{
    // The slide is stopped before the tilt may move the same object.
    if (tween)
    {
        tween->SetEnabled(false);
    }
    Services::netWorkConnection->GetRoad().SwitchNetWork();
    GetNode().Send("EnableGyroscope"); // a phone's tilt moves the picture, where the object has that part
}

} // namespace TavAux

DESCRIBE(TavAux::UILoadingController, Engine::Component) {}
