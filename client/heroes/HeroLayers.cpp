/*
 * Fills the hero's attribute layers from quality, equipment, talents, friendships, divine soul and
 * holy stones, and adds the layers up for the panel. Talents, friendships and holy stone groups
 * describe their gains as effect rows, which DoFuncEffectJob applies to the layer, skill lists and
 * skill enhancements that GetGrowth picks. The setters rebuild their layer from the stored record,
 * whereas UpgradeTalent and ActivateFriendship add to what is already there. Recommended heroes
 * are the exception: their bonus goes straight into BattleAttributes.
 */
#include "client/base/NotificationCenter.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Hero.h"
#include "client/playerdata/BattleAttributeManager.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/records/ArtifactRecords.h"
#include "client/records/EquipmentRecords.h"
#include "client/records/HeroRecords.h"
#include "client/records/LevelRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/Rounding.h"

namespace Client
{

using Engine::Json;
using Engine::ToInt;
using TavNotification::Events;

namespace
{

StaticConfigManager& Records()
{
    return StaticConfigManager::GetInstance();
}

// Ids arrive as the text keys of a JSON object; a key that is no number throws with the key in the
// message.
int IdFrom(const std::string& key)
{
    const auto id = Engine::ParseInt(key);
    if (!id)
    {
        throw std::invalid_argument("\"" + key + "\" is no id");
    }
    return *id;
}

/// What is refused changes nothing: the hero goes back to what it had.
template <class Apply> void Replace(Json& current, const Json& data, const Apply& apply)
{
    // The new data is stored before apply runs, because the callbacks read the member and not the
    // argument.
    const Json old = std::exchange(current, data);
    try
    {
        apply();
    }
    catch (const std::exception&)
    {
        current = old;
        // The failed run may have left the layer half filled, so it is built again from the old
        // data. This works only because each callback clears its layer before adding.
        apply();
        throw;
    }
}

// Works on a copy of the slots and changes no hero, which lets SetEquips try out new equipment
// before storing it.
AttributeArray SumEquipments(const std::array<EquipData, 6>& equips)
{
    AttributeArray sum{};
    for (const EquipData& piece : equips)
    {
        if (!piece.Item)
        {
            continue;
        }
        const auto idOf = [&piece](const std::vector<int>& ids, int number, int first, const char* what)
        {
            // With first = 1, quality 1 is index 0; with first = 0, star 0 is index 0. The 64-bit
            // subtraction keeps even the smallest int from overflowing, and a number outside the
            // list throws.
            const int64_t index = int64_t(number) - first;
            if (index < 0 || index >= static_cast<int64_t>(ids.size()))
            {
                throw std::out_of_range(
                    Engine::Concat("equipment ", piece.Id, " has no ", what, " ", number));
            }
            return ids[static_cast<size_t>(index)];
        };
        const auto quality = Records().GetEquipmentQualityItemByItemID(
            idOf(piece.Item->QualityList, piece.Quality, 1, "quality"));
        const auto star =
            Records().GetEquipmentStarItemByItemID(idOf(piece.Item->StarList, piece.Star, 0, "star"));
        AddAttributes(sum, piece.Critical ? quality->CriticalAttr : quality->AttrBonus);
        // The growth factor is the level less one: 0 at level 1, 4 at level 5.
        AddAttributes(sum, star->GrowAttribute, static_cast<float>(piece.Level) - 1);
    }
    return sum;
}

// The first entry of an effect row. The numbers come from the records, so the order of the
// enumerators must stay.
enum RowType
{
    AttributeRow = 1,
    ReplacedSkillRow,
    NewSkillRow,
    SkillRow
};

} // namespace

/// What one way of growing writes to.
struct Hero::Growth
{
    // References into the hero itself: even a const Growth writes to the hero, and it must not
    // outlive it.
    AttributeArray& layer;
    std::vector<int>& newSkills;
    Replacements& replacements;
    Skill::Source source;

