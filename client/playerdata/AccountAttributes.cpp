/*
 * Adds up what the account gives to all own heroes and keeps the total in PanelTeamAttributes.
 * Each source has its own array, filled from the owned data and the config tables, and
 * SumPanelTeamAttributes() adds these arrays together. After a change only the source concerned is
 * calculated anew, but RefreshPanelTeamAttributes() must follow, or the total stays old. The
 * battle point queries turn this round: they leave a source out for a while and compare the
 * formation's strength with the player's battle power.
 */
#include "client/base/Services.h"
#include "client/config/BinLoader.h"
#include "client/config/ConfigTable.h"
#include "client/config/GlobalSetting.h"
#include "client/playerdata/BattleAttributeManager.h"
#include "client/playerdata/ForEachOwned.h"
#include "client/playerdata/InstanceDataManager.h"
#include "client/playerdata/Player.h"
#include "client/records/AllianceRecords.h"
#include "client/records/ArtifactRecords.h"
#include "client/records/EquipmentRecords.h"
#include "client/records/HeroRecords.h"
#include "client/records/LevelRecords.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/Describe.h"
#include "engine/core/Restore.h"
#include "engine/core/Rounding.h"

// What the player's account gives to all own heroes: suits, artifacts, supporters, the handbook, the magic
// academy.

