#pragma once

#include "engine/core/Delegate.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Animator;
class PositionTween;
class TransformTween;
} // namespace Engine

namespace TavGamePlay
{
class SkillBehaviour;
}

namespace Client
{

struct HeroCharacterItem;

/// The stage on which a recruited hero shows himself: leaves and light, then the hero and what he can do,
/// until both slide to where the screen wants them. A new recruit cuts the one before him short.
class HeroDrunbySceneUI : public Engine::Component
{
public:
    using Node = Engine::Node;

    // What the scene fills.
    std::vector<Engine::Link<Node>> Leaves;
    Engine::Link<Node> Camera; // its pose
    Engine::Link<Node> HeroPoint;
    Engine::Link<Node> Room;
    Engine::Link<Node> Stage;
    Engine::Link<Node> TransfromPoint; // where HeroPoint rests
    Engine::Link<Engine::TransformTween> TweenTransform;
    Engine::Link<Engine::PositionTween> StageTweenPos;
    Engine::Link<Node> UpStarOrQualityEffect;
    Engine::Link<Node> HaloEffect;  // of a hero whom the player
    Engine::Link<Node> BirthEffect; // had before, like this one

    // What the scripts choose.
    float WaitBirthTime = 0;  // from the opening to the hero
    float WaitEffectTime = 0; // from there to what he shows
    Engine::Delegate<void()> OnFinish;
    bool IsNewHero = false;
    float heroMaxHeight = 1.7f; // taller ones are shrunk
    Engine::Vector3 stagePos{-1.2f, -2, -106.6f};

    Engine::Ref<Node> Hero;
    std::shared_ptr<const HeroCharacterItem> characterItem;
    std::map<int, Engine::Ref<Node>> heroDic; // that were loaded, by character
    Engine::Ref<Engine::Animator> heroAnimator;
    Engine::Ref<TavGamePlay::SkillBehaviour> skill; // with which he greets

    void StartYouShow(int heroCid);
    void Reset();
    /// Of the animation that he is greeted with.
    float GetAnimationClipLength() const;

private:
    void OnDisabled() override;
    void OnDestroyed() override;

    void CreateHero(int heroCid);
    void Present(Node* model);
    void LoadPerformance();
    void DropPerformance();
    void ShrinkHero();
    Engine::Routine StartShow();
    Engine::Routine PlayEffect();
    void Perform();

    int presentations = 0; // what an earlier one still loads is dropped
};

} // namespace Client