    void Clear(Hero& hero) const
    {
        layer = {};
        newSkills.clear();
        replacements.clear();
        // Enhancements are kept outside the layer and the lists, so they are taken back by their
        // source.
        hero.TakeBackEnhancements(source);
    }
};

Hero::Growth Hero::GetGrowth(int funcType)
{
    switch (funcType)
    {
    case 1:
        return {TalentAttributes, talentNewSkills, talentIntensiveSkills, Skill::Source::Talent};
    case 2:
        return {FriendshipAttributes, friendshipNewSkills, friendshipIntensiveSkills,
                Skill::Source::Friendship};
    case 3:
        return {HolyStoneAttributes, holyStoneNewSkills, holyStoneIntensiveSkills, Skill::Source::HolyStone};
    default:
        throw std::out_of_range(Engine::Concat("nothing grows by effects of type ", funcType));
    }
}

// Applies one row at the given level, counted from 1. Without isUpgrade the row is simply added,
// so the caller must have cleared the growth or be adding a new row; with it, the gain of level -
// 1 is taken back first.
void Hero::DoFuncEffectJob(int funcType, const std::vector<double>& effect, int level, bool isUpgrade)
{
    const Growth growth = GetGrowth(funcType);
    // A level beyond the end of the row throws here, and so does a negative index, which becomes a
    // huge one in the cast.
    const auto entry = [&effect](int64_t index) { return effect.at(static_cast<size_t>(index)); };
    const bool hadLevel = isUpgrade && level >= 2; // what it gave at the level before goes
    switch (ToInt(entry(0)))
    {
    case AttributeRow:
    {
        float& value = growth.layer[AttributeIndex(entry(1))];
        // The value for level n is at index n + 1. For the row {1, 5, 100, 150}, an upgrade to
        // level 2 takes back 100 and adds 150, so attribute 5 gains 50. Reading the new value
        // first means that a missing level throws before the layer changes.
        const auto added = static_cast<float>(entry(int64_t(level) + 1));
        value -= hadLevel ? static_cast<float>(entry(level)) : 0;
        value += added;
        return;
    }
    case ReplacedSkillRow:
    {
        const int base = ToInt(entry(1));
        const int replacing = ToInt(entry(int64_t(level) + 1));
        // A later level overwrites the entry for the same base skill, so an upgrade has nothing to
        // take back.
        GetOrAdd(growth.replacements, base) = replacing;
        return;
    }
    case NewSkillRow:
    {
        // There is no base id in this row, so level n is at index n: {3, 501, 502} gives 501 at
        // level 1, and an upgrade to level 2 swaps it for 502.
        const int added = ToInt(entry(level));
        if (hadLevel)
        {
            const auto old = std::ranges::find(growth.newSkills, ToInt(entry(level - 1)));
            if (old != growth.newSkills.end())
            {
                // Removes one occurrence only; the same skill given by another row stays.
                growth.newSkills.erase(old);
            }
        }
        growth.newSkills.push_back(added);
        return;
    }
    case SkillRow:
        if (hadLevel)
        {
            // The same row is taken back once and added once, so that it does not count double
            // after an upgrade.
            EnhanceSkill(effect, false, 1, growth.source);
        }
        EnhanceSkill(effect, true, 1, growth.source);
        return;
    default:
        return;
    }
}

void Hero::SetHeroQuality(int id)
{
    QualityItem = Records().GetHeroUpgradeItemByItemID(id);
    Quality = static_cast<int>(QualityItem->Quality);
    PostEvent(Events::IGB_EVENT_HERO_QUALITY_UP);
    CalculateQualityAttributes(*QualityItem);
}

// Takes the step as an argument so that CalculateNextQualityAttributes can preview one without
// touching QualityItem.
void Hero::CalculateQualityAttributes(const HeroUpgradeItem& step)
{
    QualityAttributes = {};
    AddAttributes(QualityAttributes, step.AttrBonus);
}

void Hero::SetEquips(const Json& equips)
{
    // Starts from what is worn, so slots that the data does not name keep their equipment.
    auto worn = Equips;
    for (const auto& [id, piece] : equips.Members())
    {
        EquipData data;
        data.Id = IdFrom(id);
        data.Level = piece["level"].AsInt();
        data.Quality = piece["quality"].AsInt();
        data.Star = piece["star"].AsInt();
        data.Critical = piece["critical"].AsInt() == 1;
        data.Item = Records().GetEquipmentItemByItemID(data.Id);
        // Types count from 1: type 3 goes to index 2. A type outside 1 to 6 throws, and Equips is
        // still untouched then.
        worn.at(static_cast<size_t>(int64_t(data.Item->Type) - 1)) = data;
    }
    (void)SumEquipments(worn); // fails before anything is changed
    Equips = std::move(worn);
    RefreshEquipmentsAttributes();
}

void Hero::RefreshEquipmentsAttributes()
{
    PostEvent(Events::IGB_EVENT_EQUIPMENT_CULTURE);
    SetEquipmentsAttributes();
}

// Sums without posting the event that RefreshEquipmentsAttributes sends.
void Hero::SetEquipmentsAttributes()
{
    EquipmentsAttributes = SumEquipments(Equips);
}

void Hero::SetTalents(const Json& data)
{
    Replace(Talents, data,
            [this]
            {
                talentBattlePoint = 0;
                GetGrowth(1).Clear(*this);
                for (const auto& [id, level] : Talents.Members())
                {
                    // Values start at level 1. At level 0 an attribute row would yield its own
                    // attribute id as the value.
                    if (level.AsInt() == 0)
                    {
                        continue;
                    }
                    const auto talent = Records().GetTalentItemByItemId(IdFrom(id));
                    for (const auto& row : talent->Effect)
                    {
                        DoFuncEffectJob(1, row, level.AsInt(), false);
                    }
                    // Points grow evenly with the level: 20 points at level 3 count 60.
                    talentBattlePoint += static_cast<float>(level.AsInt()) * talent->BattlePoint;
                }
            });
}

// The level must be exactly one above the present one, since DoFuncEffectJob takes back only level
// - 1 and the talent's points are added once.
void Hero::UpgradeTalent(const std::string& id, int level)
{
    const auto talent = Records().GetTalentItemByItemId(IdFrom(id));
    Talents.Set(id, level);
    for (const auto& row : talent->Effect)
    {
        DoFuncEffectJob(1, row, level, true);
    }
    talentBattlePoint += talent->BattlePoint;
}

void Hero::SetFriendship(const Json& data)
{
    Replace(Friendships, data,
            [this]
            {
                GetGrowth(2).Clear(*this);
                for (const Json& id : Friendships.Items())
                {
                    for (const auto& row : Records().GetFriendshipSkillItemByItemID(id.AsInt())->Effect)
                    {
                        DoFuncEffectJob(2, row, 1, false);
                    }
                }
            });
}

// Adds to the layer without clearing it, so an id that is already active would count a second
// time.
void Hero::ActivateFriendship(int id)
{
    const auto skill = Records().GetFriendshipSkillItemByItemID(id);
    Friendships.Append(id);
    for (const auto& row : skill->Effect)
    {
        DoFuncEffectJob(2, row, 1, false);
    }
}

void Hero::SetDivineSoul(int soulId)
{
    if (soulId == 0)
    {
        return;
    }
    // One that can't be summed up would stop every later sum: it is stored last.
    const auto soul = Records().GetSoulPartItemByItemID(soulId);
    AttributeArray sum{};
    AddAttributes(sum, soul->Attribute);
    const AttributeArray& groups = BattleAttributeManager::GetInstance().SoulGroupAttributes;
    for (size_t i = 0; i < sum.size(); ++i)
    {
        // The shared group bonus is scaled by the soul's own factor: 40 at a SuitAttr of 0.5 adds
        // 20.
        sum[i] += groups[i] * soul->SuitAttr;
    }
    SuitId = soulId;
    SuitAttributes = sum;
    suitNewSkills = soul->Skill != 0 ? std::vector{soul->Skill} : std::vector<int>();
}

void Hero::CalculateDivineSoulEffect()
{
    if (SuitId == 0)
    {
        suitNewSkills.clear();
    }
    // Setting the same soul again brings in the present SoulGroupAttributes.
    SetDivineSoul(SuitId);
}

void Hero::SetHolyPlate(const Json& data)
{
    Replace(HolyPlate, data, [this] { CalculateHolyStoneAttributes(); });
}

// Adds each stone's own attributes and counts the stones by group on the way. Group effects follow
// in a second pass, because they depend on the final count.
void Hero::CalculateHolyStoneAttributes()
{
    struct Group
    {
        int count;
        int quality; // of its first stone
    };
    std::vector<std::pair<int, Group>> groups;

    GetGrowth(3).Clear(*this);
    for (const auto& [slot, id] : HolyPlate.Members())
    {
        const Json stone =
            DataCenterManager::GetInstance().GetUserDataByKey(Engine::Concat("user_stone&&", id.AsInt()));
        const int level = BattleAttributeManager::GetInstance().GetHolyStoneLevel(stone);
        const auto unit = Records().GetHolyStoneUnitItemByItemID(stone["stoneUnitId"].AsInt());
        for (const auto& row : unit->BaseAttribute)
        {
            // A row holds attribute, base and growth: {5, 100, 20} at level 4 gives 100 + 3 * 20 =
            // 160.
            HolyStoneAttributes[AttributeIndex(row.at(0))] +=
                row.at(1) + (static_cast<float>(level) - 1) * row.at(2);
        }
        for (const auto& [key, extra] : stone["extraAttr"].Members())
        {
            const auto attribute = Records().GetHolyStoneExtraAttributeItemByItemID(extra["id"].AsInt());
            // Unlike the base attributes, these count every level in full: level 3 at a Value of
            // 10 adds 30.
            HolyStoneAttributes[AttributeIndex(attribute->AttributeID)] +=
                static_cast<float>(extra["level"].AsInt()) * attribute->Value;
        }
        Group& group = GetOrAdd(groups, unit->GroupID);
        // A count of 0 marks a new group, so the quality is taken once, from the first stone met.
        group.quality = group.count == 0 ? unit->Quality : group.quality;
        ++group.count;
    }

    constexpr int byQuality = 4; // such groups work from the first stone on
    for (const auto& [id, group] : groups)
    {
        const auto item = Records().GetHolyStoneGroupItemByItemID(id);
        const std::vector<std::vector<double>>* rows = nullptr;
        if (item->Type == byQuality)
        {
            // Qualities count from 1, so quality 1 takes the first list; one without a list
            // throws.
            rows = &item->EffectList.at(static_cast<size_t>(int64_t(group.quality) - 1));
        }
        else if (group.count > 2)
        {
            rows = &item->Effect1;
        }
        for (size_t i = 0; rows != nullptr && i < rows->size(); ++i)
        {
            DoFuncEffectJob(3, (*rows)[i], 1, false);
        }
    }
}

void Hero::SetBattleAttributes(int index, float attrValue)
{
    // Adds to the present value and does not replace it: calls with 5 and then 3 leave 8 more than
    // before.
    BattleAttributes[AttributeIndex(index)] += attrValue;
}

void Hero::ConfigRecommandAttributes()
{
    // Cleared before the module is checked, so that skills from an earlier battle do not stay in
    // another kind of battle.
    recommandNewSkills.clear();
    const auto& battle = BattleTerms::Get();
    if (!battle.Is(TavGamePlay::BattleModules::PVE_UltimateChallenge))
    {
        return;
    }
    for (const int id : battle.GetLevel().RecommendHeros)
    {
        // An id without a record is passed over, and the first record that matches this hero ends
        // the search.
        const auto recommended = Records().Find(&StaticConfigManager::GetRecommendHeroItemByItemID, id);
        if (recommended && recommended->CID == Item->ItemCID)
        {
            DoRecommandEffectJob(recommended->Effects);
            return;
        }
    }
}

// These rows have no levels: an attribute row is {1, attribute, value}. Attributes add to
// BattleAttributes on each call, and rows of other types are ignored.
void Hero::DoRecommandEffectJob(const std::vector<std::vector<float>>& effect)
{
    for (const auto& row : effect)
    {
        const int type = ToInt(row.at(0));
        if (type == NewSkillRow)
        {
            recommandNewSkills.push_back(ToInt(row.at(1)));
        }
        else if (type == AttributeRow)
        {
            BattleAttributes[AttributeIndex(row.at(1))] += row.at(2);
        }
    }
}

// Everything but the quality layer. GetHolyStoneBattlePoint turns needHolyStoneAttr off to get the
// sum without stones.
float Hero::GetPanelExtraAttributesByType(int attrType) const
{
    const size_t i = AttributeIndex(attrType);
    const float sum = EquipmentsAttributes[i] + TalentAttributes[i] + FriendshipAttributes[i] +
                      SuitAttributes[i] + GetPanelTeamAttribute(attrType);
    return needHolyStoneAttr ? sum + HolyStoneAttributes[i] : sum;
}

float Hero::GetPanelTeamAttribute(int index) const
{
    if (!isMyHero || BattleTerms::Get().Is(TavGamePlay::BattleModules::PVE_ProfessionChallenge))
    {
        return 0;
    }
    const float value = BattleAttributeManager::GetInstance().PanelTeamAttributes[AttributeIndex(index)];
    const float* mod = FindKey(Item->CharacterItem->TeamAttributesMod, Engine::ToText(index));
    // Without an entry the bonus counts in full: 100 stays 100, while a factor of 0.8 makes it 80.
    // GetTeamAttributesMod answers 0 in that case, so the two can't stand in for each other.
    return mod != nullptr ? value * *mod : value;
}

float Hero::GetTeamAttributesMod(int index) const
{
    const float* mod = FindKey(Item->CharacterItem->TeamAttributesMod, Engine::ToText(index));
    return mod != nullptr ? *mod : 0;
}

} // namespace Client