namespace Client
{

using Engine::Json;

namespace
{

StaticConfigManager& Records()
{
    return StaticConfigManager::GetInstance();
}

// Only a missing key gives the fallback. A key stored with 0 gives 0, which AddHeroSupport() has
// to catch before it divides.
float ValueOr(const std::vector<std::pair<std::string, float>>& map, const std::string& key, float otherwise)
{
    const float* value = FindKey(map, key);
    return value != nullptr ? *value : otherwise;
}

/// How many steps of the handbook so much experience has reached.
int GetHandBookLevel(int xp)
{
    // The rows must come with rising Xp and ids that count from 1 without gaps, since an exact
    // match returns the id and anything else the number of rows passed. With needs of 100, 250 and
    // 500, an xp of 250 gives id 2, 300 gives index 2 and 50 gives 0.
    const auto ids = BinLoader::GetInstance().GetIdsOf("hero_handbook_level");
    for (size_t i = 0; i < ids.size(); ++i)
    {
        const int needed = Records().GetHeroHandbookLevelItemByItemID(ids[i])->Xp;
        if (needed >= xp)
        {
            return needed == xp ? ids[i] : static_cast<int>(i);
        }
    }
    // Beyond the last row the level stays at the top; an empty table gives 0.
    return static_cast<int>(ids.size());
}

int GetHandBookXp(const HeroItem& hero)
{
    const auto& byStar = Records().GetLevelParamItemByItemId(hero.CharacterItem->Quality)->HeroHandbookXp;
    // Star levels count from 1, the list from 0. The subtraction is done in 64 bits so that it
    // cannot overflow, and a star level of 0 becomes a huge index, for which at() throws.
    return byStar.at(static_cast<size_t>(int64_t(hero.StarLevel) - 1));
}

// A row of a suit's part: attribute, base, growth for each level, and its own growth beyond the limit.
using PartRow = std::vector<float>;

float GrowthOf(const PartRow& row, int level, int overLimitLevel)
{
    // The levels beyond the limit raise the growth of every level, not only of their own: level 10
    // with growth 2, own growth 0.5 and 3 levels beyond gives 10 * (2 + 3 * 0.5) = 35.
    return static_cast<float>(level) * (row.at(2) + static_cast<float>(overLimitLevel) * row.at(3));
}

float FlatBonusOf(const SuitStarItem& star, const PartRow& row)
{
    // The row holds the attribute's number as a float, the star's map has it as a text key. A star
    // without an entry for it adds 0.
    return ValueOr(star.AttrValue, Engine::ToText(Engine::ToInt(row.at(0))), 0);
}

} // namespace

BattleAttributeManager::BattleAttributeManager()
{
    // Professions count from 1 here, while HandBookXP is indexed from 0. Each gets its zeroed
    // entry now, so the sum can go over all of them before anything has been calculated.
    for (int profession = 1; profession <= static_cast<int>(HandBookXP.size()); ++profession)
    {
        HandBookAttributes.emplace_back(profession, AttributeArray());
    }
}

BattleAttributeManager& BattleAttributeManager::GetInstance()
{
    static BattleAttributeManager instance;
    return instance;
}

AttributeArray BattleAttributeManager::SumPanelTeamAttributes(
    const std::vector<const AttributeArray*>& without) const
{
    std::vector<const AttributeArray*> sources{&StarSoulAttributes, &SoulGroupAttributes, &ArtifactAttributes,
                                               &HeroSupportAttributes, &MagicAcademyAttributes};
    for (const auto& [profession, attributes] : HandBookAttributes)
    {
        sources.push_back(&attributes);
    }
    AttributeArray sum{};
    for (const AttributeArray* source : sources)
    {
        // Compared by address, not by value: a source is left out only if the caller points at the
        // member itself. A pointer to a copy would change nothing.
        if (std::ranges::find(without, source) == without.end())
        {
            AddAttributes(sum, *source);
        }
    }
    return sum;
}

void BattleAttributeManager::RefreshPanelTeamAttributes()
{
    PanelTeamAttributes = SumPanelTeamAttributes({});
}

void BattleAttributeManager::CalculatePanelTeamAttributes()
{
    // The total has to come last, because it reads what the steps before it have filled. The first
    // step fills the suit group bonuses as well.
    CalculateStarSoulAttributes();
    CalculateAllArtifactAttributes();
    CalculateHeroSupportAttributes();
    CalculateHandBookAttributes();
    CalculateMagicAcademyAttribute();
    RefreshPanelTeamAttributes();
}

void BattleAttributeManager::RefreshStarSoulAttributes()
{
    CalculateStarSoulAttributes();
    RefreshPanelTeamAttributes();
}

void BattleAttributeManager::RefreshHeroSupportAttributes()
{
    CalculateHeroSupportAttributes();
    RefreshPanelTeamAttributes();
}

void BattleAttributeManager::RefreshMagicAcademyAttributes()
{
    CalculateMagicAcademyAttribute();
    RefreshPanelTeamAttributes();
}

// Only the growth for the given levels, without the base value, stars or quality. It reads nothing
// that the player owns, so it can be asked for levels not reached yet.
AttributeArray BattleAttributeManager::GetStarSoulByStrengthLevel(int suitPartId, int level,
                                                                  int overLimitLevel) const
{
    AttributeArray growth{};
    for (const auto& row : Records().GetSuitPartItemByItemId(suitPartId)->Attribute)
    {
        growth[AttributeIndex(row.at(0))] += GrowthOf(row, level, overLimitLevel);
    }
    return growth;
}

// Only what the star adds: a base of 200 with an AttrPercent of 0.1 and a flat bonus of 30 gives
// 30 + 200 * 0.1 = 50. The part's level does not matter.
AttributeArray BattleAttributeManager::GetStarSoulByStarLevel(int suitPartId, int starId) const
{
    AttributeArray bonus{};
    const auto star = Records().GetSuitStarItemByItemID(starId);
    for (const auto& row : Records().GetSuitPartItemByItemId(suitPartId)->Attribute)
    {
        bonus[AttributeIndex(row.at(0))] += FlatBonusOf(*star, row) + row.at(1) * star->AttrPercent;
    }
    return bonus;
}

void BattleAttributeManager::CalculateStarSoulAttributes()
{
    // Emptied first, because AddSuitPart() adds to both. The group bonuses can follow only when
    // every part has been counted, and the heroes' own effect is calculated after that.
    StarSoulAttributes = {};
    SoulGroupState.clear();
    ForEachOwned("extra_data&&suitInfo", [this](const std::string&, const Json& set) { AddSuitPart(set); });
    CalculateSoulGroupAttributes();
    for (const auto& [cid, hero] : InstanceDataManager::GetInstance().AllHeros)
    {
        hero->CalculateDivineSoulEffect();
    }
}

void BattleAttributeManager::AddSuitPart(const Json& set)
{
    // The set has the id, star and levels; which part it is and its quality stand under user_suit.
    // Without an entry there, it gives nothing and does not count towards its suit.
    const Json owned = GetOwned(Engine::Concat("user_suit&&", set["id"].AsInt()));
    if (owned.IsNull())
    {
        return;
    }
    const auto part = Records().GetSuitPartItemByItemId(owned["suitPartId"].AsInt());
    (void)Records().GetSuitItemByItemId(part->SuitId);
    const int starId = set["star"].AsInt();
    // Star 0 means that there is no star row; then base, growth and quality are all that counts.
    const auto star = starId != 0 ? Records().GetSuitStarItemByItemID(starId) : nullptr;
    const std::array qualities{&part->NormalAttribute, &part->GoodAttribute, &part->GreatAttribute,
                               &part->PerfectAttribute};
    // The quality is an index from 0 to 3 in the order of this array; at() throws for any other.
    const auto& quality = *qualities.at(static_cast<size_t>(owned["quality"].AsInt()));
    for (const auto& row : part->Attribute)
    {
        // Single precision: the order of the sums counts.
        float value = row.at(1) + GrowthOf(row, set["level"].AsInt(), set["overLimitLevel"].AsInt());
        if (star)
        {
            // The star's percentage is taken of the base alone, not of the growth: base 200,
            // growth 35, AttrPercent 0.1 and a flat 30 give 30 + (20 + 235) = 285.
            value = FlatBonusOf(*star, row) + (row.at(1) * star->AttrPercent + value);
        }
        StarSoulAttributes[AttributeIndex(row.at(0))] += value;
    }
    AddAttributes(StarSoulAttributes, quality);
    ++GetOrAdd(SoulGroupState, part->SuitId);
}

void BattleAttributeManager::CalculateSoulGroupAttributes()
{
    SoulGroupAttributes = {};
    for (const auto& [suitId, count] : SoulGroupState)
    {
        const auto suit = Records().GetSuitItemByItemId(suitId);
        const std::array<std::pair<int, const std::vector<std::vector<float>>*>, 3> bonuses{
            {{2, &suit->TwoPieceAttr}, {4, &suit->FourPieceAttr}, {6, &suit->SixPieceAttr}}};
        // The bonuses add up and do not replace one another: four parts of a suit give the rows
        // for two and for four, six parts give all three, and a fifth adds nothing to the fourth.
        for (const auto& [needed, rows] : bonuses)
        {
            for (size_t i = 0; count >= needed && i < rows->size(); ++i)
            {
                // In these rows the attribute is in second place and its value in third, unlike a
                // part's rows, which begin with the attribute.
                SoulGroupAttributes[AttributeIndex((*rows)[i].at(1))] += (*rows)[i].at(2);
            }
        }
    }
}

// Works out one artifact without storing anything. With 0 and 0 it gives the present state; the
// previews ask for one star or one stage more and leave the rest as it is.
AttributeArray BattleAttributeManager::CalculateArtifact(const Json& artifact, int starsAhead,
                                                         int stagesAhead) const
{
    const auto item = Records().GetArtifactItemByItemID(artifact["artifactId"].AsInt());
    // Stars count from 1, so star 3 with none ahead reads index 2. A star beyond the list makes
    // at() throw, so the next one may be asked for only while there is one.
    const auto star = Records().GetArtifactStarItemByItemID(
        item->Star.at(static_cast<size_t>(int64_t(artifact["star"].AsInt()) - 1 + starsAhead)));
    const int level = artifact["level"].At(0).AsInt();
    const int stage = artifact["level"].At(1).AsInt() + stagesAhead;
    const float mod = TavAux::GlobalSetting::GetValueByName("artifactGrowAttrMod1");

    AttributeArray sum{};
    int step = 1;
    for (const auto* strength :
         {&star->StrengthOne, &star->StrengthTwo, &star->StrengthThree, &star->StrengthFour})
    {
        // The stage tells how many of the four strengths have already been raised at this level;
        // the others are one level behind. At level 5 and stage 2 the first two count 5, the last
        // two 4.
        const float count = static_cast<float>(level) - (stage >= step ? 0 : 1);
        for (const auto& [key, value] : *strength)
        {
            // Grows a little faster than the level: with a mod of 0.01, a count of 5 and a value
            // of 10 it is (0.05 + 1) * 50 = 52.5. A count of 0 gives 0.
            sum[AttributeIndex(key)] += (mod * count + 1) * (count * value);
        }
        ++step;
    }
    AddAttributes(sum, star->Attribute);
    const Json evolution = GetOwned(Engine::Concat("user_artifact&&", item->ItemID, "&&evolution"));
    // No entry and an entry of 0 both mean that there is no evolution, and Attribute1 is left out.
    if (!evolution.IsNull() && evolution.AsInt() != 0)
    {
        AddAttributes(sum, item->Attribute1);
    }
    return sum;
}

void BattleAttributeManager::SumArtifacts()
{
    ArtifactAttributes = {};
    for (const auto& [id, attributes] : EachArtifactAttribute)
    {
        AddAttributes(ArtifactAttributes, attributes);
    }
}

void BattleAttributeManager::CalculateAllArtifactAttributes()
{
    EachArtifactAttribute.clear();
    ForEachOwned("user_artifact",
                 [this](const std::string&, const Json& artifact)
                 {
                     const auto attributes = CalculateArtifact(artifact, 0, 0);
                     GetOrAdd(EachArtifactAttribute, artifact["artifactId"].AsInt()) = attributes;
                 });
    SumArtifacts();
}

void BattleAttributeManager::StrengthArtifactAttribute(int artifactId)
{
    // Calculated before GetOrAdd() touches the map, so that a throw leaves the artifact's old
    // share in place.
    const auto attributes = CalculateArtifact(GetOwned(Engine::Concat("user_artifact&&", artifactId)), 0, 0);
    GetOrAdd(EachArtifactAttribute, artifactId) = attributes;
    SumArtifacts(); // anew: taking the old share off the sum would leave rounding behind
    RefreshPanelTeamAttributes();
}

AttributeArray BattleAttributeManager::GetNextLevelArtifactAttribute(int artifactId) const
{
    // One stage more raises just one strength by one level: from stage 2 it is the third that goes
    // from 4 to 5 when the level is 5.
    return CalculateArtifact(GetOwned(Engine::Concat("user_artifact&&", artifactId)), 0, 1);
}

AttributeArray BattleAttributeManager::GetNextStarArtifactAttribute(int artifactId) const
{
    return CalculateArtifact(GetOwned(Engine::Concat("user_artifact&&", artifactId)), 1, 0);
}

void BattleAttributeManager::CalculateHeroSupportAttributes()
{
    HeroSupportAttributes = {};
    ForEachOwned("user_hero_support",
                 [this](const std::string&, const Json& support) { AddHeroSupport(support); });
}

void BattleAttributeManager::AddHeroSupport(const Json& support)
{
    const auto slot = Records().GetHeroSupportItemByItemID(support["posId"].AsInt());
    const int cid = support["cid"].AsInt();
    const auto hero = cid != 0 ? InstanceDataManager::GetInstance().GetHeroByInstanceID(cid) : nullptr;
    // A cid of 0 is a slot without a supporter. A hero that is no longer found is treated the
    // same, and the slot gives not even its flat values.
    if (!hero)
    {
        return;
    }
    // The hero as it was when it became a supporter.
    const Json then = support["heroData"];
    const auto item = Records().GetHeroItemByItemID(then["heroId"].AsInt());
    // The first level is the base itself, so level 11 has 10 steps of growth.
    const float levels = static_cast<float>(then["level"].AsInt()) - 1;
    AttributeArray quality{};
    AddAttributes(quality, Records().GetHeroUpgradeItemByItemID(then["qualityId"].AsInt())->AttrBonus);

    // Damage type, profession and modifiers come from the hero as it is now, whereas level,
    // quality and growth come from the stored state above.
    const HeroCharacterItem& character = *hero->CharacterItem;
    const auto mod = [&character](int attribute)
    {
        const float value = ValueOr(character.TeamAttributesMod, Engine::ToText(attribute), 1);
        // The values are divided by this, so a stored 0 counts as 1, just like a missing entry.
        return value != 0 ? value : 1;
    };
    // With a base of 100, a growth of 10, an AttrGrowMod of 0.01 and 10 steps: 100 + 10 * 10 *
    // (0.1 + 1) = 210.
    const auto grown = [&item, levels](float base, float grow)
    { return base + levels * grow * (levels * item->AttrGrowMod + 1); };
    // Taken from the attribute that suits the hero's damage type. For any other type it stays 0,
    // and an attack slot then gives its flat value alone.
    float attack = 0;
    if (character.DamageType == HeroDamageTypes::Physical)
    {
        attack = (grown(item->AttackDamage, item->AttackDamageGrow) + quality[1]) / mod(1);
    }
    else if (character.DamageType == HeroDamageTypes::Spell)
    {
        attack = (grown(item->AbilityPower, item->AbilityPowerGrow) + quality[2]) / mod(2);
    }
    const float health = (grown(item->HP, item->HPGrow) + quality[5]) / mod(5);
    for (const auto& [key, value] : slot->BaseAttr)
    {
        const size_t attribute = AttributeIndex(key);
        // The slot's key decides where the attack goes, whichever kind the hero has. An attack of
        // 210 with a ratio of 0.2 and a flat value of 30 adds 72. Keys other than 1, 2 and 5 are
        // passed over.
        if (attribute == 1 || attribute == 2)
        {
            HeroSupportAttributes[attribute] += value + attack * slot->AttributeRatio;
        }
        else if (attribute == 5)
        {
            HeroSupportAttributes[attribute] += value + health * slot->AttributeRatio;
        }
    }
    // The extra attributes are only for a hero of the slot's own profession, and come on top of
    // its share.
    if (character.ProfessionType == slot->ProfessionType)
    {
        AddAttributes(HeroSupportAttributes, slot->ExtraAttr);
    }
}

void BattleAttributeManager::CalculateHandBookAttributes()
{
    // All experience is collected first, because a profession's level follows from the sum of its
    // entries and not from a single one.
    HandBookXP = {};
    ForEachOwned("user_handbook",
                 [this](const std::string&, const Json& entry)
                 {
                     const auto hero = Records().GetHeroItemByItemID(entry["heroId"].AsInt());
                     HandBookXP.at(static_cast<size_t>(int64_t(hero->CharacterItem->ProfessionType) - 1)) +=
                         GetHandBookXp(*hero);
                 });
    for (size_t profession = 1; profession <= HandBookXP.size(); ++profession)
    {
        FillHandBook(profession);
    }
}

void BattleAttributeManager::FillHandBook(size_t profession)
{
    AttributeArray& attributes = GetOrAdd(HandBookAttributes, static_cast<int>(profession));
    // Emptied first, so that level 0 leaves zeros. Only the row of the level reached is added, not
    // the rows below it, so each row has to hold the full bonus of its level.
    attributes = {};
    if (const int level = GetHandBookLevel(HandBookXP.at(profession - 1)); level != 0)
    {
        AddAttributes(attributes, Records().GetHeroHandbookLevelItemByItemID(level)->Attr);
    }
}

void BattleAttributeManager::ActivateSingleHandBook(int oldHeroId, int newHeroId)
{
    const auto hero = Records().GetHeroItemByItemID(newHeroId);
    const auto profession = static_cast<size_t>(hero->CharacterItem->ProfessionType);
    // The new entry takes the place of the old one, so only the difference counts: from 20 to 50
    // adds 30. An old id of 0 means a first entry, which counts in full. As this adds to the
    // running sum, it must be called just once for each change.
    const int oldXp = oldHeroId != 0 ? GetHandBookXp(*Records().GetHeroItemByItemID(oldHeroId)) : 0;
    HandBookXP.at(profession - 1) += GetHandBookXp(*hero) - oldXp;
    FillHandBook(profession);
    RefreshPanelTeamAttributes();
}

// Level 1 gives the base. With a base of 50, a growth of 5 and a factor of 0.1, level 3 gives 50 +
// 2 * 5 * (0.2 + 1) = 62.
float BattleAttributeManager::GetMagicAcademyAttributeById(int id, int level) const
{
    const auto row = Records().GetAllianceMagicItemByItemID(id)->Attribute.at(0);
    const float levels = static_cast<float>(level) - 1;
    return row.at(1) + levels * row.at(2) * (levels * row.at(3) + 1);
}

void BattleAttributeManager::CalculateMagicAcademyAttribute()
{
    MagicAcademyAttributes = {};
    ForEachOwned("user_alliance&&magicAcademyAttr",
                 [this](const std::string& key, const Json& level)
                 {
                     const int id = Engine::ParseInt(key).value_or(-1);
                     const auto row = Records().GetAllianceMagicItemByItemID(id)->Attribute.at(0);
                     // The sum gets the same value that the query by id gives, so what is shown
                     // for one level and what goes into the total cannot differ.
                     MagicAcademyAttributes[AttributeIndex(row.at(0))] +=
                         GetMagicAcademyAttributeById(id, level.AsInt());
                 });
}

int BattleAttributeManager::GetBattlePointOf(const std::vector<const AttributeArray*>& source)
{
    // While the formation's heroes are counted, PanelTeamAttributes holds the sum without the
    // source; the guard gives the old total back at the end of the method.
    const Engine::Restore without(PanelTeamAttributes, SumPanelTeamAttributes(source));
    int64_t rest = 0;
    for (const Json& id : GetOwned("user_formation&&d1&&heros").Items())
    {
        if (const auto hero = InstanceDataManager::GetInstance().GetHeroByInstanceID(id.AsInt()))
        {
            hero->RefreshFutureAttributes();
            rest += hero->GetFutureBattlePoint();
        }
    }
    const int64_t power = Services::player ? Services::player->GetBattlePower() : 0;
    // The share is what the power loses without the source: 12,000 against 11,400 gives 600. It
    // never goes below 0, which is also the answer when there is no player. The sums are in 64
    // bits and are brought into the range of int only here.
    return Engine::Saturate<int>(std::max<int64_t>(power - rest, 0));
}

int BattleAttributeManager::GetHeroSupportBattlePoint()
{
    return GetBattlePointOf({&HeroSupportAttributes});
}

int BattleAttributeManager::GetHandBookBattlePoint()
{
    std::vector<const AttributeArray*> source;
    // The handbook has one array for each profession, and all of them have to be left out
    // together. They must be bound by reference, as the sum compares addresses.
    for (const auto& [profession, attributes] : HandBookAttributes)
    {
        source.push_back(&attributes);
    }
    return GetBattlePointOf(source);
}

int BattleAttributeManager::GetMagicAcademyBattlePoint()
{
    return GetBattlePointOf({&MagicAcademyAttributes});
}

int BattleAttributeManager::GetHolyStoneLevel(const Json& userStone) const
{
    const auto unit = Records().GetHolyStoneUnitItemByItemID(userStone["stoneUnitId"].AsInt());
    const int xp = userStone["xp"].AsInt();
    const auto ids = BinLoader::GetInstance().GetIdsOf("stone_upgrade");
    for (const int id : ids)
    {
        const auto& needed = Records().GetHolyStoneUpgradeItemByItemID(id)->UpgradeEXP;
        // The first row whose need is not exceeded gives the level: with needs of 100 and 300, an
        // xp of 100 gives the first id and 101 the second. The needs have a column for each
        // quality, counted from 1.
        if (needed.at(static_cast<size_t>(int64_t(unit->Quality) - 1)) >= xp)
        {
            return id;
        }
    }
    return ids.empty() ? 1 : ids.back(); // a stone that has outgrown the table stays at its top
}

} // namespace Client

