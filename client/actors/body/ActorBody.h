#pragma once

#include "client/actors/ComponentLocator.h"
#include "engine/core/Math.h"

namespace Engine
{
class Animator;
class CapsuleCollider;
class Renderer;
} // namespace Engine

namespace TavGamePlay
{

/// The model that a fighter wears: taken from the pool, scaled, coloured, given back. Without one, all that
/// touches it is passed over.
class ActorBody : public Engine::Component
{
public:
    using Locators = Client::ComponentLocator::Locators;

    Engine::Ref<Engine::Node> Avatar;
    Engine::Vector3 OldLocalScale{1}; // the model's, once it is set up
    std::vector<int> PlanarShadowCasterIDs;

    /// What ranges, spacing and places are measured with.
    float ActorRadius() const { return colliderRadius * scale; }
    float ActorHeight() const;
    Engine::Animator* ActorAnimator() const;
    Engine::CapsuleCollider* CapsuleCollider() const;
    std::vector<Engine::Renderer*> GetShadowCasters() const;

    /// A place on the model by its number in `Locators`; the fighter's own node when there is none.
    virtual Engine::Node& GetActorPartByIndex(int index) const;
    Engine::Node& GetActorPart(Locators part) const { return GetActorPartByIndex(static_cast<int>(part)); }

    void ChangeAvatarScale(float factor);
    /// Presets of the material consoles; the model's own come back with the two resets.
    void ChangeActorColor(int colorId);
    void ResetActorColor() { ChangeActorColor(originalColor); }
    void ChangeActorSpecialEffect(int specialId);
    void ResetSpecialEffect() { ChangeActorSpecialEffect(originalSpecialEffect); }

    void AddShadow();
    void RemoveShadow();
    /// The model back to its pool, as it was when it came.
    void StoreAvatar();

protected:
    struct Look
    {
        float scale = 1;
        int color = 0;
        int specialEffect = 0;
    };
    /// Puts a model on. The old one goes first.
    void Wear(Engine::Node& model, const Look& look, bool needRefreshRadius);
    float GetScale() const { return scale; }

    bool isInstantiated = false; // only then do its animations call

private:
    void FitToScale();

    Engine::Ref<Engine::Animator> animator;
    Engine::Ref<Engine::CapsuleCollider> capsule;
    Engine::Ref<Client::ComponentLocator> locator;
    float colliderRadius = 0; // at scale 1
    float scale = 1;
    int originalColor = 0;
    int originalSpecialEffect = 0;
};

} // namespace TavGamePlay
