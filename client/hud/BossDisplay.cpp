/*
 * Drives the boss's part of the battle panel: health, gauge, buff icons, skill timers, cast bar
 * and the button that introduces him. Configure prepares it for one battle by choosing the widgets
 * and taking the boss's hero; Show then uncovers it, and Refresh copies the hero's present numbers
 * into the widgets. Refresh does nothing until a boss has been found and Show has been called, and
 * a new Configure asks for a new Show. The widgets are the panel's own, so the choice of health
 * label is written back into the panel.
 */
#include "client/hud/BossDisplay.h"
#include "client/actors/Actor.h"
#include "client/battle/BossCircle.h"
#include "client/config/GlobalSetting.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/MonsterHero.h"
#include "client/heroes/Skill.h"
#include "client/hud/BattleMainUI.h"
#include "client/hud/BossSkillsTimer.h"
#include "client/hud/SkillProgresBar.h"
#include "client/records/HeroRecords.h"
#include "client/records/LevelRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/SkillItem.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Numbers.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Grid.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

using TavGamePlay::BossCircle;

namespace
{

void SetHeight(Engine::Node& node, float y)
{
    // x and z are read back first, because the position can only be set whole here and just the
    // height should change.
    const Engine::Vector3 place = node.GetLocalPosition();
    node.SetLocalPosition({place.x, y, place.z});
}

} // namespace

/// From here on seven digits no longer hold it.
std::string BossDisplay::WriteHealth(float health)
{
    constexpr float large = 10'000'000;
    return health < large ? Engine::ToText(health) : Engine::ToText(static_cast<int64_t>(health));
}

void BossDisplay::Configure()
{
    const bool isAlliance = panel.GetTerms().CanBeJoined();
    const auto& boss = BossCircle::Of(panel.GetBattle()).boss;
    ChooseBars();
    // What is left of the last battle goes first. If no boss is found below, hero stays null and
    // Refresh returns early. Emptying shownHealth makes the first real health differ from it, so
    // the label is written anew.
    hero = nullptr;
    shownHealth = {};
    isShown = false;
    panel.AllianceBossInfoContainer->SetActive(isAlliance);
    panel.BossInfoTopBg->SetActive(!isAlliance);
    panel.BossInfoContainer->FindChild("CountDown_Container")->SetActive(!isAlliance);
    if (isAlliance)
    {
        UIManager::ShowTipPanel("TeamChatPanel");
        panel.RefreshContainerState();
        UIManager::ShowTipPanel("AllianceBossBattleUI");
        panel.leftTime.ShowIn(*panel.BossInfoContainer->FindChild("AllianceBossInfo/CountDownContainer"));
    }
    else if (boss)
    {
        panel.leftTime.ShowIn(*panel.BossInfoContainer->FindChild("CountDown_Container"));
    }
    if (boss)
    {
        TakeBoss(*boss);
        TakeBuffPlaces();
        ConfigureButton();
    }
    // Here the container stays hidden until Show. In a battle that can be joined its state is left
    // alone, though Refresh still waits for Show there too.
    if (!isAlliance)
    {
        panel.BossInfoContainer->SetActive(false);
    }
}

// The panel holds two sets of three bars, and just one set is active at a time. bars and _hPValue
// are pointed at that same set, so Refresh needn't know which kind of battle it is. It runs early
// in Configure, before anything is drawn.
void BossDisplay::ChooseBars()
{
    const bool isAlliance = panel.GetTerms().CanBeJoined();
    for (const auto& bar : {panel.HPProgressBar, panel.SheildProgressBar, panel.SuckCureSheildBar})
    {
        bar->GetNode().SetActive(!isAlliance);
    }
    for (const auto& bar : {panel.AlliacneBossHPProgressBar, panel.AlliacneBossSheildProgressBar,
                            panel.AlliacneBossSuckCureSheildProgressBar})
    {
        bar->GetNode().SetActive(isAlliance);
    }
    if (isAlliance)
    {
        bars = {panel.AlliacneBossHPProgressBar.Get(), panel.AlliacneBossSheildProgressBar.Get(),
                panel.AlliacneBossSuckCureSheildProgressBar.Get()};
        panel._hPValue =
            panel.AlliacneBossHPProgressBar->GetNode().FindChild("HP_Value")->Get<Engine::Label>();
    }
    else
    {
        bars = {panel.HPProgressBar.Get(), panel.SheildProgressBar.Get(), panel.SuckCureSheildBar.Get()};
        panel._hPValue = panel.HPValue;
    }
}

