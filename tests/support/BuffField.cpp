/*
 * Gives hand-made buffs to fighters and puts what they leave behind into words. A test makes an
 * item with Make or MakeLasting, may change it further, and hands it to Give, which sends it
 * through the carrier's BuffManager and looks for the running buff there. MakePlain evens out the
 * attributes that would blur the numbers. Texts of Describe from before and after a buff can be
 * compared to see what it left.
 */
#include "tests/support/BuffField.h"
#include "client/actors/mind/ClientActor.h"
#include "client/heroes/Hero.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/buffs/SingleBuff.h"

namespace Testing
{

using Client::BuffItem;
using Client::HeroAttributes;

std::shared_ptr<BuffItem> BuffField::Make(int id, std::vector<std::vector<double>> rows)
{
    auto buff = std::make_shared<BuffItem>();
    buff->ItemID = id;
    buff->Effects = std::move(rows);
    buff->MaxLayers = 3;
    buff->Chance = {1, 0, 0, 0};
    return buff;
}

std::shared_ptr<BuffItem> BuffField::MakeLasting(int id, std::vector<std::vector<double>> rows,
                                                 float duration)
{
    auto buff = Make(id, std::move(rows));
    buff->BuffDuration = duration;
    buff->EffectTimer = 1;
    buff->EffectCount = 1;
    return buff;
}

TavGamePlay::SingleBuff* BuffField::Give(Actor& carrier, const std::shared_ptr<const BuffItem>& buff,
                                         Actor& by, int targets, int attackCount)
{
    auto& manager = *carrier.GetBuffManager();
    manager.HandleBuffEffect(Client::SkillEffectTypes::None, buff, by, nullptr, targets, Engine::Vector3(0),
                             attackCount);
    // Looked up by giver and item id, so buffs from one giver that a test wants to tell apart need
    // different ids.
    return manager.FindBuff(manager.GenerateBuffKey(by.ActorId, buff->ItemID));
}

float BuffField::GetHP(const Actor& actor)
{
    return actor.Hero->GetHP();
}

void BuffField::MakePlain(Actor& actor)
{
    const auto set = [&actor](HeroAttributes attribute, float wanted)
    {
        // The difference is passed, not the value itself: with 35 now and 0 wanted it is -35.
        actor.Hero->SetBattleAttributes(static_cast<int>(attribute),
                                        wanted - actor.Hero->GetBattleValue(attribute));
    };
    set(HeroAttributes::HitChancePercent, 2);
    for (const auto attribute :
         {HeroAttributes::DodgeChancePercent, HeroAttributes::CriticalChancePercent,
          HeroAttributes::BlockChancePercent, HeroAttributes::ArmorClass, HeroAttributes::SpellResist})
    {
        set(attribute, 0);
    }
    set(HeroAttributes::MaxHp, 10000);
    // Comes last, so that health is set with the new maximum in force.
    actor.Hero->SetHeroHP();
}

std::string BuffField::Describe(const Actor& actor)
{
    // Numbers come out with six significant digits, the default of streams, so 10000.01 and 10000
    // read the same.
    std::ostringstream text;
    const TavGamePlay::BuffManager& manager = *actor.GetBuffManager();
    const Client::Hero& hero = *actor.Hero;
    const TavGamePlay::BuffCounters& c = manager.GetCounters();
    // A braced list in a loop needs one type, hence the cast of the last entry, which drops any
    // fraction.
    for (const int count :
         {c.CanNotAttack_Counter, c.CanNotMove_Counter, c.CanNotCast_Counter, c.Freeze_Counter,
          c.Invincible_Counter, c.Immune_All_Effect_Counter, c.Immune_All_Buff_Counter, c.NotDie_Counter,
          c.BeCharmed_Counter, c.Filter_Passivity_Skill_Counter, c.Filter_Initiative_Skill_Counter,
          c.Moving_To_Target_Pos_Counter, c.Moving_Around_Target_Counter,
          static_cast<int>(c.BulletRotationSpeed)})
    {
        text << count << ' ';
    }
    // Each part prints as 1 when nothing is registered, so 1111 stands for a fighter without
    // reactions, immunities or abnormal buffs.
    text << "| registries " << (manager.GetReactions() == TavGamePlay::DamageReactions())
         << manager.CanImmuneBuffs.IsEmpty() << manager.CanImmuneBuffIds.IsEmpty()
         << manager.AbnormalBuffs.IsEmpty() << " | attributes";
    for (const float value : hero.BattleAttributes)
    {
        text << ' ' << value;
    }
    text << " | shields " << hero.ShieldData.ShieldValue << ' ' << hero.CountShieldData.ShieldValue << ' '
         << hero.ShieldSuckCureData.ShieldValue << " | damage " << hero.DamageShare.PercentValue << ' '
         << hero.DamageTransferPercent << ' ' << hero.DamageRebouncePercent << ' ' << hero.DamageRebounceValue
         << " | silent " << actor.CanNotCastSkill << " | buffs " << manager.GetAllBuffs().size();
    return text.str();
}

} // namespace Testing
