/*
 * Builds and governs the row of skill buttons in the battle panel. Configure gathers the skills of
 * the players' fighters, Fill makes or reuses a button for each once the prefab is loaded, and
 * Insert adds those of later arrivals. Both go through Place, so a skill gets no second button.
 * Afterwards calls from outside reach the buttons through Find or the whole list, to change a
 * skill, block clicks or start the flying icon. Fill has to run before anything that uses the
 * grid.
 */
#include "client/hud/SkillBar.h"
#include "client/actors/Actor.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/assets/AssetLoader.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/config/DescriptionFormatter.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Hero.h"
#include "client/hud/BattleMainUI.h"
#include "client/hud/HudEffects.h"
#include "client/hud/SkillIconFloating.h"
#include "client/hud/SkillProgresBar.h"
#include "client/playerdata/Player.h"
#include "client/records/HeroRecords.h"
#include "client/records/SkillItem.h"
#include "client/script/CoreBindLua.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"
#include "engine/widgets/Grid.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

using TavGamePlay::Fighters;

namespace
{

constexpr const char* SkillButtonPath = "TavPrefabs/UI/BattleUI/SkillButton.prefab";

/// The small one, then the big one; those that he has.
std::vector<Skill*> GetActiveSkills(const TavGamePlay::Actor& actor)
{
    std::vector<Skill*> skills;
    const auto& own = actor.GetActorSkillManager()->GetSkills();
    for (const int id : {actor.Hero->CurrentSmallSkillId, actor.Hero->CurrentBigSkillId})
    {
        // Find gives null for a skill he does not have, so a fighter adds none, one or two
        // buttons.
        if (Skill* skill = TavGamePlay::ActorSkillManager::Find(own, id))
        {
            skills.push_back(skill);
        }
    }
    return skills;
}

} // namespace

void SkillBar::Configure()
{
    isShown = false;
    CollectSkills();
    Fill();
    ConfigureHint();
}

void SkillBar::CollectSkills()
{
    const auto& hostages = Services::clientBattleManager->PVPSimulatorHostageCids;
    const bool isSimulator = panel.GetTerms().Is(TavGamePlay::BattleModules::PVP_Simulator);
    skills.clear();
    for (const auto& actor : Fighters::Of(panel.GetBattle()).players)
    {
        const int character = actor->Hero->CharacterItem->ItemID;
        // In the simulator, fighters whose ItemID is among the hostages get no buttons; in other
        // battles the list plays no part.
        if (!isSimulator || std::find(hostages.begin(), hostages.end(), character) == hostages.end())
        {
            for (Skill* skill : GetActiveSkills(*actor))
            {
                skills.emplace_back(skill);
            }
        }
    }
}

void SkillBar::Fill()
{
    panel.SkillContainer->SetAlpha(0);
    grid = panel.SkillContainer->GetNode().FindChild("Skill_Grid")->Get<Engine::Grid>();
    if (panel.GetTerms().type == TavGamePlay::BattleTypes::PVP)
    {
        return;
    }
    for (const auto& button : buttons)
    {
        button->GetNode().SetActive(false);
    }
    // Put in front and in their old order, because Place takes from the front: with old buttons A,
    // B and C, a replay gives its first skill A again. Both lists must be settled before LoadPart,
    // whose callback fills buttons anew.
    spare.insert(spare.begin(), buttons.begin(), buttons.end()); // they keep their places in the grid
    buttons.clear();
    const auto fill = [this](const Engine::Template& source)
    {
        for (const auto& skill : skills)
        {
            // The skills are held by Ref since CollectSkills, and one that is gone by the time the
            // prefab has loaded is passed over.
            if (skill)
            {
                Place(source, *skill);
            }
        }
        grid->Reposition();
        if (panel.GetTerms().IsLesson() && !panel.IsInGuide())
        {
            HideButtons();
        }
        PlaceHint();
    };
    panel.LoadPart(SkillButtonPath, fill);
}

void SkillBar::Place(const Engine::Template& source, Skill& skill)
{
    // The SkillId of the existing buttons is compared, so a skill listed twice, or inserted after
    // Fill placed it, is ignored.
    if (Find(skill.InstanceID) != nullptr)
    {
        return;
    }
    SkillButton* button = nullptr;
    if (spare.empty())
    {
        button = source.Instantiate(&grid->GetNode()).Get<SkillButton>();
    }
    else
    {
        button = spare.front().Get();
        spare.erase(spare.begin());
        button->GetNode().SetActive(true);
    }
    buttons.emplace_back(button);
    HudEffects::PutInto(button->GetNode(), grid->GetNode());
    button->CanClick = true; // its last hero may have fallen while a target was chosen
    button->InitSkillData(skill);
}

void SkillBar::Insert(const TavGamePlay::ActorList& actors)
{
    for (const auto& actor : actors)
    {
        if (actor)
        {
            InsertOf(*actor);
        }
    }
}

void SkillBar::InsertOf(TavGamePlay::Actor& actor)
{
    const auto source = AssetLoader::LoadAsset<Engine::Template>(SkillButtonPath);
    // Until Fill has run there is no grid, and nothing is added.
    if (!source || !grid)
    {
        return;
    }
    for (Skill* skill : GetActiveSkills(actor))
    {
        Place(*source, *skill);
    }
    grid->repositionNow = true;
    PlaceHint();
}

