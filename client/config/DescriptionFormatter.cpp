/*
 * Fills the numbered placeholders of a text with numbers taken from a skill and from tables. For a
 * skill, SkillDescFormatByDesc turns each entry of descComCalParams into a Parameter, lets
 * ParameterText fetch and format the number from the source that the entry names, and puts the
 * result into the slot of its placeholder. Format then replaces the placeholders slot by slot. A
 * TableError costs only the entry that raised it: it is logged, and the remaining entries still
 * count.
 */
#include "client/config/DescriptionFormatter.h"

#include "client/config/RegionTextLoader.h"
#include "client/config/Row.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"

namespace Client
{

namespace
{

using Rows = std::vector<std::vector<double>>;

/// One entry of a skill's parameter list: which number fills which placeholder.
struct Parameter
{
    // Reads the positions placeholder, source, id, field and percentage flag; the source stays
    // text and is read by ParameterText. Only the first four are required, so an entry without a
    // flag counts as no percentage. Positions from 5 on matter only to BuffEffects.
    explicit Parameter(const std::vector<std::string>& entry) : entry(entry)
    {
        if (entry.size() < 4)
        {
            throw TableError("it is too short");
        }
        placeholder = NumberAt(0);
        id = NumberAt(2);
        field = NumberAt(3);
        isPercentage = NumberAt(4) != 0;
        // The upper bound also limits how far SkillDescFormatByDesc can grow its list of arguments
        // for one entry.
        if (placeholder < 1 || placeholder > 100)
        {
            throw TableError("there is no such placeholder");
        }
    }

    /// 0 for a position that the entry does not have.
    int NumberAt(size_t position) const
    {
        if (position >= entry.size())
        {
            return 0;
        }
        const auto number = Engine::ParseInt(entry[position]);
        return number ? *number
                      : throw TableError(Engine::Concat("\"", entry[position], "\" is no whole number"));
    }

