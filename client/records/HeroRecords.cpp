/*
 * Turns two columns of the hero character table into fields: the audio map gives the birth and
 * death sounds, and the text list InitialAnimation gives a starting state and a behaviour. The
 * closing lists hand enumerator names from HeroEnums.h to DESCRIBE_ENUM.
 */
#include "client/records/HeroRecords.h"

#include "engine/core/Describe.h"

namespace Client
{

namespace
{

int AudioOf(const Record::IntMap& audio, std::string_view occasion)
{
    // The occasion is looked up as text, "1" for birth and "2" for death. A missing key gives
    // null, which becomes 0.
    const int* id = FindKey(audio, occasion);
    return id != nullptr ? *id : 0;
}

} // namespace

int HeroCharacterItem::BirthAudioOf(const IntMap& audio)
{
    return AudioOf(audio, "1");
}

int HeroCharacterItem::DeathAudioOf(const IntMap& audio)
{
    return AudioOf(audio, "2");
}

CharacterInitialState HeroCharacterItem::InitialStateOf(const Texts& animation)
{
    // A list of one entry counts as none and its number is not even parsed. InitialBehaviourOf
    // makes the same test, so the two fields agree.
    if (animation.size() < 2)
    {
        return CharacterInitialState::None;
    }
    const auto state = Engine::ParseInt(animation[0]);
    if (!state)
    {
        throw TableError(
            Engine::Concat("InitialAnimation begins with \"", animation[0], "\", not with a number"));
    }
    // The number is the enumerator's place: {"2", "x"} gives Hide with behaviour "x". Reordering
    // CharacterInitialState would change what existing rows mean.
    return static_cast<CharacterInitialState>(*state);
}

std::string HeroCharacterItem::InitialBehaviourOf(const Texts& animation)
{
    return animation.size() < 2 ? Text() : animation[1];
}

} // namespace Client

DESCRIBE_ENUM(Client::BattleSide, AllSide, Enemy, Player)
DESCRIBE_ENUM(Client::HeroAttributes, None, AttackDamage, AbilityPower, ArmorClass, SpellResist, MaxHp,
              AttackDamagePercent, AbilityPowerPercent, ArmorClassPercent, SpellResistPercent, MaxHPPercent,
              PhyDmgReducePercent, SpeDmgReducePercent, HitChancePercent, DodgeChancePercent,
              BlockChancePercent, BlockDamage, CriticalChancePercent, ResistCriticalChancePercent,
              CriticalEffectPercent, AttackIntervalPercent, DamageReducePercent, AOEDmgReducePercent,
              DamagePercent, CurePercent, BeCurePercent, PhyThroughPercent, SpeThroughPercent,
              PhySuckBloodPercent, SpeSuckBloodPercent, Hatred, ChangeSkillCdPercent, TenacityPercent,
              AttackRange, MoveSpeed, BuffHitChancePercent, BuffResistChancePercent)
DESCRIBE_ENUM(Client::HeroDamageTypes, Physical, Spell)
DESCRIBE_ENUM(Client::HeroQualityType, White, Green, Blue, Purple)
