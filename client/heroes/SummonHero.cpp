#include "client/heroes/SummonHero.h"
#include "client/actors/Actor.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"

namespace Client
{

Hero* SummonHero::GetPlayersOwner() const
{
    const TavGamePlay::Actor* const actor = Services::battleManager->GetActorByActorId(OwnerActorID);
    Hero* const owner = actor != nullptr ? actor->Hero.get() : nullptr;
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