    // A reference, not a copy: the entry must outlive the Parameter, and BuffEffects reads further
    // positions through it.
    const std::vector<std::string>& entry;
    int placeholder = 0; // counted from 1
    int id = 0;
    int field = 0;
    bool isPercentage = false;
};

// A field outside 1 to 7 is not reported as an error; it yields 0 and is shown as "0" or "0%".
float SkillValue(const SkillNumbers& skill, int field)
{
    switch (field)
    {
    case 1:
        return static_cast<float>(skill.targetCount);
    case 2:
        return skill.singDuration;
    case 3:
        return skill.guideDuration;
    case 4:
        return skill.attackRange;
    case 5:
        return skill.effectInterval;
    case 6:
        return static_cast<float>(skill.effectCount);
    case 7:
        return skill.cdTime;
    default:
        return 0;
    }
}

float SkillEffectValue(const Row& effect, int field)
{
    switch (field)
    {
    case 1:
        return static_cast<float>(effect.Get<int>("targetCount"));
    case 2:
        return effect.Get<float>("effectDuration");
    case 3:
        return static_cast<float>(effect.Get<int>("effectCount"));
    default:
        return 0;
    }
}

float SkillConditionValue(const Row& condition, int field)
{
    switch (field)
    {
    case 1:
        return static_cast<float>(condition.Get<int>("targetCount"));
    case 2:
        return static_cast<float>(condition.Get<double>("conditionValue"));
    case 3:
        return condition.Get<float>("chance");
    default:
        return 0;
    }
}

// Field 1 has no case here because ParameterText sends fields up to 1 to BuffEffects. Only the
// chance depends on the level.
float BuffValue(const Row& buff, int field, int level)
{
    switch (field)
    {
    case 2:
        return buff.Get<float>("buffDuration");
    case 3:
        return static_cast<float>(buff.Get<int>("effectCount"));
    case 4:
        return static_cast<float>(buff.Get<int>("maxLayers"));
    case 5:
        return static_cast<float>(buff.Get<int>("canEffectiveCount"));
    case 6:
    {
        const auto chance = buff.Get<std::vector<float>>("chance");
        // The first element is the chance at level 1, the second what each further level adds:
        // {0.2, 0.05} at level 3 gives 0.2 + 2 * 0.05 = 0.3. Without a second element the chance
        // is the same at each level.
        return chance.empty()
                   ? 0
                   : chance[0] + static_cast<float>(level - 1) * (chance.size() > 1 ? chance[1] : 0);
    }
    default:
        return 0;
    }
}

/// Rows and their elements are counted from 1; 0 is for "not said" and means the first.
template <class T> const T& Pick(const std::vector<T>& items, int number)
{
    // Negative numbers are raised to 1 as well, so the subtraction cannot wrap around. Number 3
    // reads index 2; an empty list throws for any number.
    const size_t index = static_cast<size_t>(std::max(number, 1)) - 1;
    return index < items.size() ? items[index]
                                : throw TableError(Engine::Concat("there is no effect value ", number));
}

// Position 5 decides how the rest is read. When it is 0, position 6 is a row and position 7 an
// element of it, shown as it stands without regard to the level. Otherwise position 6 is a count
// and the row numbers follow from position 7: 2, 1, 3 joins the texts of rows 1 and 3.
std::string BuffEffects(const Parameter& parameter, const Rows& effects, int level)
{
    const bool isList = parameter.NumberAt(5) != 0;
    if (!isList)
    {
        const double value = Pick(Pick(effects, parameter.NumberAt(6)), parameter.NumberAt(7));
        return DescriptionFormatter::FormatValueByPercentage(parameter.isPercentage,
                                                             static_cast<float>(value));
    }
    std::string all;
    for (int i = 0; i < parameter.NumberAt(6); ++i)
    {
        const auto& effect = Pick(effects, parameter.NumberAt(static_cast<size_t>(i) + 7));
        const std::string text =
            DescriptionFormatter::CalculateEffectsValue(level, effect, parameter.isPercentage);
        // An effect type without a text gives an empty string, which must not leave a stray
        // separator behind.
        all += (all.empty() || text.empty() ? "" : ", ") + text;
    }
    return all;
}

// The source decides where the number comes from; for "skill_base" the id is not used, as the
// skill was passed in. A source that is not listed throws, which the caller logs.
std::string ParameterText(const Parameter& parameter, const SkillNumbers& skill, int level)
{
    const std::string& source = parameter.entry[1];
    float value = 0;
    if (source == "skill_base")
    {
        value = SkillValue(skill, parameter.field);
    }
    else if (source == "skill_effect")
    {
        value = SkillEffectValue(Row(source, parameter.id), parameter.field);
    }
    else if (source == "skill_condition")
    {
        value = SkillConditionValue(Row(source, parameter.id), parameter.field);
    }
    else if (source == "buff_base")
    {
        const Row buff(source, parameter.id);
        if (parameter.field <= 1)
        {
            // Effects bring their own formatted text, possibly several values, so they bypass the
            // formatting of a single number below.
            return BuffEffects(parameter, buff.Get<Rows>("effects"), level);
        }
        value = BuffValue(buff, parameter.field, level);
    }
    else
    {
        throw TableError(Engine::Concat("there are no numbers of \"", source, "\""));
    }
    return DescriptionFormatter::FormatValueByPercentage(parameter.isPercentage, value);
}

} // namespace

DescriptionFormatter& DescriptionFormatter::GetInstance()
{
    static DescriptionFormatter instance;
    return instance;
}

std::string DescriptionFormatter::DescFormatWithArrayArg(std::string_view key,
                                                         const Arguments& arguments) const
{
    return Format(RegionTextLoader::GetInstance().GetDescripton(key), arguments);
}

std::string DescriptionFormatter::Format(std::string_view desc, const Arguments& arguments)
{
    std::string text(desc);
    for (size_t i = 0; i < arguments.size(); ++i)
    {
        if (arguments[i])
        {
            // The closing brace is part of what is searched, so {1} does not match the start of
            // {10}.
            text = Engine::Replace(text, Engine::Concat("{", i + 1, "}"), *arguments[i]);
        }
    }
    return text;
}

std::string DescriptionFormatter::SkillDescFormat(const SkillNumbers& skill, std::string_view key,
                                                  int level) const
{
    return SkillDescFormatByDesc(skill, RegionTextLoader::GetInstance().GetDescripton(key), level);
}

std::string DescriptionFormatter::SkillDescFormatByDesc(const SkillNumbers& skill,
                                                        std::string_view description, int level)
{
    Arguments arguments;
    for (const auto& entry : skill.descComCalParams)
    {
        try
        {
            const Parameter parameter(entry);
            const auto index = static_cast<size_t>(parameter.placeholder) - 1;
            // The first entry that fills a placeholder wins; a later one for the same placeholder
            // is logged and dropped.
            if (index < arguments.size() && arguments[index])
            {
                throw TableError("the placeholder has a number already");
            }
            // Made before the list grows, so an entry that throws here leaves the arguments
            // untouched.
            std::string text = ParameterText(parameter, skill, level == -1 ? skill.level : level);
            // Slots skipped by growing hold nothing. If the first entry fills placeholder 3, slots
            // 1 and 2 stay empty until other entries fill them.
            arguments.resize(std::max(arguments.size(), index + 1));
            arguments[index] = std::move(text);
        }
        catch (const TableError& error)
        {
            Engine::Log::Error(
                Engine::Concat("Parameters error at ", entry.empty() ? "?" : entry[0], ": ", error.what()));
        }
    }
    return Format(description, arguments);
}

std::string DescriptionFormatter::FormatValueByPercentage(bool isPercentage, float value)
{
    // The sign is dropped, so -0.2 as a percentage reads "20%". Halves go to the even neighbour:
    // 0.125 becomes 12.5 and then "12%", 0.375 becomes "38%".
    const float shown = Engine::RoundHalfEven(std::abs(isPercentage ? value * 100 : value));
    return Engine::ToText(Engine::ToLong(shown)) + (isPercentage ? "%" : "");
}

std::string DescriptionFormatter::CalculateEffectsValue(int skillLevel, const std::vector<double>& effect,
                                                        bool isPercentage)
{
    // The base values hold for level 1, so growth counts only the levels above it.
    const int growth = skillLevel - 1;
    // Rows may be shorter than the longest layout; a missing element counts as 0, and an empty row
    // has type 0 and gives no text.
    const auto at = [&effect](size_t index) { return index < effect.size() ? effect[index] : 0; };
    const int type = Engine::ToInt(at(0));
    switch (type)
    {
    case 521: // Change_Atrributes_By_HeroNum
    case 532: // Change_Team_Attributes
    case 600: // Change_Atrributes
        return FormatValueByPercentage(isPercentage, static_cast<float>(at(2) + growth * at(3)));
    case 544: // Change_Formula_Attr_By_Buff_Type
        return FormatValueByPercentage(isPercentage, static_cast<float>(at(3) + growth * at(4)));
    default:
        break;
    }
    const bool isDamageOrHeal = type >= 101 && type <= 108;
    const bool isShield = type == 501;
    if (!isDamageOrHeal && !isShield)
    {
        return {};
    }
    // A share and a flat amount grow separately, and isPercentage is not used here. {101, 1.2, 50,
    // 0.1, 10} at level 3 gives 1.2 + 2 * 0.1 and 50 + 2 * 10, so "140%+70".
    const std::string share = FormatValueByPercentage(true, static_cast<float>(at(1) + growth * at(3)));
    const std::string flat = FormatValueByPercentage(false, static_cast<float>(at(2) + growth * at(4)));
    // Compares the rounded texts, so a share of 0.004 is left out too. When both parts are zero
    // the result is "0".
    return share == "0%" ? flat : flat == "0" ? share : share + "+" + flat;
}

} // namespace Client
