/*
 * Compares the skill buttons of the battle panel with the heroes and skills behind them, frame by
 * frame, and reports through FightWatch::Tell. Check takes the two current skills of each player's
 * hero to CheckButton, where Expect lets a mismatch last some frames before it counts. OnTap opens
 * a count in waits, which CheckButton carries on while the button stays ready. In the tenth frame
 * of a fight the look of the panel is collected, and in a replay compared with the one kept from
 * before. Forget has to come at the start of a fight; shown outlives it.
 */
#include "engine/core/Precompiled.h" // not as it is precompiled: private members are open here

#include "client/actors/Actor.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/base/Services.h"
#include "client/battle/Battle.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/Fighters.h"
#include "client/battle/TargetChoice.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/hud/BattleMainUI.h"
#include "client/records/SkillItem.h"
#include "client/skills/buffs/BuffManager.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Sprite.h"
#include "tools/watch/FightWatch.h"
#include "tools/watch/PanelRules.h"

namespace Tools
{

using Client::BattleMainUI;
using Client::Services;
using Client::SkillButton;
using Status = SkillButton::SkillStatus;
using TavGamePlay::Actor;
using TavGamePlay::ActorSkillManager;

namespace
{

std::map<std::string, int> wrongFrames; // in a row, by what is wrong and for which skill
std::map<int, int> waits;               // frames since a tap on a skill that looked ready

/// What is shown may follow what is so by some frames.
void Expect(bool isSo, const char* fault, int patience, int skill)
{
    // Fault and skill id make the key, so each pair has its own count.
    int& frames = wrongFrames[fault + std::to_string(skill)];
    frames = isSo ? 0 : frames + 1;
    // Equality tells it once per stretch: with a patience of 5 the fifth wrong frame in a row
    // reports, the sixth doesn't, and a right frame starts the count over.
    if (frames == patience)
    {
        FightWatch::Tell(fault, "skill " + std::to_string(skill));
    }
}

using Faces = std::map<std::string, std::string>; // by place
Faces shown;                                      // as the first blows fell the last time
int framesOfFight = 0;

void Collect(const Engine::Node& node, const std::string& path, Faces& faces)
{
    const auto* const widget = node.Get<Engine::Widget>();
    const auto* const sprite = node.Get<Engine::Sprite>();
    const bool isEmpty = sprite != nullptr && sprite->GetType() == Engine::Sprite::Type::Filled &&
                         sprite->GetFillAmount() == 0;
    // With all stars the automatic fight is free. Effects come when they are loaded.
    const std::string& name = node.GetName();
    const bool mayDiffer = name == "Lock" || name.ends_with("_effect");
    // Leaving here drops the children too, so whatever lies under a hidden node is not compared.
    if (!node.IsActive() || isEmpty || mayDiffer || (widget != nullptr && widget->GetColor().a < 0.05f))
    {
        return;
    }
    std::string place = path + "/" + name;
    // Siblings may share a name: the second Star becomes Star#2, the third Star#3. Without this
    // they would overwrite each other.
    for (int i = 2; faces.contains(place); ++i)
    {
        place = path + "/" + name + "#" + std::to_string(i);
    }
    const auto* const label = node.Get<Engine::Label>();
    const auto* const button = node.Get<SkillButton>();
    faces[place] = (label != nullptr ? label->GetText() : "") +
                   (sprite != nullptr ? sprite->GetSpriteName() : "") +
                   (button != nullptr ? "skill " + std::to_string(button->SkillId) : "");
    for (const Engine::Node* const child : node.GetChildren())
    {
        Collect(*child, place, faces);
    }
}

/// A fight that is repeated shows what it showed the first time.
void CompareWithFirst()
{
    Faces now;
    Collect(BattleMainUI::current->GetNode(), "", now);
    std::vector<Faces::value_type> different;
    if (Services::battle->phase.isReplay)
    {
        // Both maps are sorted by place, as this algorithm needs. A changed face appears twice,
        // once from each side: a label going from 3 to 4 gives "3" has gone and "4" has come.
        std::ranges::set_symmetric_difference(shown, now, std::back_inserter(different));
    }
    std::string words;
    for (const auto& [place, face] : different)
    {
        words += place + " \"" + face +
                 (now.contains(place) && now[place] == face ? "\" has come; " : "\" has gone; ");
    }
    if (!words.empty())
    {
        FightWatch::Tell("looks otherwise the second time", words);
    }
    // Kept after a replay too, so a further repeat is compared with the latest showing.
    shown = now;
}

/// To cast.
bool IsFree(const Actor& hero)
{
    const auto& buffs = *hero.GetBuffManager();
    return !hero.IsDead() && !buffs.CanNotCast() && !buffs.CanNotAttack() &&
           !hero.IsTurnedOn(Actor::InCheckPointBattleState::MovingAroundTarget);
}

void CheckButton(const Actor& hero, const Client::Skill& skill)
{
    const int id = skill.InstanceID;
    const SkillButton* const button = BattleMainUI::current->skills.Find(id);
    // The checks below read the button, so they need it to be present, active and tied to this
    // very hero and skill.
    const bool isHis = button != nullptr && button->GetNode().IsActive() && button->Owner.Get() == &hero &&
                       button->GetSkill() == &skill;
    Expect(isHis, "a hero's skill has no button", 20, id);
    if (!isHis)
    {
        return;
    }
    const Status status = button->status;
    const bool isDisabled = status == Status::Disable || status == Status::WaitingToRevive;
    Expect(!hero.IsDead() || isDisabled, "a fallen hero's skill looks usable", 5, id);
    if (hero.IsDead())
    {
        return;
    }
    const bool isCovered = button->DisableCover->GetAlpha() > 0;
    const bool isCoolingDown = status == Status::InInitCD || status == Status::InCD;
    const bool isReady = status == Status::Ready;
    Expect(!isDisabled, "a living hero's skill is disabled", 150, id);
    Expect(!isReady || skill.ReleaseCount > 0, "a skill looks ready without a charge", 30, id);
    Expect(!isCoolingDown || skill.ReleaseCount < 1, "a skill cools down with a charge left", 30, id);
    Expect(isCovered || button->CanClick, "a button looks usable and is deaf", 5, id);
    // While a choice is on, covered buttons are allowed.
    Expect(Services::battle->GetChoice().isOn || (!isCovered && button->CanClick),
           "a living hero's button is covered", 30, id);
    Expect(button->ReviveBtn->GetAlpha() == 0 && !button->AutoReviveObj->IsActive(),
           "a living hero is to be revived", 30, id);
    // Compared both ways: the sign missing during silence is as wrong as one that stays.
    Expect((button->SlienceCover->GetAlpha() > 0) == hero.GetBuffManager()->CanNotCast(),
           "the sign of silence is wrong", 5, id);
    Expect(!isReady || button->SkillCDCover->GetAlpha() == 0, "a ready skill is covered", 30, id);
    constexpr int longest = 150;
    // A button that has left Ready has answered the tap, and a hero who can't cast can't answer,
    // so both end the wait. Otherwise the 150th frame reports, once, as the count runs on past it.
    if (!isReady || !IsFree(hero))
    {
        waits.erase(id);
    }
    else if (waits.contains(id) && ++waits[id] == longest)
    {
        FightWatch::Tell("nothing comes of a skill's button", "skill " + std::to_string(id));
    }
}

} // namespace

void PanelRules::Forget()
{
    wrongFrames.clear();
    waits.clear();
    framesOfFight = 0;
}

void PanelRules::Check()
{
    const auto& battle = *Services::battle;
    if (battle.phase.GetState() != TavGamePlay::BattleStates::CheckPointBattle || !BattleMainUI::current ||
        !BattleMainUI::current->GetNode().IsActive())
    {
        // Frames must be in a row within a running fight, so a break in it starts the counts over.
        // The waits for taps are left.
        wrongFrames.clear();
        return;
    }
    if (++framesOfFight == 10)
    {
        CompareWithFirst();
    }
    for (const auto& hero : battle.fighters.players)
    {
        for (const int id : {hero->Hero->CurrentSmallSkillId, hero->Hero->CurrentBigSkillId})
        {
            // An id without a skill is passed over.
            if (const auto* skill = ActorSkillManager::Find(hero->GetActorSkillManager()->GetSkills(), id))
            {
                CheckButton(*hero, *skill);
            }
        }
    }
}

void PanelRules::OnTap(int skillId)
{
    const SkillButton* const button =
        BattleMainUI::current ? BattleMainUI::current->skills.Find(skillId) : nullptr;
    if (button == nullptr || !button->Owner)
    {
        return;
    }
    // The hero's other skill gives way to this one.
    std::erase_if(waits,
                  [&](const auto& wait)
                  {
                      // A wait whose button is gone is dropped as well, since nothing could carry
                      // it on.
                      const auto* const other = BattleMainUI::current->skills.Find(wait.first);
                      return other == nullptr || (other != button && other->Owner == button->Owner);
                  });
    if (IsFree(*button->Owner) && button->status == Status::Ready)
    {
        // emplace leaves a running count alone, so tapping again and again doesn't put off the
        // report.
        waits.emplace(skillId, 0);
    }
}

} // namespace Tools
