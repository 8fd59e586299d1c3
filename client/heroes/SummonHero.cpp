#include "client/heroes/SummonHero.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"

namespace Client
{

Hero* SummonHero::GetPlayersOwner() const
{
    Hero* owner = Services::battleManager->GetHeroOfActor(OwnerActorID);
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
