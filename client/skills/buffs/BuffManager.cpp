/*
 * Decides which buffs settle on a fighter, keeps them in order of arrival and ends them.
 * HandleBuffEffect runs an arriving buff through the checks for invincibility, chance and
 * immunity; one that passes either adds a layer to the running buff with the same key or is listed
 * and started as a new SingleBuff. The checks read the manager's counters and immunity lists. The
 * methods here that end buffs go through ForEachBuff, which works on a snapshot because an ending
 * buff may change the list. A birth or death is only flagged at first and passed on to the buffs
 * later.
 */
#include "client/skills/buffs/BuffManager.h"
#include "client/actors/Actor.h"
#include "client/actors/ActorNews.h"
#include "client/base/Services.h"
#include "client/battle/BattlePhase.h"
#include "client/heroes/Hero.h"
#include "client/records/SkillItem.h"
#include "client/skills/buffs/SingleBuff.h"
#include "engine/core/Describe.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"

namespace TavGamePlay
{

using Client::BuffEffectType;
using Client::BuffItem;
using Client::Services;
using Client::SkillEffectTypes;
using Client::SkillTriggerCondition;

namespace
{

constexpr int AnyEffect = -1; // for the hint that something was shrugged off

} // namespace

void BuffManager::OnCreated()
{
    actor = Get<Actor>();
    Listen();
}

// The statics are shared by all managers, so two fighters that carry the same buff from the same
// caster hold it under one key. Keys start at 1, which leaves 0 free for "none" in applyingBuffKey
// and -1 for "no link" in the reactions.
int BuffManager::GenerateBuffKey(int casterActorId, int buffId) const
{
    static std::unordered_map<uint64_t, int> keys;
    static int battle = 0;
    static int last = 0; // goes on, so that no key of an earlier battle means another buff
    const int now = BattlePhase::Of(actor->GetBattle()).GetNumber();
    if (std::exchange(battle, now) != now)
    {
        keys.clear();
    }
    // The caster fills the upper 32 bits and the buff the lower: caster 7 with buff 30 gives 7 *
    // 2^32 + 30. Going through unsigned keeps a negative id from spreading its sign bits over the
    // other half.
    const uint64_t pair =
        uint64_t{static_cast<uint32_t>(casterActorId)} << 32 | static_cast<uint32_t>(buffId);
    int& key = keys[pair];
    // The map puts in 0 for a pair it has not met, so 0 means that no key has been given yet.
    if (key == 0)
    {
        key = ++last;
    }
    return key;
}

SingleBuff* BuffManager::FindBuff(int key) const
{
    const auto* const found = Client::FindKey(buffs, key);
    return found != nullptr ? found->get() : nullptr;
}

SingleBuff* BuffManager::FindBuffById(int buffId) const
{
    const auto found = std::find_if(buffs.begin(), buffs.end(),
                                    [buffId](const auto& one) { return one.second->Item->ItemID == buffId; });
    return found != buffs.end() ? found->second.get() : nullptr;
}

bool BuffManager::CheckHaveBuffType(int buffType) const
{
    return std::any_of(buffs.begin(), buffs.end(),
                       [buffType](const auto& one) { return one.second->HasTag(buffType); });
}

// Who comes in.

void BuffManager::HandleBuffEffect(SkillEffectTypes school, const std::shared_ptr<const BuffItem>& buff,
                                   Actor& attacker, Client::Skill* skill, int targetsCount,
                                   Engine::Vector3 warHeadPos, int attackCount)
{
    // The order matters. The chance check reads actor->Hero and so needs the test before it, and
    // the immunity checks come after the draw, so a buff that fails by chance shows no immunity
    // hint.
    if (isClearing || !actor->Hero || IsInvincibleEffective(buff->Bod) ||
        !IsBuffActiveByChance(*buff, skill != nullptr ? skill->Level : 1, attacker) || IsBuffImmuned(*buff) ||
        IsBuffImmunedBySkill(skill))
    {
        return;
    }
    const SingleBuff::Context context{school, skill, targetsCount, warHeadPos, attackCount};
    const int key = GenerateBuffKey(attacker.ActorId, buff->ItemID);
    // One that fails half way ends, and what it has done is undone.
    const auto start = [](SingleBuff& one, const auto& work)
    {
        if (!Engine::Guard("buff", work))
        {
            one.StopWork();
        }
    };
    // The same caster's buff does not run twice on one fighter. A repeat adds a layer, or does
    // nothing at all if MaxLayers is 0.
    if (SingleBuff* known = FindBuff(key))
    {
        if (buff->MaxLayers != 0)
        {
            start(*known, [&] { known->ChangeLayerCount(context, 1); });
        }
        return;
    }
    const std::shared_ptr<SingleBuff> added = SingleBuff::Take();
    added->Item = buff;
    added->BuffKey = key;
    added->Manager = this;
    added->Carrier = actor;
    added->Attacker = attacker;
    // Listed before it starts, so that FindBuff already knows the key while the first rows run.
    // The local pointer keeps the buff alive even if it is taken out of the list during StartWork.
    buffs.emplace_back(key, added);
    start(*added, [&] { added->StartWork(context); });
}

// More than a query: each call that answers true also shows the hint, so call it only where a
// debuff is really being turned away.
bool BuffManager::IsInvincibleEffective(int bod) const
{
    if (bod != Debuff || !IsInvincible())
    {
        return false;
    }
    actor->Tell(News::Immune{AnyEffect});
    return true;
}

/// At level 1, for each further one, whether the attacker's chance to land buffs counts and whether the
/// carrier's to resist them does.
bool BuffManager::IsBuffActiveByChance(const BuffItem& buff, int level, const Actor& attacker) const
{
    // Drawn before the size check, so a malformed buff takes a random number like any other.
    const float draw = Engine::Random::Value();
    if (buff.Chance.size() < 4)
    {
        Engine::Log::Error(Engine::Concat("buff ", buff.ItemID, " lacks numbers of its chance"));
        return false;
    }
    // With Chance {0.5, 0.1, 1, 1} at level 3 this is 0.5 + 2 * 0.1 = 0.7. A hit chance of 0.1
    // lifts it to 0.8, a resist chance of 0.3 lowers it to 0.5, and the buff lands on a draw up to
    // 0.5.
    float chance = buff.Chance[0] + (static_cast<float>(level) - 1) * buff.Chance[1];
    if (Engine::ToInt(buff.Chance[2]) == 1 && attacker.Hero)
    {
        chance += attacker.Hero->GetBuffHitChance();
    }
    if (Engine::ToInt(buff.Chance[3]) == 1)
    {
        chance -= actor->Hero->GetBuffResistChance();
    }
    // The second test matters for a draw of exactly 0, which would otherwise land a buff whose
    // chance is 0.
    return draw <= chance && chance > 0;
}

bool BuffManager::IsBuffImmuned(const BuffItem& buff) const
{
    if (counters.Immune_All_Buff_Counter > 0)
    {
        return true;
    }
    if (CanImmuneBuffIds.Count(buff.ItemID) > 0)
    {
        actor->Tell(News::Immune{AnyEffect});
        return true;
    }
    // Of one that goes on, single rows are turned away when they fall due.
    const bool actsOnce = (buff.EffectTimer == 1 && buff.EffectCount == 1) || buff.BuffDuration == 0;
    // A buff without rows leaves here, because all_of is true for an empty range and would call it
    // immune.
    if (CanImmuneBuffs.IsEmpty() || !actsOnce || buff.Effects.empty())
    {
        return false;
    }
    // The whole buff is turned away only if each of its rows is. With one row that gets through it
    // comes in, and ApplyRows skips the immune rows.
    return std::all_of(buff.Effects.begin(), buff.Effects.end(),
                       [this](const Row& row)
                       {
                           const int type = static_cast<int>(GetRowType(row));
                           const bool isImmune = CanImmuneBuffs.Count(type) > 0;
                           if (isImmune)
                           {
                               actor->Tell(News::Immune{type});
                           }
                           return isImmune;
                       });
}

bool BuffManager::IsBuffImmunedBySkill(const Client::Skill* skill) const
{
    if (skill == nullptr)
    {
        return false;
    }
    // A skill whose target can be chosen is held against one counter, any other skill against the
    // other. A buff that comes without a skill passes both.
    const bool isFiltered = skill->Item->CanChooseTarget ? counters.Filter_Initiative_Skill_Counter > 0
                                                         : counters.Filter_Passivity_Skill_Counter > 0;
    if (isFiltered)
    {
        actor->Tell(News::Immune{AnyEffect});
    }
    return isFiltered;
}

bool BuffManager::IsSkillEffectImmuned(SkillEffectTypes school) const
{
    return (school == SkillEffectTypes::Physical && counters.ImmunePhysical_Counter > 0) ||
           (school == SkillEffectTypes::Spell && counters.ImmuneSpell_Counter > 0);
}

// Who goes.

void BuffManager::ForEachBuff(const std::function<bool(const SingleBuff&)>& isWanted,
                              const std::function<void(SingleBuff&)>& act)
{
    // Shared pointers are copied first because act may end buffs and so change the list being
    // walked. They also keep a buff valid that an earlier one has ended, so that IsLive can be
    // asked.
    std::vector<std::shared_ptr<SingleBuff>> wanted;
    for (const auto& [key, buff] : buffs)
    {
        if (isWanted(*buff))
        {
            wanted.push_back(buff);
        }
    }
    for (const auto& buff : wanted)
    {
        if (buff->IsLive())
        {
            act(*buff);
        }
    }
}

void BuffManager::DispelBuff(int bod, int count)
{
    bool isFirst = true;
    ForEachBuff([bod](const SingleBuff& buff) { return buff.Item->CanBeDispel && buff.Item->Bod == bod; },
                [&](SingleBuff& buff)
                {
                    // ForEachBuff goes by arrival and skips what has ended, so the flag is used up
                    // by the oldest matching buff that still runs.
                    if (std::exchange(isFirst, false) || count <= 0)
                    {
                        buff.StopWork();
                    }
                });
}

void BuffManager::DispelSomeBuffs(const Row& row)
{
    // The number at 0 is the row's type. Each id ends that buff from whichever caster it came.
    for (size_t i = 1; i < row.size(); ++i)
    {
        const int id = Engine::ToInt(row[i]);
        ForEachBuff([id](const SingleBuff& buff) { return buff.Item->ItemID == id; },
                    [](SingleBuff& buff) { buff.StopWork(); });
    }
}

void BuffManager::ClearAllBuffs()
{
    // HandleBuffEffect turns everything away while this is set, so a buff sent by an ending one
    // cannot refill the list. Putting the old value back keeps a nested call from opening the door
    // too early.
    const bool wasClearing = std::exchange(isClearing, true);
    ForEachBuff([](const SingleBuff&) { return true; }, [](SingleBuff& buff) { buff.StopWork(); });
    isClearing = wasClearing;
}

void BuffManager::StartCheckPointBattle()
{
    CheckBuffByTriggerCondition(SkillTriggerCondition::Trigger_By_TeamMemberNum);
    CheckBuffByTriggerCondition(SkillTriggerCondition::Trigger_By_EnemysNum);
}

void BuffManager::OnBattleModeQuit()
{
    // Buffs end first, so that each undoes its rows against the state it changed. The resets then
    // drop whatever is left.
    ClearAllBuffs();
    counters = {};
    reactions = {};
    CanImmuneBuffs = {};
    CanImmuneBuffIds = {};
    AbnormalBuffs = {};
    LockedEffects = {};
    isHeroNumberChanged = false;
}

// The number of heroes.

void BuffManager::AttributeChangeByHeroDieOrBirth(const Actor* other)
{
    if (other != nullptr && other != actor && other->ActorType != ActorType::Trap)
    {
        isHeroNumberChanged = true;
    }
}

void BuffManager::CheckAttributeChangeByHeroDieOrBirth()
{
    // The flag is cleared before the triggers, since a buff they set off comes back here through
    // ApplyRows and would start them again. Several deaths in between make one check.
    if (std::exchange(isHeroNumberChanged, false))
    {
        CheckBuffByTriggerCondition(SkillTriggerCondition::Trigger_By_EnemysNum);
        CheckBuffByTriggerCondition(SkillTriggerCondition::Trigger_By_TeamMemberNum);
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::BuffManager, Engine::Component) {}
