/*
 * Turns a fighter's news into what the interface shows of him: a bar over his head, numbers at his
 * body, floating names and icons, and entries on the battle panel. Attach, hooked up at static
 * initialization, adds the component on the first news; Follow subscribes it, and Hear passes each
 * piece of news to the Show overload for its type. The bar and the numbers come out of pools
 * through callbacks, which check again whether they are still wanted. Hear has tested `actor`
 * before a Show runs, but each Show must test `bar`, `numbers` or the panel for itself.
 */
#include "client/hud/FighterDisplay.h"
#include "client/actors/Actor.h"
#include "client/actors/ActorShow.h"
#include "client/assets/PoolManager.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/FightTemplates.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/hud/BattleMainUI.h"
#include "client/hud/HeroStatusInfoBar.h"
#include "client/hud/HudEffects.h"
#include "client/hud/ItemFlyToUIController.h"
#include "client/hud/NumberFloating.h"
#include "client/hud/SkillIconFloating.h"
#include "client/hud/SkillNameFloating.h"
#include "client/records/BuffEnums.h"
#include "client/records/HeroRecords.h"
#include "client/records/SkillItem.h"
#include "client/render/camera/UIFollowTarget.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Describe.h"
#include "engine/core/Rounding.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Widget.h"

namespace Client
{

using TavGamePlay::Actor;
using TavGamePlay::HeroStatusInfoBar;
using TavGamePlay::ImmuneTextType;
namespace News = TavGamePlay::News;

namespace
{

void Attach(Actor& actor)
{
    actor.GetNode().Add<FighterDisplay>().Follow(actor);
}

// Runs during static initialization, so nobody has to create this component by name. The comma
// expression discards the result of Add and leaves `true`, which gives the hook a variable to live
// in.
const bool isAttached = (Actor::OnFirstNews().Add(Engine::Delegate<void(Actor&)>::To<&Attach>()), true);

bool IsBoss(const Actor& actor)
{
    return actor.GetNode().GetTag() == Tags::Boss;
}

// The side is asked before the tag: a fighter with the boss tag who is not on the enemy side still
// gets the heroes' numbers.
const char* GetNumbersPath(const Actor& actor)
{
    const bool isEnemy = actor.Side == BattleSide::Enemy;
    return !isEnemy        ? "TavPrefabs/UI/NumbersFloating/HeroNumbersFloating.prefab"
           : IsBoss(actor) ? "TavPrefabs/UI/NumbersFloating/BossNumbersFloating.prefab"
                           : "TavPrefabs/UI/NumbersFloating/MonsterNumbersFloating.prefab";
}

// Named effects are matched first, and only what is left is sorted by its range of numbers.
ImmuneTextType GetImmuneText(int effectType)
{
    switch (static_cast<BuffEffectType>(effectType))
    {
    case BuffEffectType::Single_Physical_Damage:
    case BuffEffectType::AOE_Physical_Damage:
        return ImmuneTextType::Physical;
    case BuffEffectType::Single_Spell_Damage:
    case BuffEffectType::AOE_Spell_Damage:
        return ImmuneTextType::Spell;
    case BuffEffectType::SkillInterrupt:
        return ImmuneTextType::Interrupt;
    default:
        // Both ends are excluded: 301 and 399 give Control, 300 and 400 give Normal.
        return effectType > 300 && effectType < 400 ? ImmuneTextType::Control : ImmuneTextType::Normal;
    }
}

/// What floats up once, and goes back to its pool by itself.
template <class Widget, class Begin>
void Float(const char* path, const Engine::Ref<Actor>& actor, Begin begin)
{
    // The lambda holds its own copies of the Ref and of `begin`, so it does not depend on anything
    // local to Float when it is called.
    const auto arrived = [actor, begin](Engine::Node* made)
    {
        auto* const widget = made != nullptr ? made->Get<Widget>() : nullptr;
        // A node without the wanted component, or one whose fighter is no longer there, goes back
        // unused. That is why `begin` can take plain references and needs no checks of its own.
        if (widget == nullptr || !actor)
        {
            PoolManager::GetInstance().Store(made);
            return;
        }
        begin(*widget, *actor);
    };
    HudEffects::Take(path, arrived);
}

} // namespace

void FighterDisplay::Follow(Actor& fighter)
{
    // Set before the subscription, because Hear drops whatever reaches it while there is no actor.
    actor = &fighter;
    fighter.onNews.Add<&FighterDisplay::Hear>(*this);
}

void FighterDisplay::Hear(const TavGamePlay::ActorNews& news)
{
    if (actor)
    {
        // std::visit works on the variant beneath ActorNews, hence the cast. Overload resolution
        // picks the Show, so a new kind of news has to get its own overload here before this
        // compiles.
        std::visit([this](const auto& one) { Show(one); }, static_cast<const TavGamePlay::AnyNews&>(news));
    }
}

void FighterDisplay::Show(const News::Dressed&)
{
    // Bar and numbers hang on parts of the body. After a change of dress both are tied again to
    // the parts that GetActorPart returns now.
    PlaceBar();
    if (numbers)
    {
        numbers->ConfigPositionInfo(*actor, actor->GetActorPart(Actor::Locators::Body));
    }
}

void FighterDisplay::Show(const News::BarWanted&)
{
    // A bar that is already there is set up afresh instead of a second one being taken. A
    // short-lived fighter without one passes null, which BeginBar ignores, so he stays without a
    // bar.
    if (actor->IsShortLived() || bar)
    {
        BeginBar(bar.Get());
        return;
    }
    const auto arrived = [self = Engine::Ref(this)](Engine::Node* made)
    {
        auto* const arrivedBar = made != nullptr ? made->Get<HeroStatusInfoBar>() : nullptr;
        if (!self || !self->actor || self->actor->IsDead() || self->bar) // too late, or asked for twice
        {
            PoolManager::GetInstance().Store(made);
        }
        else
        {
            self->BeginBar(arrivedBar);
        }
    };
    TavGamePlay::TakeForFight(actor->GetBattle(), arrived, "TavPrefabs/UI/BattleUI/HeroStatusBar.prefab",
                              Engine::Vector3(0), {1, 0, 0, 0}, Services::scenePanels.Get());
}

void FighterDisplay::BeginBar(HeroStatusInfoBar* made)
{
    if (made != nullptr)
    {
        bar = made;
        actor->statusInfoBar = made;
        // The zero is the lifetime in seconds, which only a bar of type Time counts down.
        made->InitStatusBarInfo(*actor, HeroStatusInfoBar::StatusBarType::HP, 0);
        // The bar may still be at scale zero from its OnCreated or from an earlier use. Its own
        // OnFrame decides from then on whether it is seen.
        made->GetNode().SetLocalScale(Engine::Vector3(1));
        PlaceBar();
    }
}

void FighterDisplay::PlaceBar()
{
    if (bar)
    {
        Engine::Node& node = bar->GetNode();
        // A bar from the pool may still carry the follower of its last use. It is pointed at the
        // new head, so that two followers never pull at one node.
        auto* const follower = node.Get<UIFollowTarget>();
        (follower != nullptr ? *follower : node.Add<UIFollowTarget>())
            .Follow(actor->GetActorPart(Actor::Locators::Head));
    }
}

void FighterDisplay::Show(const News::BarEnded&)
{
    if (bar)
    {
        PoolManager::GetInstance().Store(&bar->GetNode());
        bar = nullptr;
        actor->statusInfoBar = nullptr; // the next who takes it is somebody else
    }
}

void FighterDisplay::Show(const News::BarHidden& news)
{
    if (bar)
    {
        bar->HPDisplay(!news.isHidden);
    }
}

void FighterDisplay::Show(const News::NumbersWanted&)
{
    // What is there goes back first, so a new request replaces the old numbers, while a second
    // request for a bar keeps the bar.
    Show(News::NumbersEnded{});
    const auto arrived = [self = Engine::Ref(this)](Engine::Node* made)
    {
        auto* const label = made != nullptr ? made->Get<NumberFloating>() : nullptr;
        if (label == nullptr)
        {
            return;
        }
        // Of two requests under way, the first to arrive is kept and the other finds `numbers`
        // taken. Without an avatar there is no body to hang the label on.
        if (!self || self->numbers || !self->actor || !self->actor->Avatar)
        {
            PoolManager::GetInstance().Store(made);
            return;
        }
        self->numbers = label;
        label->ConfigPositionInfo(*self->actor, self->actor->GetActorPart(Actor::Locators::Body));
    };
    HudEffects::Take(GetNumbersPath(*actor), arrived);
}

void FighterDisplay::Show(const News::NumbersEnded&)
{
    if (numbers)
    {
        PoolManager::GetInstance().Store(&numbers->GetNode());
        numbers = nullptr;
    }
}

void FighterDisplay::Show(const News::NumbersHidden& news)
{
    if (numbers)
    {
        // A positive time hides the numbers for that long; zero or less brings them back at once.
        if (news.seconds > 0)
        {
            numbers->HideForDuration(news.seconds);
        }
        else
        {
            numbers->ShowNumberFloating();
        }
    }
}

void FighterDisplay::Show(const News::Unseen&)
{
    // Only the alpha goes to 0: both stay attached and are still owned here. A later
    // InitStatusBarInfo sets that of the bar back to 1.
    if (numbers && numbers->Widget)
    {
        numbers->Widget->SetAlpha(0);
    }
    if (bar)
    {
        bar->Widget->SetAlpha(0);
    }
}

bool FighterDisplay::IsCounted(const Actor* attacker) const
{
    // Includes the test of `numbers`, so Damaged and Absorbed may use them without another check.
    // Blocked, Immune and Interrupted do not ask who struck.
    return numbers && actor->GetShow().CanShowNumbers(attacker);
}

void FighterDisplay::Show(const News::Damaged& news)
{
    if (IsCounted(news.attacker))
    {
        numbers->DamageShow(Engine::ToInt(news.damage), actor->Side, news.result);
    }
}

void FighterDisplay::Show(const News::Absorbed& news)
{
    if (IsCounted(news.attacker))
    {
        // Only the size of the amount counts: -35 and 35 both show as 35.
        numbers->ShieldAbsorbDamageShow(Engine::ToInt(std::abs(news.damage)));
    }
}

void FighterDisplay::Show(const News::Blocked& news)
{
    if (numbers)
    {
        numbers->BlockDamageShow(Engine::ToInt(news.damage));
    }
}

void FighterDisplay::Show(const News::Immune& news)
{
    if (numbers)
    {
        numbers->ShowImmuneHint(GetImmuneText(news.effectType));
    }
}

void FighterDisplay::Show(const News::Interrupted&)
{
    if (numbers)
    {
        numbers->ShowInterruptHint();
    }
}

void FighterDisplay::Show(const News::HealthChanged&)
{
    if (bar)
    {
        // Despite its name this redraws health, shield and absorbing shield together.
        bar->SetSheildProgressValue();
    }
}

void FighterDisplay::Show(const News::BuffNamed& news)
{
    if (numbers)
    {
        numbers->ShowBuffHint(news.name);
    }
}

/// A boss's are on the panel.
void FighterDisplay::Show(const News::BuffIcon& news)
{
    // A null icon means that the buff is over. The panel knows buffs by `buffKey` and shows their
    // layers, the bar knows them by `buffId` and gets no layers. Without a panel a boss's buffs
    // are dropped; they do not fall back to his bar.
    if (IsBoss(*actor))
    {
        if (BattleMainUI* const panel = Client::BattleMainUI::current.Get())
        {
            if (news.icon != nullptr)
            {
                panel->boss.ShowBuff(news.buffKey, *news.icon, news.layers);
            }
            else
            {
                panel->boss.RemoveBuff(news.buffKey);
            }
        }
    }
    else if (bar && news.icon != nullptr)
    {
        bar->ShowBuffIcon(news.buffId, *news.icon);
    }
    else if (bar)
    {
        bar->RemoveBuffIcon(news.buffId);
    }
}

void FighterDisplay::Show(const News::Casting&)
{
    if (BattleMainUI* const panel = Client::BattleMainUI::current.Get())
    {
        panel->ShowPlayerSkillBar(*actor);
    }
}

void FighterDisplay::Show(const News::SkillNamed& news)
{
    // Name and icon are copied out of the news, which is only a reference and need not last until
    // the label arrives.
    const auto begin = [name = news.name, icon = news.icon](SkillNameFloating& label, const Actor& caster)
    {
        label.GetNode().SetLocalScale(Engine::Vector3(1));
        label.StartShow(name, caster.Hero->CharacterItem->JobType, icon,
                        caster.GetActorPart(Actor::Locators::Body), 1.5f);
    };
    Float<SkillNameFloating>("TavPrefabs/UI/BattleUI/skill_name_show.prefab", actor, begin);
}

void FighterDisplay::Show(const News::SkillSuffered& news)
{
    const auto begin = [id = news.skillId](SkillIconFloating& icon, const Actor& target)
    {
        // Takes the position of the head at the moment the icon arrives, not the node itself,
        // whereas a skill's name is handed the body part.
        icon.ConfigDisplayInfo(id, target.GetActorPart(Actor::Locators::Head).GetPosition(),
                               SkillIconFloating::SkillIconFloatingType::SpreadOnActor);
    };
    Float<SkillIconFloating>("TavPrefabs/UI/BattleUI/skill_icon_show.prefab", actor, begin);
}

void FighterDisplay::Show(const News::SkillChanged& news)
{
    const std::string& tag = actor->GetNode().GetTag();
    const SkillReleaseTypes type = news.skill.Item->ReleaseType;
    BattleMainUI* const panel = Client::BattleMainUI::current.Get();
    // Only big and small skills of fighters tagged as player or NPC are passed on; `oldId` tells
    // the panel which one gives way.
    if (panel != nullptr && (tag == Tags::Player || tag == Tags::Npc) &&
        (type == SkillReleaseTypes::BigSkill || type == SkillReleaseTypes::SmallSkill))
    {
        panel->skills.Change(news.oldId, news.skill);
    }
}

void FighterDisplay::Show(const News::SkillAwaited& news)
{
    BattleMainUI* const panel = Client::BattleMainUI::current.Get();
    // Only a boss's skill without conditions is timed on the panel; one that has conditions is
    // passed over.
    if (panel != nullptr && IsBoss(*actor) && news.skill.Item->Conditions.empty())
    {
        panel->boss.ShowSkillTime(news.skill.Item->Icon, news.seconds);
    }
}

void FighterDisplay::Show(const News::Dropped& news)
{
    ItemFlyToUIController::FlyToUIByTypeID(news.kind, news.place);
}

void FighterDisplay::Show(const News::EnergyBallsWanted& news)
{
    if (BattleMainUI* const panel = Client::BattleMainUI::current.Get())
    {
        panel->energyBalls.Configure(news.places);
    }
}

void FighterDisplay::Show(const News::EnergyBallsLost&)
{
    if (BattleMainUI* const panel = Client::BattleMainUI::current.Get())
    {
        panel->energyBalls.Clear();
    }
}

void FighterDisplay::Show(const News::Introduced&)
{
    UIManager::ShowTipPanel("BossIntroducePanel", {Engine::ToValue(actor->Hero->InstanceID)});
}

void FighterDisplay::Show(const News::Violent&)
{
    UIManager::ShowTipPanel("AllianceBossViolentEffectPanel");
}

void FighterDisplay::Show(const News::Speaking& news)
{
    if (numbers)
    {
        // An empty text is the sign to close the bubble. Bubbles belong to the numbers, so a
        // fighter without them says nothing on screen.
        if (news.text.empty())
        {
            numbers->DisableChatBubble();
        }
        else
        {
            numbers->ShowChatBubble(static_cast<int>(Actor::Locators::Head), news.text, news.isKeptInScreen);
        }
    }
}

void FighterDisplay::Show(const News::Choosable& news)
{
    if (bar)
    {
        // Switches the bar's touch box along with the mark, so a tap on the bar counts only while
        // he can be chosen.
        bar->SetSelectFlagState(news.isChoosable);
    }
}

} // namespace Client

// Nothing is described by name, since all the component needs reaches it through Follow.
DESCRIBE(Client::FighterDisplay, Engine::Component) {}
