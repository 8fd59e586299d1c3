/*
 * Lets scripts fill description texts through DescriptionFormatter. Script arguments become
 * optional texts in FormatList, and a skill becomes a plain set of numbers in NumbersOf, so the
 * formatter itself sees neither script values nor skills. Calls with separate arguments are
 * registered once for each count and all end in FormatList.
 */
#include "client/config/DescriptionFormatter.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/records/SkillItem.h"
#include "engine/core/Describe.h"
#include "engine/core/Json.h"

namespace
{

using Client::DescriptionFormatter;
using Engine::Value;

std::optional<std::string> TextOf(const Value& value)
{
    // Nothing becomes an empty optional and not a missing entry, so the arguments after it keep
    // their positions.
    return value.IsNothing() ? std::nullopt : std::optional(value.AsJson().ToText());
}

// Ignores its number. It exists so that expanding a pack of indexes yields that many Value
// parameters.
template <size_t> using Any = Value;

std::string FormatList(DescriptionFormatter& self, const std::string& key,
                       const std::vector<Value>& arguments)
{
    DescriptionFormatter::Arguments texts;
    std::ranges::transform(arguments, std::back_inserter(texts), TextOf);
    return self.DescFormatWithArrayArg(key, texts);
}

Client::SkillNumbers NumbersOf(const Client::Skill& skill)
{
    const Client::SkillItem& item = *skill.Item;
    // Level and the sing and guide durations come from the skill as it is now, the rest from its
    // record. A changed TargetCount or EffectCount on the skill itself therefore doesn't show in
    // the text.
    return {.descComCalParams = item.DescComCalParams,
            .level = skill.Level,
            .singDuration = skill.SingDuration,
            .guideDuration = skill.GuideDuration,
            .targetCount = item.TargetCount,
            .attackRange = item.AttackRange,
            .effectInterval = item.EffectInterval,
            .effectCount = item.EffectCount,
            .cdTime = item.CDTime};
}

// The hero is unused, but scripts pass one, so the parameter has to stay. The level asked for
// travels beside the numbers, which still carry the skill's own.
std::string FormatSkillAt(DescriptionFormatter& self, Client::Hero*, const Client::Skill& skill,
                          const std::string& key, int level)
{
    return self.SkillDescFormat(NumbersOf(skill), key, level);
}

std::string FormatSkill(DescriptionFormatter& self, Client::Hero* hero, const Client::Skill& skill,
                        const std::string& key)
{
    return FormatSkillAt(self, hero, skill, key, skill.Level);
}

} // namespace

// It stands here because scripts pass it a hero's skill.
DESCRIBE(Client::DescriptionFormatter)
{
    StaticProperty(
        "Instance", +[] { return &DescriptionFormatter::GetInstance(); });
    Method("DescFormatWithArrayArg", &FormatList);
    Method("SkillDescFormat", &FormatSkill);
    Method("SkillDescFormat", &FormatSkillAt);
    Method(
        "SkillDescFormatByDesc",
        +[](Self&, Client::Hero*, const Client::Skill& skill, const std::string& description, int level)
        { return Self::SkillDescFormatByDesc(NumbersOf(skill), description, level); });
    // Scripts pass the arguments of this one by one.
    const auto add = [this]<size_t... I>(std::index_sequence<I...>)
    {
        // For the indexes 0, 1, 2 this registers a function with three Value parameters and
        // gathers them into one vector.
        Method(
            "DescFormat", +[](Self& self, const std::string& key, const Any<I>&... arguments)
                          { return FormatList(self, key, {arguments...}); });
    };
    const auto addUpTo = [&]<size_t... Count>(std::index_sequence<Count...>)
    {
        (add(std::make_index_sequence<Count>()), ...);
    };
    // A sequence of 11 gives the counts 0 to 10, so scripts can pass at most ten arguments after
    // the key.
    addUpTo(std::make_index_sequence<11>());
}
