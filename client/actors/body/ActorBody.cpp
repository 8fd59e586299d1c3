/*
 * Puts a model on a fighter and takes it off again. Wear returns the old model to the pool, links
 * the new one with its animator, capsule and locator, and then applies scale, colour and special
 * effect. StoreAvatar is its counterpart: it removes what this wearer left on the model and clears
 * the links. While no model is worn those links are empty, so the methods that read them answer
 * with null, an empty list or the fighter's own node.
 */
#include "client/actors/body/ActorBody.h"
#include "client/assets/PoolManager.h"
#include "client/base/Services.h"
#include "client/render/looks/LumoMaterialConsole.h"
#include "client/render/looks/ParticleScaler.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/Renderer.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/CharacterController.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using Agent = TavRender::LumoplayRenderMasterControlAgent;
using TavRender::LumoMaterialConsole;

namespace
{

// Calls use for each console that exists, which may be none: a model can lack its locator, and a
// locator either console.
template <class Use> void ForEachConsole(const Client::ComponentLocator* locator, Use use)
{
    if (locator == nullptr)
    {
        return;
    }
    for (LumoMaterialConsole* console :
         {locator->bodyMaterialConsole.Get(), locator->accessoryMaterialConsole.Get()})
    {
        if (console != nullptr)
        {
            use(*console);
        }
    }
}

} // namespace

// Read from the controller, which FitToScale sets, so it includes the scale; 0 without a
// controller.
float ActorBody::ActorHeight() const
{
    const auto* controller = Get<Engine::CharacterController>();
    return controller != nullptr ? controller->height : 0;
}

Engine::Animator* ActorBody::ActorAnimator() const
{
    return animator.Get();
}

Engine::CapsuleCollider* ActorBody::CapsuleCollider() const
{
    return capsule.Get();
}

std::vector<Engine::Renderer*> ActorBody::GetShadowCasters() const
{
    std::vector<Engine::Renderer*> casters;
    for (size_t i = 0; locator && i < locator->shadowCasters.size(); ++i)
    {
        // The list keeps the locator's order, and an entry can be null if its link is empty.
        casters.push_back(locator->shadowCasters[i].Get());
    }
    return casters;
}

Engine::Node& ActorBody::GetActorPartByIndex(int index) const
{
    // A negative index turns into a huge number here, so the one comparison with the size catches
    // both ends.
    const auto part = static_cast<size_t>(index);
    Engine::Node* place =
        locator && part < locator->BodyPartsLocator.size() ? locator->BodyPartsLocator[part].Get() : nullptr;
    // A missing part falls back to the fighter's node, so callers can always hang something on the
    // result.
    return place != nullptr ? *place : GetNode();
}

void ActorBody::Wear(Engine::Node& model, const Look& look, bool needRefreshRadius)
{
    // Must come before StoreAvatar, or the effects would go into the pool with the old model.
    if (Avatar)
    {
        Client::PoolManager::MoveAttached(*Avatar, GetNode()); // effects stay with who wears them
    }
    // Works on the links of the old model, so it has to run before they are overwritten below.
    StoreAvatar();
    Avatar = &model;
    model.SetTag(GetNode().GetTag());
    scale = look.scale;
    originalColor = look.color;
    originalSpecialEffect = look.specialEffect;
    Client::ParticleScaler::ChangeObjectScale(&model, scale);
    OldLocalScale = model.GetLocalScale();
    animator = model.Get<Engine::Animator>();
    if (animator) // one from the pool has gone on in there: it is born like a new one
    {
        const auto controller = animator->GetController();
        animator->SetController({});
        animator->SetController(controller);
    }
    capsule = model.Get<Engine::CapsuleCollider>();
    locator = model.Get<Client::ComponentLocator>();
    // Needs the new scale and capsule, both set above.
    FitToScale();
    // Without the flag the former radius stays, so a change of model need not change how near
    // others can come.
    if (needRefreshRadius && capsule)
    {
        colliderRadius = capsule->radius;
    }
    // 0 stands for no change of colour, and likewise for the special effect below.
    if (originalColor != 0)
    {
        ResetActorColor();
    }
    if (originalSpecialEffect != 0)
    {
        ResetSpecialEffect();
    }
}

// Gives the controller the capsule's size times the scale: a capsule 2 high at scale 1.5 makes it
// 3. If either is missing, the controller stays as it was.
void ActorBody::FitToScale()
{
    auto* controller = Get<Engine::CharacterController>();
    if (controller != nullptr && capsule)
    {
        controller->height = capsule->height * scale;
        controller->center = capsule->center * scale;
        controller->stepOffset = capsule->height * scale;
    }
}

void ActorBody::ChangeAvatarScale(float factor)
{
    // Factors multiply: 1.5 is undone by 1 / 1.5, while 0.5 after it would give 0.75. Without a
    // model only the number changes, and the next Wear replaces it with that of its look.
    scale *= factor;
    if (Avatar)
    {
        Client::ParticleScaler::ChangeObjectScale(Avatar.Get(), scale);
        OldLocalScale = Avatar->GetLocalScale();
        FitToScale();
    }
}

void ActorBody::ChangeActorColor(int colorId)
{
    ForEachConsole(locator.Get(),
                   [colorId](LumoMaterialConsole& console) {
                       console.ChangeMaterial(static_cast<LumoMaterialConsole::LumoMaterialPresets>(colorId));
                   });
}

void ActorBody::ChangeActorSpecialEffect(int specialId)
{
    // 1 turns the soft silhouette on and 0 turns it off; other ids change nothing.
    if (specialId == 1)
    {
        ForEachConsole(locator.Get(), [](LumoMaterialConsole& console) { console.EnableSoftSilhouette(); });
    }
    else if (specialId == 0)
    {
        ForEachConsole(locator.Get(), [](LumoMaterialConsole& console) { console.DisableSoftSilhouette(); });
    }
}

void ActorBody::AddShadow()
{
    // Shadows that are already registered stay as they are, so a change of size or renderers shows
    // only after RemoveShadow and a new call.
    if (!PlanarShadowCasterIDs.empty() || !locator || !capsule)
    {
        return;
    }
    // A body that reaches into the ground has its shadow cut off there.
    const bool reachesDown = capsule->center.y < capsule->height / 2;
    for (const auto& renderer : locator->shadowCasters)
    {
        if (renderer && renderer->GetNode().IsActive())
        {
            PlanarShadowCasterIDs.push_back(Agent::AddPlanarShadowCaster(*renderer, &GetNode(), reachesDown,
                                                                         ActorRadius(), ActorHeight()));
        }
    }
}

void ActorBody::RemoveShadow()
{
    // Takes the ids out of the field before deleting, which leaves it empty and lets AddShadow
    // work again.
    for (const int id : std::exchange(PlanarShadowCasterIDs, {}))
    {
        Agent::DeletePlanarShadowCaster(id);
    }
}

void ActorBody::StoreAvatar()
{
    if (!Avatar)
    {
        return;
    }
    // The shadow and the colour go while the locator is still linked; once it is cleared,
    // ChangeActorColor would reach no console.
    RemoveShadow();
    ChangeActorColor(0);
    if (animator)
    {
        animator->ResetParameters();
        animator->speed = 1; // or its next wearer would stand still
    }
    Client::PoolManager::GetInstance().Store(Avatar.Get());
    // The model now belongs to the pool and may be handed to another fighter, so no link to its
    // parts may remain here.
    Avatar = nullptr;
    animator = nullptr;
    capsule = nullptr;
    locator = nullptr;
}

} // namespace TavGamePlay
