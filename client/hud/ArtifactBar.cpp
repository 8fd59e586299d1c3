/*
 * Makes the battle screen's buttons for the skills of the team's soul and keeps the list of them.
 * Configure removes the old buttons, looks up the soul of the client's or the server's battle and
 * hands LoadPart a callback that adds a button for each fitting skill. RefreshActors, Restart and
 * Find work on that list, so until the callback has run they have nothing to refresh and Find
 * returns null.
 */
#include "client/hud/ArtifactBar.h"
#include "client/base/Services.h"
#include "client/battle/ClientBattleManager.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Hero.h"
#include "client/hud/ArtifactSkillButton.h"
#include "client/hud/BattleMainUI.h"
#include "client/hud/HudEffects.h"
#include "client/records/MapLevelItem.h"
#include "client/records/SkillItem.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/serverbattle/ServerTeamSoulActor.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"
#include "engine/widgets/Grid.h"
#include "engine/widgets/Widget.h"

namespace Client
{

namespace
{

constexpr const char* ArtifactButtonPath = "TavPrefabs/UI/BattleUI/ArtifactSkillButton.prefab";

const TavGamePlay::Actor* FindTeamSoul(const BattleTerms& terms)
{
    return terms.IsClientBattle() ? Services::clientBattleManager->TeamSoulActor.Get()
                                  : Services::serverBattleManager->GetOwnSoul();
}

} // namespace

bool ArtifactBar::IsUsed() const
{
    return panel.GetTerms().CanUseArtifactSkill() || !panel.GetTerms().GetLevel().BattleSkills.empty();
}

void ArtifactBar::Configure()
{
    panel.ArtifactSkillContainer->SetAlpha(0);
    grid = panel.ArtifactSkillContainer->GetNode().FindChild("Skill_Grid")->Get<Engine::Grid>();
    // The nodes go first, because the list holds the links through which they are reached.
    for (const auto& button : buttons)
    {
        button->GetNode().Destroy();
    }
    buttons.clear();
    const TavGamePlay::Actor* soul = FindTeamSoul(panel.GetTerms());
    // The old buttons are already gone here, so a battle without a soul or without skills is left
    // with an empty bar.
    if (!IsUsed() || soul == nullptr || soul->Hero->Skills.empty())
    {
        return;
    }
    // The callback takes the hero along and not the soul, so it need not look the soul up when it
    // runs.
    const auto fill = [this, hero = soul->Hero, canUseArtifacts = panel.GetTerms().CanUseArtifactSkill()](
                          const Engine::Template& source)
    {
        const bool isTeaching = panel.GetTerms().IsLesson();
        for (const auto& [id, skill] : hero->Skills)
        {
            const SkillReleaseTypes type = skill->Item->ReleaseType;
            // The level's skills get a button in any case, an artifact's only where artifacts may
            // be used. Other types get none.
            if (type == SkillReleaseTypes::BattleSkill ||
                (type == SkillReleaseTypes::ArtifactSkill && canUseArtifacts))
            {
                Engine::Node& node = source.Instantiate(&grid->GetNode());
                HudEffects::PutInto(node, grid->GetNode());
                buttons.emplace_back(node.Get<ArtifactSkillButton>());
                buttons.back()->InitSkillData(*skill);
                // In a lesson the buttons are made but stay inactive unless the guide is on.
                node.SetActive(!isTeaching || panel.IsInGuide());
            }
        }
        grid->repositionNow = true;
    };
    panel.LoadPart(ArtifactButtonPath, fill);
}

void ArtifactBar::RefreshActors()
{
    for (const auto& button : buttons)
    {
        button->RefreshActor();
    }
}

void ArtifactBar::Restart()
{
    const TavGamePlay::Actor* const soul = FindTeamSoul(panel.GetTerms());
    for (const auto& button : buttons)
    {
        // The soul is looked up anew, and a button whose skill it does not have keeps its old
        // binding.
        const auto skill = soul != nullptr ? soul->Hero->GetSkillByItemId(button->SkillId) : nullptr;
        if (skill)
        {
            button->InitSkillData(*skill);
        }
    }
}

ArtifactSkillButton* ArtifactBar::Find(int skillId) const
{
    const auto found = std::ranges::find(buttons, skillId, [](const auto& one) { return one->SkillId; });
    return found != buttons.end() ? found->Get() : nullptr;
}

} // namespace Client
