/*
 * Gives a summoned hero the start attributes and skill level that come from the player's hero who
 * summoned it, or an enemy's own handling without such an owner.
 */
#include "client/heroes/SummonHero.h"
#include "client/heroes/BattleTerms.h"

namespace Client
{

Hero* SummonHero::GetPlayersOwner() const
{
    Hero* const owner = BattleTerms::Get().FindHero(OwnerActorID);
    // An owner of another side counts as none.
    return owner != nullptr && owner->Side == BattleSide::Player ? owner : nullptr;
}

void SummonHero::RefreshBattleStartAttributes()
{
    if (const Hero* owner = GetPlayersOwner())
    {
        BattleStartAttributes = owner->BattleStartAttributes;
        isMyHero = owner->IsMyHero();
    }
    else
    {
        EnemyHero::RefreshBattleStartAttributes();
    }
}

void SummonHero::ConfigUsingSkills()
{
    UseRecordSkills(GetPlayersOwner() != nullptr ? std::optional(SkillLevel) : std::nullopt);
}

} // namespace Client
