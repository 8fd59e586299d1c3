/*
 * Fills the boss's part of the battle screen and shows what is being cast. ConfigBossInfo comes
 * first: it chooses the ordinary or the alliance set of bars, forgets the last boss and takes over
 * the new one. RefreshBossInfo then copies his health and gauge into the chosen widgets. A boss's
 * casts go to a fixed bar, those of others to bars that follow them, and his skill timers are kept
 * by icon. Floating widgets arrive through callbacks, which check again whether they can still be
 * used.
 */
#include "client/actors/Actor.h"
#include "client/assets/PoolManager.h"
#include "client/base/Tags.h"
#include "client/battle/BossCircle.h"
#include "client/config/DescriptionFormatter.h"
#include "client/config/GlobalConstants.h"
#include "client/config/GlobalSetting.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/MonsterHero.h"
#include "client/heroes/Skill.h"
#include "client/hud/BattleMainUI.h"
#include "client/hud/BossSkillsTimer.h"
#include "client/hud/EnemySkillProgressBar.h"
#include "client/hud/HudEffects.h"
#include "client/hud/SkillIconFloating.h"
#include "client/hud/SkillProgresBar.h"
#include "client/records/HeroRecords.h"
#include "client/records/LevelRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/SkillItem.h"
#include "client/render/camera/UIFollowTarget.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Numbers.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Grid.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"
#include "engine/widgets/Sprite.h"

