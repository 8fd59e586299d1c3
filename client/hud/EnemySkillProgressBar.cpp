/*
 * Shows the progress of an actor's cast on a pooled bar that follows it. ShowOver takes a node
 * from the pool and sets it up when it arrives, and OnFrame then carries the value from the cast
 * to the slider. The end of the cast, an interruption, a death or a new game returns the node. All
 * these ways share isEnding, so that a node is stored only once per use.
 */
#include "client/hud/EnemySkillProgressBar.h"
#include "client/actors/Actor.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/PoolManager.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/config/GlobalConstants.h"
#include "client/hud/HudEffects.h"
#include "client/records/SkillItem.h"
#include "client/render/camera/UIFollowTarget.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"
#include "engine/widgets/AlphaTween.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Picture.h"
#include "engine/widgets/ProgressBar.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

using TavNotification::EventKeys::ActorId;

void EnemySkillProgressBar::OnEnabled()
{
    using TavNotification::Events;
    auto& bus = TavNotification::NotificationCenter::GetInstance();
    bus.AddWhileOn<&EnemySkillProgressBar::OnInterrupting>(Events::SKILL_IS_INTERRUPTING, *this);
    bus.AddWhileOn<&EnemySkillProgressBar::OnActorIsDead>(Events::ACTOR_IS_DEAD, *this);
    bus.AddWhileOn<&EnemySkillProgressBar::OnPlayAgain>(Events::PLAY_AGAIN, *this);
    bus.AddWhileOn<&EnemySkillProgressBar::OnShowBattleUI>(Events::SHOW_BATTLE_UI, *this);
    bus.AddWhileOn<&EnemySkillProgressBar::OnHideBattleUI>(Events::HIDE_BATTLE_UI, *this);
}

void EnemySkillProgressBar::ShowOver(TavGamePlay::Actor& actor)
{
    // The actor is held by a Ref and checked on arrival, since it may be gone by the time the node
    // is made.
    const auto arrived = [actor = Engine::Ref(&actor)](Engine::Node* made)
    {
        auto* bar = made != nullptr ? made->Get<EnemySkillProgressBar>() : nullptr;
        if (bar == nullptr)
        {
            return;
        }
        // An actor that is dead or no longer attacking needs no bar, so the node goes straight
        // back.
        if (!actor || actor->IsDead() ||
            !actor->IsTurnedOn(TavGamePlay::Actor::InCheckPointBattleState::SkillAttacking))
        {
            PoolManager::GetInstance().Store(made);
            return;
        }
        made->SetLocalScale(Engine::Vector3(1));
        // The node waits out of sight until the follower places it, or it could flash at its
        // former position.
        made->SetPosition(TavAux::GlobalConstants::Vector3_OutSideWorld);
        // A node from the pool may have its follower from an earlier use, and a second one is not
        // added.
        auto* known = made->Get<UIFollowTarget>();
        auto& follower = known != nullptr ? *known : made->Add<UIFollowTarget>();
        follower.Follow(actor->GetActorPartByIndex(4), follower.Offset);
        bar->InitProgressBar(*actor);
    };
    HudEffects::Take("TavPrefabs/UI/BattleUI/Enemy_Skill_Progress.prefab", arrived);
}

void EnemySkillProgressBar::InitProgressBar(TavGamePlay::Actor& actor)
{
    // A reused bar still carries the flag and the interrupted look of its last use. Until the flag
    // is cleared, neither Store nor ConfigNoneMode would do anything.
    isEnding = false;
    InterruptText->SetAlpha(0);
    cast.Begin(actor);
    if (cast.GetItem() == nullptr)
    {
        Store();
        return;
    }
    // This chooses the slider that is written below, and it needs the item that was checked above.
    ShowSkill();
    cast.PostOperationHint(true);
    if (cast.GetMode() == CastPhases::ProgressMode::None)
    {
        // A cast with no phase to show ends at once, after its hint was posted, so that
        // ConfigNoneMode takes the hint back.
        ConfigNoneMode(0);
        return;
    }
    slider->SetValue(cast.GetValue());
    if (TweenAlphaEffect)
    {
        TweenAlphaEffect->Replay();
    }
}

