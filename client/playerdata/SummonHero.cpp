/*
 * Gives a summoned hero its attributes and skills according to its owner: with an owner on the
 * player's side it takes after him, otherwise it is treated as an EnemyHero.
 */
#include "client/playerdata/SummonHero.h"
#include "client/playerdata/BattleContext.h"

namespace Client
{

Hero* SummonHero::GetPlayersOwner() const
{
    Hero* owner = BattleContext::Current().GetHeroOfActor(OwnerActorID);
    return owner != nullptr && owner->Side == BattleSide::Player ? owner : nullptr;
}

void SummonHero::RefreshBattleStartAttributes()
{
    if (const Hero* owner = GetPlayersOwner())
    {
        // This copies the owner's present values, so his own must be refreshed first.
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
