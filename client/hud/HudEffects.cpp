/*
 * Fetches templates from the pool, puts them under a parent and gives them back, and changes the
 * alpha of widgets. Fetching works through callbacks: the caller's function gets the node when the
 * pool hands it over, so it has to bring along what it needs. ShowOn builds on TakeOnto, and
 * TakeOnto on PutInto. Nothing is remembered between calls.
 */
#include "client/hud/HudEffects.h"
#include "client/assets/PoolManager.h"
#include "client/base/Services.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/Node.h"
#include "engine/widgets/AlphaTween.h"
#include "engine/widgets/Widget.h"

namespace Client
{

void HudEffects::PutInto(Engine::Node& node, Engine::Node& parent)
{
    node.SetParent(&parent, false);
    // A node from the pool may bring the scale and place of its last use, so both are set anew.
    node.SetLocalScale(Engine::Vector3(1));
    node.SetLocalPosition(Engine::Vector3(0));
}

void HudEffects::Take(const std::string& path, std::function<void(Engine::Node*)> arrived,
                      Engine::Vector3 place)
{
    const auto made = [arrived = std::move(arrived), place](Engine::Node* node)
    {
        if (node != nullptr)
        {
            node->SetPosition(place); // a new one stands where its parent does
        }
        arrived(node);
    };
    PoolManager::GetInstance().InstantiateTemplate(made, path, place, {1, 0, 0, 0},
                                                   Services::scenePanels.Get());
}

void HudEffects::TakeOnto(Engine::Node& parent, const std::string& path, Taken taken)
{
    // Held as a Ref, the parent can be asked later whether it still exists.
    const auto arrived = [parent = Engine::Ref(&parent), taken = std::move(taken)](Engine::Node* effect)
    {
        if (effect == nullptr)
        {
            // With nothing loaded, the caller's function is not called.
            return;
        }
        if (!parent)
        {
            PoolManager::GetInstance().Store(effect);
            return;
        }
        PutInto(*effect, *parent);
        taken(*effect);
    };
    PoolManager::GetInstance().InstantiateTemplate(arrived, path, Engine::Vector3(0), {1, 0, 0, 0}, &parent);
}

void HudEffects::Restart(Engine::Node& effect)
{
    // Off first, since switching on what is already on would start nothing.
    effect.SetActive(false);
    effect.SetActive(true);
}

void HudEffects::ShowOn(Engine::Node& parent, const std::string& path, float seconds)
{
    TakeOnto(parent, path,
             [seconds](Engine::Node& effect) { PoolManager::GetInstance().Store(&effect, seconds); });
}

void HudEffects::FadeIn(Engine::Widget& container, float seconds)
{
    container.SetAlpha(0);
    Engine::AlphaTween::Begin(container.GetNode(), seconds, 1);
}

void HudEffects::Hide(Engine::Widget& container)
{
    // A fade still running would raise the alpha again after it is set to 0.
    if (auto* fading = container.Get<Engine::AlphaTween>())
    {
        fading->SetEnabled(false);
    }
    container.SetAlpha(0);
}

Engine::Vector3 HudEffects::ToInterface(Engine::Vector3 scenePoint)
{
    const auto& scene = Services::mainCameraComponent;
    const auto& interface = Services::uiCameraComponent;
    if (!scene || !interface)
    {
        // Without both cameras nothing can be converted, and the origin stands in.
        return Engine::Vector3(0);
    }
    const Engine::Vector3 screen = scene->WorldToScreen(scenePoint);
    const Engine::Vector3 place = interface->ScreenToWorld({screen.x, screen.y, 0});
    return {place.x, place.y, 0};
}

} // namespace Client