void SkillBar::Change(int oldSkillId, Skill& newSkill)
{
    if (SkillButton* button = Find(oldSkillId))
    {
        button->InitSkillData(newSkill);
    }
}

void SkillBar::RefreshActors()
{
    for (const auto& button : buttons)
    {
        button->RefreshActor();
    }
}

void SkillBar::Show()
{
    // std::exchange stores the new state and returns the old, so a repeated call neither restarts
    // the fades nor calls the guide script again.
    if (std::exchange(isShown, true))
    {
        return;
    }
    HudEffects::FadeIn(*panel.SkillContainer);
    HudEffects::FadeIn(*panel.PlayerSkillBarContainer);
    if (panel.artifacts.IsUsed())
    {
        HudEffects::FadeIn(*panel.ArtifactSkillContainer);
    }
    auto& scripts = CoreBindLua::GetInstance();
    if (panel.IsInGuide() && scripts.IsInFirstBattleGuide())
    {
        scripts.IntoFirstBattleGuideModeFunc.Try(Engine::Ref(&panel));
    }
}

void SkillBar::Hide()
{
    if (std::exchange(isShown, false))
    {
        // Announced only if the bar was shown, so listeners hear it at most once for each Show.
        TavNotification::NotificationCenter::GetInstance().Announce(
            TavNotification::Events::HIDE_SKILL_BUTTON);
        HudEffects::Hide(*panel.SkillContainer);
        HudEffects::Hide(*panel.PlayerSkillBarContainer);
        HudEffects::Hide(*panel.ArtifactSkillContainer);
    }
}

void SkillBar::SetStatus(SkillButton::SkillStatus status)
{
    for (const auto& button : buttons)
    {
        button->SetStatus(status);
    }
}

void SkillBar::Enable()
{
    for (const auto& button : buttons)
    {
        // A button whose status is Disable, as after its hero's death, is left as it is; its cover
        // goes when the hero is back, in the button's OnActorIsBirth.
        if (button->GetStatus() != SkillButton::SkillStatus::Disable)
        {
            button->DisableCover->SetAlpha(0);
            button->CanClick = true;
        }
    }
}

void SkillBar::Disable(int exceptSkillId)
{
    for (const auto& button : buttons)
    {
        if (button->SkillId != exceptSkillId)
        {
            // Cover and CanClick are set apart from the status, so a cooldown goes on underneath
            // and Enable can undo this without having to restore anything.
            button->DisableCover->SetAlpha(1);
            button->CanClick = false;
        }
    }
}

void SkillBar::HideButtons()
{
    for (const auto& button : buttons)
    {
        button->GetNode().SetActive(false);
    }
}

SkillButton* SkillBar::Find(int skillId) const
{
    const auto found = std::ranges::find(buttons, skillId, [](const auto& one) { return one->SkillId; });
    return found != buttons.end() ? found->Get() : nullptr;
}

void SkillBar::ShowCast(int skillId, SkillProgresBar& target)
{
    const SkillButton* button = Find(skillId);
    if (button == nullptr)
    {
        return;
    }
    const Engine::Vector3 start = button->GetNode().GetPosition();
    // The start point is copied and the bar held by Ref, because the effect may arrive after the
    // button has moved or the bar is gone.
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

// The hint.

void SkillBar::ConfigureHint()
{
    constexpr int levelLimit = 10;
    // Level 10 still counts as a beginner, level 11 does not. The texts are set for beginners
    // only, as ShowHint shows the hint to no one else.
    isForBeginner = Services::player->GetLevel() <= levelLimit;
    panel.SkillHintContainer->SetAlpha(0);
    if (isForBeginner)
    {
        const auto& texts = DescriptionFormatter::GetInstance();
        const Engine::Node& hint = panel.SkillHintContainer->GetNode();
        hint.FindChild("SkillHintLabel1")
            ->Get<Engine::Label>()
            ->SetText(texts.DescFormat("ui_battleMainUI_skillHint1"));
        hint.FindChild("SkillHintLabel2")
            ->Get<Engine::Label>()
            ->SetText(texts.DescFormat("ui_battleMainUI_skillHint2"));
    }
}

/// Before the first button.
void SkillBar::PlaceHint()
{
    Engine::Node& hint = panel.SkillHintContainer->GetNode();
    // Two buttons share a column and an odd one takes its own: 5 buttons make 3 columns, so with
    // cells 100 wide the hint stands 310 to the left of the grid's position.
    const auto columns = static_cast<float>((buttons.size() + 1) / 2); // who joins may have only one
    const float left = grid->GetNode().GetLocalPosition().x - columns * grid->cellWidth - 10;
    hint.SetLocalPosition({left, hint.GetLocalPosition().y, 0});
}

void SkillBar::ShowHint()
{
    if (isForBeginner)
    {
        panel.SkillHintContainer->SetAlpha(1);
    }
}

void SkillBar::HideHint()
{
    panel.SkillHintContainer->SetAlpha(0);
}

} // namespace Client
