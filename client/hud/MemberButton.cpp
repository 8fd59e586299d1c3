/*
 * Shows one fighter as a button: an icon for his job that is also his health bar, his name, his
 * team number and a cover that darkens him. InitData ties the button to a fighter, and the other
 * methods do nothing visible until then. Health is read anew every frame, while the cover changes
 * through the events of death and birth and through RefreshState.
 */
#include "client/hud/MemberButton.h"
#include "client/actors/Actor.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/TargetChoice.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Hero.h"
#include "client/records/HeroRecords.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "engine/core/Describe.h"
#include "engine/core/Numbers.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

using TavGamePlay::BattleTypes;
using TavGamePlay::TargetChoice;

void MemberButton::OnEnabled()
{
    using TavNotification::Events;
    auto& bus = TavNotification::NotificationCenter::GetInstance();
    bus.AddWhileOn<&MemberButton::OnActorIsDead>(Events::ACTOR_IS_DEAD, *this);
    bus.AddWhileOn<&MemberButton::OnActorIsBirth>(Events::ACTOR_IS_BIRTH, *this);
}

void MemberButton::InitData(TavGamePlay::Actor* newActor)
{
    actor = newActor;
    if (auto* widget = Get<Engine::Widget>())
    {
        // Hidden by alpha alone: the node stays active and keeps its place in the list.
        widget->SetAlpha(actor ? 1.0f : 0.0f);
    }
    if (!actor)
    {
        return;
    }
    // Team numbers are asked of the server battle only in MPVE; otherwise a 1 is written and the
    // label switched off.
    const bool isShared = BattleTerms::Of(actor->GetBattle()).type == BattleTypes::MPVE;
    // The sprites are named by the job's number, so job 2 uses the sprite "2".
    HpIcon->SetSpriteName(Engine::ToText(actor->Hero->CharacterItem->JobType));
    NameLabel->SetText(actor->Hero->Item->ItemName);
    TeamNumber->SetText(Engine::ToText(isShared ? Services::serverBattleManager->GetTeamNumber(*actor) : 1));
    TeamNumber->GetNode().SetActive(isShared); // alone, the player's own number would read as a level
    ShowHealth();
    Cover->SetAlpha(actor->IsDead() ? 1.0f : 0.0f);
    RefreshState();
}

void MemberButton::ShowHealth() const
{
    if (actor)
    {
        // A dead fighter shows an empty icon, whatever his share of health says.
        HpIcon->SetFillAmount(actor->IsDead() ? 0 : actor->Hero->GetHPShare());
    }
}

void MemberButton::RefreshState()
{
    if (!actor)
    {
        return;
    }
    // While a target is being chosen, the cover marks who cannot be chosen, dead or alive.
    // Otherwise only the living are uncovered here, and the cover of the dead is left as it is.
    if (TargetChoice::Of(actor->GetBattle()).isOn)
    {
        Cover->SetAlpha(actor->CanBeChoosed ? 0.0f : 1.0f);
    }
    else if (!actor->IsDead())
    {
        Cover->SetAlpha(0);
    }
}

bool MemberButton::IsMine(const TavNotification::TavEventArgs& arguments) const
{
    // The events tell of any actor, so each button picks out its own by the id.
    return actor && arguments.Data.Get(TavNotification::EventKeys::ActorId) == actor->ActorId;
}

void MemberButton::OnActorIsDead(Engine::Object*, TavNotification::TavEventArgs* arguments)
{
    if (IsMine(*arguments))
    {
        Cover->SetAlpha(1);
    }
}

void MemberButton::OnActorIsBirth(Engine::Object*, TavNotification::TavEventArgs* arguments)
{
    if (IsMine(*arguments))
    {
        Cover->SetAlpha(0);
    }
}

void MemberButton::OnClick()
{
    TargetChoice::Tap(actor.Get());
}

} // namespace Client

DESCRIBE(Client::MemberButton, Engine::Component)
{
    Field("BgIcon", &Self::BgIcon);
    Field("HpIcon", &Self::HpIcon);
    Field("Cover", &Self::Cover);
    Field("NameLabel", &Self::NameLabel);
    Field("TeamNumber", &Self::TeamNumber);
}