void BossDisplay::TakeBoss(const TavGamePlay::Actor& boss)
{
    hero = boss.Hero;
    if (const Engine::Node* name = panel.BossInfoContainer->FindChild("Name"))
    {
        const auto monster = std::dynamic_pointer_cast<MonsterHero>(hero);
        // The level's own name for this enemy wins if it has one. A hero who isn't a monster, has
        // no map record or has an empty name there goes by his item's name.
        const bool isNamed = monster && monster->MapEnemyItem && !monster->MapEnemyItem->Name.empty();
        name->Get<Engine::Label>()->SetText(isNamed ? monster->MapEnemyItem->Name : hero->Item->ItemName);
    }
    const bool hasGauge = hero->CharacterItem->CKLType != CKLTypes::None;
    panel.CKLProgressBar->GetNode().SetActive(hasGauge);
    // With the gauge showing, the skill bar sits at -30 instead of -5, which leaves the gauge its
    // room.
    SetHeight(panel.BossSkillBarWidget->GetNode(), hasGauge ? -30.0f : -5.0f);
    if (hasGauge)
    {
        panel.BossInfoContainer->FindChild("bg")->Get<Engine::Sprite>()->SetSpriteName("ckl_container_bg");
        // Refresh divides by this, so it is held at 1 or more: a setting of 0 gives 1, while 100
        // stays 100.
        greatestGauge = std::max(TavAux::GlobalSetting::GetValueByName("MaxCKLValue"), 1.0f);
    }
}

void BossDisplay::Show()
{
    isShown = true;
    panel.BossInfoContainer->SetActive(true);
}

void BossDisplay::Refresh()
{
    if (!isShown || !hero)
    {
        return;
    }
    const std::pair health(hero->GetHP(), hero->GetMaxHP());
    // The exchange stores the new pair and hands back the old one, so the text is built again just
    // when the health or its maximum has changed. The bars below are refreshed each time
    // regardless.
    if (std::exchange(shownHealth, health) != health)
    {
        panel._hPValue->SetText(Engine::Concat(WriteHealth(health.first), " / ", WriteHealth(health.second)));
    }
    bars.Show(*hero);
    if (panel.CKLProgressBar->GetNode().IsActive())
    {
        // The same share fills the bar and gives the text: a value of 50 with a greatest of 100 is
        // 0.5, written as "50%".
        const float share = hero->CKLValue / greatestGauge;
        panel.CKLProgressBar->SetValue(share);
        panel.CKLValue->SetText(Engine::Concat(Engine::ToInt(share * 100), "%"));
    }
}

Engine::Vector3 BossDisplay::GetGaugePosition() const
{
    return panel.CKLProgressBar->GetNode().GetPosition();
}

void BossDisplay::ConfigureButton()
{
    const auto& terms = panel.GetTerms();
    // The battle's type is tested before its module, so an MPVE battle gets -124 even if it also
    // has the world boss module. Everything else falls to 0.
    const float height = terms.type == TavGamePlay::BattleTypes::MPVE           ? -124.0f
                         : terms.Is(TavGamePlay::BattleModules::PVE_World_Boss) ? 95.0f
                                                                                : 0.0f;
    panel.BossInfoBtn->SetLocalPosition({0, height, 0});
    panel.BossInfoBtn->SetActive(terms.GetLevel().NeedBossIntroduce && BattleMainUI::CanShowBossIntroduce());
}

/// Where a server decides, it names no record of his: there he is the level's first enemy.
void BossDisplay::Introduce() const
{
    const auto monster = std::dynamic_pointer_cast<MonsterHero>(hero);
    const auto& enemies = panel.GetTerms().GetLevel().EnemyIds;
    // Both the outer list and its first entry must be filled before front().front() may be read.
    // With no monster and ids {{7, 8}, {9}}, the panel opens for 7; with neither source it doesn't
    // open.
    if (monster || (!enemies.empty() && !enemies.front().empty()))
    {
        const int id = monster ? monster->InstanceID : enemies.front().front();
        UIManager::ShowTipPanel("BossIntroducePanel", {Engine::ToValue(id), Engine::ToValue(false)});
    }
}

void BossDisplay::ShowSkillTime(const std::string& icon, float seconds)
{
    // There is one timer for each icon. The first call for an icon clones the "Skill" node, and
    // later calls find that copy and start it over, so repeated casts add no nodes.
    auto timer = std::ranges::find(skillTimers, icon, [](const auto& one) { return one.first; });
    if (timer == skillTimers.end())
    {
        const Engine::Node& first = *panel.BossInfoContainer->FindChild("BossSkillsTimeBar/Skill");
        Engine::Node& copy = first.Clone(first.GetParent(), false);
        copy.SetLocalScale(Engine::Vector3(1));
        // insert may move the vector's storage, so timer is taken again from its result.
        timer = skillTimers.insert(timer, {icon, &copy});
    }
    auto& clock = *timer->second->Get<BossSkillsTimer>();
    clock.UseTime = seconds;
    clock.Icon = icon;
    // The start time is renewed before the node is switched on. A timer that has run out still
    // holds its old start, and its next frame would hide it again at once.
    clock.ResetData();
    timer->second->SetActive(true);
}

void BossDisplay::ShowCast(TavGamePlay::Actor& boss)
{
    // A boss without a current skill counts as having no hint and gets the ordinary bar.
    const bool hasHint =
        boss.CurrentSkill && boss.CurrentSkill->Item->BossSkillBarOperationHint != SkillOperationHint::None;
    (hasHint ? panel.BossSickSkillBarWidget : panel.BossSkillBarWidget)->InitProgressBar(boss);
}

// Init empties all places, so buffs shown before this call disappear and must be shown again.
void BossDisplay::TakeBuffPlaces()
{
    buffs.Init(panel.BuffIconGrid->GetNode(), BuffIconSlots::Order::OldestFirst);
}

} // namespace Client
