/*
 * Builds and updates the panel's row of skill buttons and its row of artifact buttons.
 * CollectSkills gathers the players' skills into allSkills, and ConfigSkillContainer turns that
 * list into buttons once the button's template has loaded, so the list must be filled before the
 * template arrives. Later changes go through InsertSkillButtons and ChangeSkillButton, which find
 * a button by its skill's id in the shared skillButtons. Artifact buttons are made from the skills
 * of the team's soul. The hint beside the row takes its place from the number of skill buttons.
 */
#include "client/actors/Actor.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/AssetUnloadMode.h"
#include "client/base/Services.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/config/DescriptionFormatter.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Hero.h"
#include "client/hud/ArtifactSkillButton.h"
#include "client/hud/BattleMainUI.h"
#include "client/hud/HudEffects.h"
#include "client/records/HeroRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/SkillItem.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/serverbattle/ServerTeamSoulActor.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"
#include "engine/widgets/Grid.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Sprite.h"

/// The buttons of the heroes' and the team's skills.
namespace Client
{

using TavGamePlay::BattleModules;
using TavGamePlay::BattleTypes;
using TavGamePlay::Fighters;

namespace
{

constexpr const char* SkillButtonPath = "TavPrefabs/UI/BattleUI/SkillButton.prefab";
constexpr const char* ArtifactButtonPath = "TavPrefabs/UI/BattleUI/ArtifactSkillButton.prefab";
constexpr int HintLevelLimit = 10;

// Walks the list from the front and gives the first button whose SkillId matches, or null. Every
// link in the list is followed, so an empty one must not be left in it.
template <class Button> Button* FindBySkill(const std::vector<Engine::Link<Button>>& buttons, int skillId)
{
    const auto found = std::find_if(buttons.begin(), buttons.end(),
                                    [&](const auto& one) { return one->SkillId == skillId; });
    return found != buttons.end() ? found->Get() : nullptr;
}

/// The small one, then the big one; those that he has.
std::vector<Skill*> GetActiveSkills(const TavGamePlay::Actor& actor)
{
    std::vector<Skill*> skills;
    for (const int id : {actor.Hero->CurrentSmallSkillId, actor.Hero->CurrentBigSkillId})
    {
        // An id for which the actor has no skill gives null and is left out, so the result holds
        // two skills at most and may be empty.
        if (Skill* skill = actor.GetSkillByID(id))
        {
            skills.push_back(skill);
        }
    }
    return skills;
}

} // namespace

void BattleMainUI::CollectSkills()
{
    const auto& hostages = Services::clientBattleManager->PVPSimulatorHostageCids;
    const bool isSimulator = BattleTerms::Of(GetBattle()).Is(BattleModules::PVP_Simulator);
    allSkills.clear();
    for (const auto& actor : Fighters::Of(GetBattle()).players)
    {
        const int character = actor->Hero->CharacterItem->ItemID;
        // In the simulator a player whose character is on the hostage list adds no skills. In
        // other battles the list is not consulted.
        if (!isSimulator || std::find(hostages.begin(), hostages.end(), character) == hostages.end())
        {
            for (Skill* skill : GetActiveSkills(*actor))
            {
                allSkills.emplace_back(skill);
            }
        }
    }
}

void BattleMainUI::ConfigSkillContainer()
{
    SkillContainer->SetAlpha(0);
    skillGrid = SkillContainer->GetNode().FindChild("Skill_Grid")->Get<Engine::Grid>();
    // The grid is looked up before this return, so InsertSkillButtons can still add buttons in a
    // PVP battle. The buttons already there stay untouched.
    if (BattleTerms::Of(GetBattle()).type == BattleTypes::PVP)
    {
        return;
    }
    for (const auto& button : skillButtons)
    {
        button->GetNode().SetActive(false);
        // Old buttons are switched off and kept, so that PlaceSkillButton can use them again
        // instead of making new ones.
        spareButtons.push_back(button);
    }
    skillButtons.clear();
    // Runs when the template arrives, not here, and so reads allSkills as it is by then. A skill
    // whose link has become empty is passed over.
    const auto fill = [this](const Engine::Template& source)
    {
        for (const auto& skill : allSkills)
        {
            if (skill)
            {
                PlaceSkillButton(source, *skill);
            }
        }
        skillGrid->Reposition();
        // Hiding changes only the nodes. The buttons stay in skillButtons, so PlaceSkillHint still
        // counts them.
        if (BattleTerms::Of(GetBattle()).IsLesson() && !isInGuide)
        {
            HideSkillButtons();
        }
        PlaceSkillHint();
    };
    LoadPart(SkillButtonPath, fill);
}

void BattleMainUI::PlaceSkillButton(const Engine::Template& source, Skill& skill)
{
    // A skill that already has a button gets no second one, so the same actor may be inserted
    // twice without doubling the row.
    if (GetSkillButtonById(skill.InstanceID) != nullptr)
    {
        return;
    }
    SkillButton* button = nullptr;
    if (spareButtons.empty())
    {
        button = source.Instantiate(&skillGrid->GetNode()).Get<SkillButton>();
    }
    else
    {
        // Spare buttons are taken from the front, oldest first. They were switched off when they
        // were put aside and have to be switched on again.
        button = spareButtons.front().Get();
        spareButtons.erase(spareButtons.begin());
        button->GetNode().SetActive(true);
    }
    skillButtons.emplace_back(button);
    HudEffects::PutInto(button->GetNode(), skillGrid->GetNode());
    button->InitSkillData(skill);
}

void BattleMainUI::InsertSkillButtons(const TavGamePlay::ActorList& actors)
{
    for (const auto& actor : actors)
    {
        if (actor)
        {
            InsertSkillButtons(*actor);
        }
    }
}

void BattleMainUI::InsertSkillButtons(TavGamePlay::Actor& actor)
{
    const auto source = AssetLoader::LoadAsset<Engine::Template>(SkillButtonPath);
    // Without a template there is nothing to copy, and skillGrid is unset until
    // ConfigSkillContainer has run.
    if (!source || !skillGrid)
    {
        return;
    }
    for (Skill* skill : GetActiveSkills(actor))
    {
        PlaceSkillButton(*source, *skill);
    }
    skillGrid->repositionNow = true;
    PlaceSkillHint();
}

void BattleMainUI::ChangeSkillButton(int oldSkillId, Skill& newSkill)
{
    // The button keeps its place in the row and only takes on the new skill. If no button has the
    // old id, nothing happens.
    if (SkillButton* button = GetSkillButtonById(oldSkillId))
    {
        button->InitSkillData(newSkill);
    }
}

void BattleMainUI::RefreshSkillActor()
{
    for (const auto& button : skillButtons)
    {
        button->RefreshActor();
    }
    for (const auto& button : artifactButtons)
    {
        button->RefreshActor();
    }
    if (HasPlayerMembers())
    {
        ConfigPlayerMembers();
    }
}

void BattleMainUI::SetSkillButtonsStatus(SkillButton::SkillStatus status)
{
    for (const auto& button : skillButtons)
    {
        button->SetStatus(status);
    }
}

void BattleMainUI::EnableSkillButtons()
{
    for (const auto& button : skillButtons)
    {
        // Buttons with the status Disable stay covered. Only the cover and the click that
        // DisableSkillButtons took away are given back.
        if (button->GetStatus() != SkillButton::SkillStatus::Disable)
        {
            button->DisableCover->SetAlpha(0);
            button->CanClick = true;
        }
    }
}

void BattleMainUI::DisableSkillButtons(int exceptSkillId)
{
    for (const auto& button : skillButtons)
    {
        // The status is left alone, which lets EnableSkillButtons undo this. The excepted button
        // is skipped, not enabled: if it was covered before, it stays so.
        if (button->SkillId != exceptSkillId)
        {
            button->DisableCover->SetAlpha(1);
            button->CanClick = false;
        }
    }
}

void BattleMainUI::HideSkillButtons()
{
    for (const auto& button : skillButtons)
    {
        button->GetNode().SetActive(false);
    }
}

SkillButton* BattleMainUI::GetSkillButtonById(int id) const
{
    return FindBySkill(skillButtons, id);
}

ArtifactSkillButton* BattleMainUI::GetArtifactSkillButton(int id) const
{
    return FindBySkill(artifactButtons, id);
}

Engine::Grid* BattleMainUI::GetSkillBarGrid() const
{
    const Engine::Node* grid = PlayerSkillBarContainer->GetNode().FindChild("Skill_Bar_Grid");
    return grid != nullptr ? grid->Get<Engine::Grid>() : nullptr;
}

TavGamePlay::Actor* BattleMainUI::FindTeamSoul() const
{
    // The soul lives in a different manager depending on where the battle is run. The result may
    // be null, and ConfigArtifactContainer checks for that.
    return BattleTerms::Of(GetBattle()).IsClientBattle() ? Services::clientBattleManager->TeamSoulActor.Get()
                                                         : Services::serverBattleManager->GetOwnSoul();
}

void BattleMainUI::ConfigArtifactContainer()
{
    ArtifactSkillContainer->SetAlpha(0);
    artifactGrid = ArtifactSkillContainer->GetNode().FindChild("Skill_Grid")->Get<Engine::Grid>();
    for (const auto& button : artifactButtons)
    {
        button->GetNode().Destroy();
    }
    artifactButtons.clear();
    const bool canUseArtifacts = BattleTerms::Of(GetBattle()).CanUseArtifactSkill();
    const TavGamePlay::Actor* soul = FindTeamSoul();
    // Without the right to artifact skills the row is still built if the level brings battle
    // skills of its own. With canUseArtifacts false and one entry in BattleSkills, the code goes
    // on, but the filter below then lets only skills of the type BattleSkill through.
    if ((!canUseArtifacts && BattleTerms::Of(GetBattle()).GetLevel().BattleSkills.empty()) ||
        soul == nullptr || soul->Hero->Skills.empty())
    {
        return;
    }
    const auto fill = [this, hero = soul->Hero, canUseArtifacts](const Engine::Template& source)
    {
        const bool isTeaching = BattleTerms::Of(GetBattle()).IsLesson();
        for (const auto& [id, skill] : hero->Skills)
        {
            const SkillReleaseTypes type = skill->Item->ReleaseType;
            if (type == SkillReleaseTypes::BattleSkill ||
                (type == SkillReleaseTypes::ArtifactSkill && canUseArtifacts))
            {
                Engine::Node& node = source.Instantiate(&artifactGrid->GetNode());
                HudEffects::PutInto(node, artifactGrid->GetNode());
                artifactButtons.emplace_back(node.Get<ArtifactSkillButton>());
                artifactButtons.back()->InitSkillData(*skill);
                // In a lesson the buttons are made but stay hidden, unless the guide was running
                // when isInGuide was read.
                node.SetActive(!isTeaching || isInGuide);
            }
        }
        artifactGrid->repositionNow = true;
    };
    LoadPart(ArtifactButtonPath, fill);
}

void BattleMainUI::ConfigSkillHint()
{
    SkillHintContainer->SetAlpha(0);
    // The limit itself is included: level 10 gets the texts, level 11 does not.
    // ShowReleaseSkillHint tests the same limit, so the hint is not shown with labels that were
    // never filled.
    if (userLevel <= HintLevelLimit)
    {
        const auto& texts = DescriptionFormatter::GetInstance();
        const Engine::Node& hint = SkillHintContainer->GetNode();
        hint.FindChild("SkillHintLabel1")
            ->Get<Engine::Label>()
            ->SetText(texts.DescFormat("ui_battleMainUI_skillHint1"));
        hint.FindChild("SkillHintLabel2")
            ->Get<Engine::Label>()
            ->SetText(texts.DescFormat("ui_battleMainUI_skillHint2"));
    }
}

/// Before the first button.
void BattleMainUI::PlaceSkillHint()
{
    Engine::Node& hint = SkillHintContainer->GetNode();
    // The whole-number division drops the odd button: 4 and 5 buttons both give 2. With 5 buttons,
    // a cell width of 100 and the grid at x = 0, the hint goes to 0 - 2 * 100 - 10 = -210.
    const auto half = static_cast<float>(skillButtons.size() / 2);
    const float left = skillGrid->GetNode().GetLocalPosition().x - half * skillGrid->cellWidth - 10;
    hint.SetLocalPosition({left, hint.GetLocalPosition().y, 0});
}

void BattleMainUI::ShowReleaseSkillHint()
{
    if (userLevel <= HintLevelLimit)
    {
        SkillHintContainer->SetAlpha(1);
    }
}

void BattleMainUI::HideReleaseSkillHint()
{
    SkillHintContainer->SetAlpha(0);
}

} // namespace Client
