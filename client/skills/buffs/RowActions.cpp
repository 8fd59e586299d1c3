/*
 * Holds two small actions on behalf of buff rows: moving a hero's CKLValue within its limits, and
 * starting one skill effect at a buff's carrier through an actor's effect manager.
 */
#include "client/skills/buffs/RowActions.h"
#include "client/actors/Actor.h"
#include "client/config/GlobalSetting.h"
#include "client/heroes/Hero.h"
#include "client/skills/buffs/SingleBuff.h"
#include "client/skills/effects/SkillEffectManager.h"

namespace TavGamePlay
{

void ChangeRage(Client::Hero& hero, float change)
{
    // A negative setting counts as 0, since std::clamp needs an upper bound that isn't below the
    // lower.
    const float full = std::max(TavAux::GlobalSetting::GetValueByName("MaxCKLValue"), 0.0f);
    hero.CKLValue = std::clamp(hero.CKLValue + change, 0.0f, full);
}

void StartSkillEffect(SingleBuff& buff, int effectId, Actor& owner)
{
    if (owner.GetSkillEffectManager() != nullptr)
    {
        owner.GetSkillEffectManager()->HandleEffectItems(
            {effectId}, *buff.Carrier, buff.GetContext().skill.Get(), nullptr, buff.GetContext().warHeadPos);
    }
}

} // namespace TavGamePlay