/// The boss: health, gauge, buffs, and what he and everybody else cast.
namespace Client
{

using TavGamePlay::BattleModules;
using TavGamePlay::BossCircle;

namespace
{

// Moves the node up or down only; x and z stay.
void SetHeight(Engine::Node& node, float y)
{
    const Engine::Vector3 place = node.GetLocalPosition();
    node.SetLocalPosition({place.x, y, place.z});
}

} // namespace

/// From here on seven digits no longer hold it.
std::string BattleMainUI::WriteHealth(float health)
{
    constexpr float large = 10'000'000;
    // 12345678 goes through int64_t and is written with all of its digits.
    return health < large ? Engine::ToText(health) : Engine::ToText(static_cast<int64_t>(health));
}

void BattleMainUI::ChooseBossBars()
{
    const bool isAlliance = BattleTerms::Of(GetBattle()).Is(BattleModules::MPVE_ALLIANCEBOSS);
    for (const auto& bar : {HPProgressBar, SheildProgressBar, SuckCureSheildBar})
    {
        // Both sets exist side by side, and exactly one of them is switched on.
        bar->GetNode().SetActive(!isAlliance);
    }
    for (const auto& bar :
         {AlliacneBossHPProgressBar, AlliacneBossSheildProgressBar, AlliacneBossSuckCureSheildProgressBar})
    {
        bar->GetNode().SetActive(isAlliance);
    }
    // The chosen set is remembered, so that RefreshBossInfo need not ask for the kind of battle
    // again.
    bossBars = isAlliance ? HealthBars{AlliacneBossHPProgressBar.Get(), AlliacneBossSheildProgressBar.Get(),
                                       AlliacneBossSuckCureSheildProgressBar.Get()}
                          : HealthBars{HPProgressBar.Get(), SheildProgressBar.Get(), SuckCureSheildBar.Get()};
    // The alliance bar carries its own label, found beneath it by name.
    _hPValue = isAlliance ? AlliacneBossHPProgressBar->GetNode().FindChild("HP_Value")->Get<Engine::Label>()
                          : HPValue.Get();
}

void BattleMainUI::ConfigBossInfo()
{
    const bool isAlliance = BattleTerms::Of(GetBattle()).Is(BattleModules::MPVE_ALLIANCEBOSS);
    const bool hasBoss = static_cast<bool>(BossCircle::Of(GetBattle()).boss);
    ChooseBossBars();
    // Cleared before the new boss is looked up: in a battle without one RefreshBossInfo then stops
    // at the null hero and shows nothing of the last boss.
    boss = nullptr;
    bossHero = nullptr;
    // Forgets the numbers last written, so that the new boss's health is written even if it equals
    // the last one's.
    shownHealth = {};
    AllianceBossInfoContainer->SetActive(isAlliance);
    BossInfoTopBg->SetActive(!isAlliance);
    BossInfoContainer->FindChild("CountDown_Container")->SetActive(!isAlliance);
    if (isAlliance)
    {
        UIManager::ShowTipPanel("TeamChatPanel");
        RefreshContainerState();
        UIManager::ShowTipPanel("AllianceBossBattleUI");
        leftTimeLabel = BossInfoContainer->FindChild("AllianceBossInfo/CountDownContainer/leftTimeLabel")
                            ->Get<Engine::Label>();
    }
    else if (hasBoss)
    {
        const Node& clock = *BossInfoContainer->FindChild("CountDown_Container");
        clock.FindChild("timeFlagLabel")
            ->Get<Engine::Label>()
            ->SetText(DescriptionFormatter::GetInstance().DescFormat("ui_battleMainUI_countDown"));
        leftTimeLabel = clock.FindChild("leftTimeLabel")->Get<Engine::Label>();
    }
    // TakeBoss reads the boss's hero without asking whether there is a boss, so this check must
    // come first.
    if (hasBoss)
    {
        TakeBoss();
        InitBossBuffIcon();
        ConfigBossInfoBtn();
    }
    // Outside alliance battles the container starts hidden, even with a boss.
    if (!isAlliance)
    {
        BossInfoContainer->SetActive(false);
    }
}

void BattleMainUI::TakeBoss()
{
    boss = BossCircle::Of(GetBattle()).boss;
    bossHero = boss->Hero;
    if (const Node* name = BossInfoContainer->FindChild("Name"))
    {
        const auto monster = std::dynamic_pointer_cast<MonsterHero>(bossHero);
        // The name that the map gives this enemy goes before the one in the hero's record; a
        // missing or empty one falls back to the record.
        const bool isNamed = monster && monster->MapEnemyItem && !monster->MapEnemyItem->Name.empty();
        name->Get<Engine::Label>()->SetText(isNamed ? monster->MapEnemyItem->Name : bossHero->Item->ItemName);
    }
    const bool hasGauge = bossHero->CharacterItem->CKLType != CKLTypes::None;
    CKLProgressBar->GetNode().SetActive(hasGauge);
    // The skill bar stands at -30 when there is a gauge and at -5 when there is none.
    SetHeight(BossSkillBarWidget->GetNode(), hasGauge ? -30.0f : -5.0f);
    if (hasGauge)
    {
        BossInfoContainer->FindChild("bg")->Get<Engine::Sprite>()->SetSpriteName("ckl_container_bg");
        // At least 1, because RefreshBossInfo divides by it.
        greatestGauge = std::max(TavAux::GlobalSetting::GetValueByName("MaxCKLValue"), 1.0f);
    }
}

void BattleMainUI::RefreshBossInfo()
{
    if (!isBossShown || !bossHero)
    {
        return;
    }
    const std::pair health(bossHero->GetHP(), bossHero->GetMaxHP());
    // Stores the new pair and compares the old one in a single step, so the text is built only
    // when the health or its maximum has changed.
    if (std::exchange(shownHealth, health) != health)
    {
        _hPValue->SetText(Engine::Concat(WriteHealth(health.first), " / ", WriteHealth(health.second)));
    }
    bossBars.Show(*bossHero);
    // The gauge's node is active only for a boss with a gauge, and for him TakeBoss has set
    // greatestGauge. A value of 50 out of 200 gives a share of 0.25 and the text 25%.
    if (CKLProgressBar->GetNode().IsActive())
    {
        const float share = bossHero->CKLValue / greatestGauge;
        CKLProgressBar->SetValue(share);
        CKLValue->SetText(Engine::Concat(Engine::ToInt(share * 100), "%"));
    }
}

Engine::Vector3 BattleMainUI::GetGaugePosition() const
{
    return CKLProgressBar->GetNode().GetPosition();
}

void BattleMainUI::ConfigBossInfoBtn()
{
    // The battle's type is asked first, so an MPVE battle gets -124 whatever its module is.
    const float height = BattleTerms::Of(GetBattle()).type == TavGamePlay::BattleTypes::MPVE ? -124.0f
                         : BattleTerms::Of(GetBattle()).Is(BattleModules::PVE_World_Boss)    ? 95.0f
                                                                                             : 0.0f;
    BossInfoBtn->SetLocalPosition({0, height, 0});
    BossInfoBtn->SetActive(BattleTerms::Of(GetBattle()).GetLevel().NeedBossIntroduce &&
                           CanShowBossIntroduce());
}

void BattleMainUI::OnBossInfoBtnClicked(Node&)
{
    const auto& enemies = BattleTerms::Of(GetBattle()).GetLevel().EnemyIds;
    // Both levels are checked, as front() of an empty list is undefined. The first enemy of the
    // first group is the one introduced.
    if (!enemies.empty() && !enemies.front().empty())
    {
        UIManager::ShowTipPanel("BossIntroducePanel",
                                {Engine::ToValue(enemies.front().front()), Engine::ToValue(false)});
    }
}

void BattleMainUI::ShowBossSkillsTime(const std::string& icon, float time)
{
    // The icon is the key: a skill shown again under the same icon restarts its timer and gets no
    // second one.
    auto timer = std::find_if(bossSkillTimers.begin(), bossSkillTimers.end(),
                              [&](auto& one) { return one.first == icon; });
    if (timer == bossSkillTimers.end())
    {
        // The node in the layout serves as the pattern, and each new icon gets a copy beside it
        // under the same parent.
        const Node& first = *BossInfoContainer->FindChild("BossSkillsTimeBar/Skill");
        Node& copy = first.Clone(first.GetParent(), false);
        copy.SetLocalScale(Engine::Vector3(1));
        // The result of insert is kept, since inserting may invalidate the iterator that was
        // passed in.
        timer = bossSkillTimers.insert(timer, {icon, &copy});
    }
    auto& clock = *timer->second->Get<BossSkillsTimer>();
    clock.UseTime = time;
    clock.Icon = icon;
    clock.ResetData();
    timer->second->SetActive(true);
}

void BattleMainUI::ShowPlayerSkillBar(TavGamePlay::Actor& actor)
{
    const std::string& tag = actor.GetNode().GetTag();
    if (tag == Tags::Boss)
    {
        // A skill with an operation hint uses the other of the boss's two bars.
        const bool hasHint = actor.CurrentSkill &&
                             actor.CurrentSkill->Item->BossSkillBarOperationHint != SkillOperationHint::None;
        (hasHint ? BossSickSkillBarWidget : BossSkillBarWidget)->InitProgressBar(actor);
        return;
    }
    // An actor whose tag is not listed here shows no cast.
    for (const char* known :
         {Tags::Alliance, Tags::Hostage, Tags::Summon, Tags::Npc, Tags::Player, Tags::Enemy})
    {
        if (tag == known)
        {
            ShowFloatingCast(actor);
            return;
        }
    }
}

void BattleMainUI::ShowFloatingCast(TavGamePlay::Actor& actor)
{
    // Holds a reference that can be tested, because the actor may be gone when the widget arrives.
    const auto arrived = [actor = Engine::Ref(&actor)](Engine::Node* made)
    {
        auto* bar = made != nullptr ? made->Get<EnemySkillProgressBar>() : nullptr;
        if (bar == nullptr)
        {
            return;
        }
        // By then he may also have died or finished the cast. The widget goes back to the pool, as
        // nobody would need it.
        if (!actor || actor->IsDead() ||
            !actor->IsTurnedOn(TavGamePlay::Actor::InCheckPointBattleState::SkillAttacking))
        {
            PoolManager::GetInstance().Store(made);
            return;
        }
        made->SetLocalScale(Engine::Vector3(1));
        // Kept out of sight until the follower puts it in its place; otherwise it could appear for
        // a moment where it was last used.
        made->SetPosition(TavAux::GlobalConstants::Vector3_OutSideWorld);
        // A node from the pool may still have its follower from an earlier use, so one is added
        // only if it is missing.
        auto* known = made->Get<UIFollowTarget>();
        auto& follower = known != nullptr ? *known : made->Add<UIFollowTarget>();
        follower.Follow(actor->GetActorPartByIndex(4), follower.Offset);
        bar->InitProgressBar(*actor);
    };
    HudEffects::Take("TavPrefabs/UI/BattleUI/Enemy_Skill_Progress.prefab", arrived);
}

void BattleMainUI::ShowBeCastingSkillIcon(int skillId, SkillProgresBar& target)
{
    const SkillButton* button = GetSkillButtonById(skillId);
    // The icon starts from the player's button, so a skill without one shows no icon.
    if (button == nullptr)
    {
        return;
    }
    // Read now and copied into the callback, which therefore does not depend on the button still
    // being there.
    const Engine::Vector3 start = button->GetNode().GetPosition();
    const auto arrived = [start, skillId, target = Engine::Ref(&target)](Engine::Node* made)
    {
        if (auto* icon = made != nullptr ? made->Get<SkillIconFloating>() : nullptr)
        {
            icon->ConfigDisplayInfo(skillId, start,
                                    SkillIconFloating::SkillIconFloatingType::FloatingToProgressBar,
                                    target.Get());
        }
    };
    HudEffects::Take("TavPrefabs/UI/BattleUI/skill_icon_show.prefab", arrived, start);
}

void BattleMainUI::InitBossBuffIcon()
{
    buffs.Init(BuffIconGrid->GetNode(), BuffIconSlots::Order::OldestFirst);
}

} // namespace Client