void EnemySkillProgressBar::ShowSkill()
{
    const SkillItem& item = *cast.GetItem();
    // OnFrame writes to this link alone and needn't know which of the two bars is visible.
    slider = item.CanBeInterrupt ? ProgressBar : GrayProgressBar;
    ProgressBar->GetNode().SetActive(item.CanBeInterrupt);
    GrayProgressBar->GetNode().SetActive(!item.CanBeInterrupt);
    // ConfigNoneMode leaves the interrupted sprite behind, so the plain one is put back for the
    // next cast.
    SkillBarSprite->SetSpriteName("skill_bar");
    const bool hasIcon = !item.Icon.empty();
    SkillIcon->SetTexture(hasIcon ? AssetLoader::LoadAsset<Engine::Texture>(item.Icon) : nullptr);
    SkillIcon->SetAlpha(hasIcon ? 1.0f : 0.0f);
    SkillIconSprite->SetAlpha(hasIcon ? 0.0f : 1.0f);
    SkillName->SetText(item.Name);
}

void EnemySkillProgressBar::OnFrame()
{
    if (cast.GetMode() == CastPhases::ProgressMode::None)
    {
        return;
    }
    const bool goesOn = cast.Advance(Engine::Time::Delta());
    // The last value is drawn even when the cast has just ended.
    slider->SetValue(cast.GetValue());
    if (!goesOn)
    {
        ConfigNoneMode(0);
    }
}

void EnemySkillProgressBar::ConfigNoneMode(float delay)
{
    // An actor that dies within the 0.3 seconds after an interruption comes here twice. The second
    // call is dropped, and the first delay stands.
    if (isEnding)
    {
        return;
    }
    isEnding = true;
    cast.End();
    InterruptText->SetAlpha(1);
    SkillBarSprite->SetSpriteName("skill_bar_interrupt");
    cast.PostOperationHint(false);
    PoolManager::GetInstance().Store(&GetNode(), delay);
}

void EnemySkillProgressBar::Store()
{
    if (!isEnding)
    {
        isEnding = true;
        cast.End();
        // Unlike ConfigNoneMode, this shows no interruption and asks for no delay.
        PoolManager::GetInstance().Store(&GetNode());
    }
}

void EnemySkillProgressBar::OnInterrupting(Engine::Object*, TavNotification::TavEventArgs* arguments)
{
    // The event is heard by the bars of all actors, so each compares the id with that of its own
    // cast.
    if (arguments->Data.Get(ActorId) == cast.GetActorId())
    {
        ConfigNoneMode(0.3f);
    }
}

void EnemySkillProgressBar::OnActorIsDead(Engine::Object*, TavNotification::TavEventArgs* arguments)
{
    if (arguments->Data.Get(ActorId) == cast.GetActorId())
    {
        ConfigNoneMode(0);
    }
}

void EnemySkillProgressBar::OnShowBattleUI(Engine::Object*, TavNotification::TavEventArgs*)
{
    Widget->SetAlpha(1);
}

void EnemySkillProgressBar::OnHideBattleUI(Engine::Object*, TavNotification::TavEventArgs*)
{
    // Only the alpha changes: the cast goes on behind it, and the bar is up to date when it is
    // shown again.
    Widget->SetAlpha(0);
}

} // namespace Client

DESCRIBE(Client::EnemySkillProgressBar, Engine::Component)
{
    Field("Widget", &Self::Widget);
    Field("ProgressBar", &Self::ProgressBar);
    Field("GrayProgressBar", &Self::GrayProgressBar);
    Field("SkillIcon", &Self::SkillIcon);
    Field("SkillIconSprite", &Self::SkillIconSprite);
    Field("TweenAlphaEffect", &Self::TweenAlphaEffect);
    Field("SkillName", &Self::SkillName);
    Field("SkillBarSprite", &Self::SkillBarSprite);
    Field("InterruptText", &Self::InterruptText);
}