// Registers the members with the engine under the names in quotes. These texts do not follow a
// renaming in C++, so whoever looks a member up by name depends on them staying as they are.
DESCRIBE(Client::BattleAttributeManager, Engine::Object)
{
    Static("GetInstance", &Self::GetInstance);
    Method("CalculateBattleTeamAttributes", &Self::CalculateBattleTeamAttributes);
    Method("CalculateMapLevelAttributes", &Self::CalculateMapLevelAttributes);
    Method("CalculateNPCAttributeBonus", &Self::CalculateNPCAttributeBonus);
    Method("CalculatePanelTeamAttributes", &Self::CalculatePanelTeamAttributes);
    Method("RefreshPanelTeamAttributes", &Self::RefreshPanelTeamAttributes);
    Method("RefreshStarSoulAttributes", &Self::RefreshStarSoulAttributes);
    Method("RefreshHeroSupportAttributes", &Self::RefreshHeroSupportAttributes);
    Method("RefreshMagicAcademyAttributes", &Self::RefreshMagicAcademyAttributes);
    Method("CalculateStarSoulAttributes", &Self::CalculateStarSoulAttributes);
    Method("CalculateAllArtifactAttributes", &Self::CalculateAllArtifactAttributes);
    Method("CalculateHeroSupportAttributes", &Self::CalculateHeroSupportAttributes);
    Method("CalculateHandBookAttributes", &Self::CalculateHandBookAttributes);
    Method("CalculateMagicAcademyAttribute", &Self::CalculateMagicAcademyAttribute);
    Method("StrengthArtifactAttribute", &Self::StrengthArtifactAttribute);
    Method("ActivateSingleHandBook", &Self::ActivateSingleHandBook);
    Method("GetStarSoulByStrengthLevel", &Self::GetStarSoulByStrengthLevel);
    Method("GetStarSoulByStarLevel", &Self::GetStarSoulByStarLevel);
    Method("GetNextLevelArtifactAttribute", &Self::GetNextLevelArtifactAttribute);
    Method("GetNextStarArtifactAttribute", &Self::GetNextStarArtifactAttribute);
    Method("GetMagicAcademyAttributeById", &Self::GetMagicAcademyAttributeById);
    Method("GetHeroSupportBattlePoint", &Self::GetHeroSupportBattlePoint);
    Method("GetHandBookBattlePoint", &Self::GetHandBookBattlePoint);
    Method("GetMagicAcademyBattlePoint", &Self::GetMagicAcademyBattlePoint);
    Method("GetHolyStoneLevel", &Self::GetHolyStoneLevel);
    Constant("AttributesCount", Self::AttributesCount);
    Field("PlayerTeamAttributes", &Self::PlayerTeamAttributes);
    Field("EnemyTeamAttributes", &Self::EnemyTeamAttributes);
    Field("TrainingTeamAttributes", &Self::TrainingTeamAttributes);
    Field("NPCAttributesBonus", &Self::NPCAttributesBonus);
    Field("EnemyTeamSkills", &Self::EnemyTeamSkills);
    Field("MapLevelDebuffAttackPercent", &Self::MapLevelDebuffAttackPercent);
    Field("MapLevelDebuffHpPercent", &Self::MapLevelDebuffHpPercent);
    Field("MapLevelEnemyDebuffAttackPercent", &Self::MapLevelEnemyDebuffAttackPercent);
    Field("MapLevelEnemyDebuffAbilityPercent", &Self::MapLevelEnemyDebuffAbilityPercent);
    Field("MapLevelEnemyDebuffHpPercent", &Self::MapLevelEnemyDebuffHpPercent);
    Field("StarSoulAttributes", &Self::StarSoulAttributes);
    Field("SoulGroupAttributes", &Self::SoulGroupAttributes);
    Field("SoulGroupState", &Self::SoulGroupState);
    Field("ArtifactAttributes", &Self::ArtifactAttributes);
    Field("EachArtifactAttribute", &Self::EachArtifactAttribute);
    Field("HeroSupportAttributes", &Self::HeroSupportAttributes);
    Field("HandBookAttributes", &Self::HandBookAttributes);
    Field("HandBookXP", &Self::HandBookXP);
    Field("MagicAcademyAttributes", &Self::MagicAcademyAttributes);
    Field("PanelTeamAttributes", &Self::PanelTeamAttributes);
}
