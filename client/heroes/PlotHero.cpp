/*
 * Chooses the skills a story hero fights with. In a race they are those of the player's own hero
 * with the same ItemCID, if there is one; otherwise they come from the monster's record.
 */
#include "client/heroes/PlotHero.h"
#include "client/heroes/BattleTerms.h"
#include "client/playerdata/InstanceDataManager.h"
#include "client/records/HeroRecords.h"
#include "client/records/LevelRecords.h"
#include "client/records/SkillItem.h"
#include "client/records/StaticConfigManager.h"

namespace Client
{

void PlotHero::ConfigUsingSkills()
{
    // UseSkill() appends and keeps a skill that is already there, so old entries would survive
    // with their old level.
    Skills.clear();
    UsingSkills.clear();
    const bool isRace = BattleTerms::Get().IsRace();
    const auto* own = isRace ? FindKey(InstanceDataManager::GetInstance().AllHeros, Item->ItemCID) : nullptr;
    if (own != nullptr)
    {
        // The double of a hero that the player has fights as that one does.
        (*own)->ConfigUsingSkillsForPveRace();
        for (const int id : (*own)->UsingSkills)
        {
            // Only the ids are taken over. The skills become new objects that belong to this
            // fighter, at level 1.
            UseSkill(id, 1);
        }
        return;
    }
    for (const auto& row : MapEnemyItem->Skills)
    {
        const auto skill =
            StaticConfigManager::GetInstance().Find(&StaticConfigManager::GetSkillItemByItemID, row.at(0));
        // A row holds id and level. The star check counts in a race only: there a skill with
        // UnlockCon 3 needs StarLevel 3 or more.
        if (skill && (!isRace || skill->UnlockCon <= Item->StarLevel))
        {
            UseSkill(row.at(0), row.at(1));
        }
    }
}

} // namespace Client
