/*
 * Carries a hero from the server's data into a fight. SetHeroData fills the lasting values,
 * InitHeroInfo derives the start values of one battle from them and sets the health last, and
 * Restart does so again while keeping the known skill objects. Health is stored together with the
 * maximum it was measured against, so that GetHP can rescale it when the maximum changes.
 */
#include "client/heroes/Hero.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Numbers.h"
#include "client/config/GlobalSetting.h"
#include "client/heroes/BattleTerms.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/records/HeroRecords.h"
#include "client/records/RecordFields.h"
#include "client/records/SkillEnums.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/Rounding.h"

namespace Client
{

using Engine::Json;
using TavGamePlay::BattleModules;
using TavNotification::Events;

namespace
{

// A new hero's teamAttributes points here, so the pointer has a target before a team gives its
// own.
const AttributeArray noTeamAttributes{};

/// Until a hero has its own, and for the soul of a team: all 0.
const std::shared_ptr<const HeroItem>& NoItem()
{
    // Built once and shared. Its CharacterItem is filled too, because the constructor and other
    // code read through both pointers without a test.
    static const std::shared_ptr<const HeroItem> none = []
    {
        auto item = std::make_shared<HeroItem>();
        item->CharacterItem = std::make_shared<HeroCharacterItem>();
        return item;
    }();
    return none;
}

AttributeArray ReadAttributes(const Json& list, AttributeArray values)
{
    // A longer list is an error, but a shorter one is accepted, and the attributes it doesn't
    // reach keep the values passed in.
    if (list.Size() > values.size())
    {
        throw std::out_of_range(Engine::Concat("a hero has ", static_cast<int>(values.size()),
                                               " attributes, not ", static_cast<int>(list.Size())));
    }
    for (size_t i = 0; i < list.Size(); ++i)
    {
        const Json value = list.At(i);
        // A null leaves its place as it was: the list 5, null over 1, 2, 3 gives 5, 2, 3.
        values[i] = value.IsNull() ? values[i] : Numbers::ConvertJsondataToFloat(value);
    }
    return values;
}

} // namespace

// CharacterItem is read from Item, so Item has to be declared before it in the class.
Hero::Hero(Key, int id)
    : InstanceDataObject(id), Item(NoItem()), CharacterItem(Item->CharacterItem),
      teamAttributes(&noTeamAttributes)
{
}

Hero::~Hero() = default;

void Hero::LoadRecords()
{
    Item = StaticConfigManager::GetInstance().GetHeroItemByItemID(ItemID);
    CharacterItem = Item->CharacterItem;
}

void Hero::SetHeroData(const Json& data, bool isOwn)
{
    const int heroId = data["heroId"].AsInt();
    if (!data["attrs"].IsArray())
    {
        throw Engine::JsonError(Engine::Concat("hero ", heroId, " comes without \"attrs\""));
    }
    // Read into a local first, so that a list that is too long throws while the hero still has its
    // old values.
    const AttributeArray attributes = ReadAttributes(data["attrs"], Attributes);
    (void)StaticConfigManager::GetInstance().GetHeroItemByItemID(heroId); // fails before anything is changed
    ItemID = heroId;
    // Has to follow ItemID, by which the records are looked up, and precede SetLevel, whose event
    // names the CharacterItem.
    LoadRecords();
    isMyHero = isOwn;
    // The experience may be left out of the data, and then the old one stays.
    XP = data.Has("xp") ? IntOf(data["xp"]) : XP;
    battlePoint = IntOf(data["battlePoint"]);
    Attributes = attributes;
    SetLevel(IntOf(data["level"]));
    ConfigHeroSkills(data["skills"]);
    ConfigUnlockSkills();
    // A step of 0 leaves the quality untouched.
    if (const int step = IntOf(data["qualityId"]); step != 0)
    {
        SetHeroQuality(step);
    }
    SetTalents(data["talents"]);
    SetDivineSoul(IntOf(data["soulId"]));
    SetFriendship(data["friendshipSkill"]);
    SetHolyPlate(data["plate"]);
}

void Hero::SetItem(int heroId)
{
    (void)StaticConfigManager::GetInstance().GetHeroItemByItemID(heroId); // fails before anything is changed
    ItemID = heroId;
    LoadRecords();
    ConfigUnlockSkills();
}

void Hero::PostEvent(int event) const
{
    // Other players' heroes and enemies change without telling anybody.
    if (isMyHero)
    {
        TavNotification::NotificationCenter::GetInstance().AnnounceChange(event, CharacterItem->ItemID);
    }
}

void Hero::SetLevel(int level)
{
    Level = level;
    PostEvent(Events::IGB_EVENT_HERO_LEVEL_UP);
}

void Hero::InitHeroInfo(BattleSide side)
{
    const auto& battle = BattleTerms::Get();
    Side = side;
    // Assigning to the base part resets just the values of one battle; the rest of the hero stays.
    static_cast<HeroBattleData&>(*this) = {};
    TakeBackEnhancements(Skill::Source::Battle); // of the last one's buffs

    // The start values have three sources: what the server fixed for an own hero, the account
    // values of another player's hero, or else a fresh calculation. Summoned creatures don't take
    // the second way.
    const Json fixed = isMyHero ? battle.FindFixedAttributes(Item->ItemCID) : Json();
    if (!fixed.IsNull())
    {
        BattleStartAttributes = ReadAttributes(fixed, BattleStartAttributes);
    }
    else if (!isMyHero && !IsSummoned() && battle.IsAgainstOthersHeroes())
    {
        BattleStartAttributes = Attributes;
    }
    else
    {
        RefreshBattleStartAttributes();
    }
    ConfirmTeamAttributes();
    ConfigRecommandAttributes();
    ConfigMapLevelDebuffAttributes();
    ConfigUsingSkills();
    // Stands last because the steps before it can still change the greatest health.
    SetHeroHP();
}

void Hero::Restart(BattleSide side)
{
    // Copied before InitHeroInfo, which sets up the skills anew. The shared pointers keep the old
    // objects alive meanwhile.
    SkillMap known = Skills;
    known.insert(known.end(), ExtraSkills.begin(), ExtraSkills.end());
    InitHeroInfo(side);
    for (SkillMap* const skills : {&Skills, &ExtraSkills})
    {
        for (auto& [id, skill] : *skills)
        {
            // A skill known from before returns as the same object and takes over just the new
            // level, so its other state and the pointers to it survive. An id that wasn't known
            // keeps its new object.
            if (const auto* const old = FindKey(known, id))
            {
                (*old)->Level = skill->Level;
                skill = *old;
            }
        }
    }
}

void Hero::ClearBattleData()
{
    static_cast<HeroFightData&>(*this) = {};
}

void Hero::SetHeroHP()
{
    const auto& battle = BattleTerms::Get();
    if (battle.KeepsFighters())
    {
        // The server keeps each fighter's health over the whole crusade, in percent.
        Json left;
        if (Side == BattleSide::Enemy)
        {
            left = DataCenterManager::GetInstance().GetUserDataByKey(
                Engine::Concat("crusadeData&&sceneInfo&&", battle.GetCrusadeGrid(), "&&data&&enemyInfo&&",
                               CrusadeIndex, "&&HP"));
        }
        else if (Side == BattleSide::Player)
        {
            left = DataCenterManager::GetInstance().GetUserDataByKey(
                Engine::Concat("crusadeData&&herosInfo&&", Item->ItemCID, "&&HP"));
        }
        // A stored 45 means 0.45, so a maximum of 2000 gives 900. Without an entry the fighter
        // starts with full health.
        const float share = left.IsNull() ? 1 : Numbers::ConvertJsondataToFloat(left) * 0.01f;
        SetHP(GetMaxHP() * share);
        return;
    }
    // The exchange stands last in the condition, so the flag is set only when the correction
    // applies. It keeps a further call from multiplying the maximum again.
    if (battle.Is(BattleModules::PVE_Arena) && !IsSummoned() && !std::exchange(isArenaHPCorrected, true))
    {
        At(BattleStartAttributes, HeroAttributes::MaxHp) *=
            TavAux::GlobalSetting::GetValueByName("hpCorrectionBattleType3");
    }
    SetHP(GetMaxHP() * InitialHPPercent());
}

void Hero::SetHP(float value)
{
    // Remembers which maximum hp belongs to; GetHP compares against it.
    oldMaxHP = GetMaxHP();
    // The inner max keeps the upper bound from falling below 0, since std::clamp needs its bounds
    // in order.
    hp = std::clamp(value, 0.0f, std::max(oldMaxHP, 0.0f));
    // What rounds to 0 counts as dead: 0.4 and 0.5 become 0, while 0.6 stays and GetHP gives it as
    // 1.
    hp = Engine::RoundHalfEven(hp) > 0 ? hp : 0;
}

float Hero::GetHP()
{
    const float maxHP = GetMaxHP();
    if (maxHP <= 0)
    {
        return 0; // while that lasts; its share stays
    }
    // With 500 of 1000 and a maximum that rises to 1200, hp becomes 500 / 1000 * 1200 = 600.
    // Reading the health therefore changes the hero, and an old maximum of 0 is skipped because it
    // can't be divided by.
    if (oldMaxHP != maxHP && oldMaxHP > 0)
    {
        hp = hp / oldMaxHP * maxHP;
        oldMaxHP = maxHP;
    }
    // Who lives has 1 at least, however small his share has become.
    return hp > 0 ? std::max(Engine::RoundHalfEven(hp), 1.0f) : 0;
}

float Hero::GetHPShare()
{
    const float maxHP = GetMaxHP();
    // Uses the rounded health, so a living hero with 0.7 of 100 has a share of 0.01. Without a
    // maximum the share is 0.
    return maxHP > 0 ? GetHP() / maxHP : 0;
}

void Hero::AnalysisTemporaryData(SkillReleaseTypes releaseType, float damage)
{
    // Damage of other release types is dropped, and a later job skill overwrites the value.
    if (releaseType == SkillReleaseTypes::JobSkill)
    {
        JobSkillRealDamage = damage;
    }
}

void Hero::SetAttributes(const Json& attrs)
{
    // The present values are passed in as the base, so a short list or a null changes only what it
    // names.
    Attributes = ReadAttributes(attrs, Attributes);
}

} // namespace Client
