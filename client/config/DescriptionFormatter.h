#pragma once

#include "engine/core/Object.h"
#include "engine/core/Text.h"

namespace Client
{

/// What a skill's description shows of the skill itself: numbers of its record, and times and level as the
/// hero's skill has them now.
struct SkillNumbers
{
    std::vector<std::vector<std::string>> descComCalParams; // which numbers the description shows
    int level = 1;
    float singDuration = 0;
    float guideDuration = 0;
    int targetCount = 0;
    float attackRange = 0;
    float effectInterval = 0;
    int effectCount = 0;
    float cdTime = 0;
};

/// Makes the texts that users read: those of the locale, with their placeholders {1}, {2} … filled.
class DescriptionFormatter : public Engine::Object
{
public:
    /// One that is nothing leaves its placeholder as it is.
    using Arguments = std::vector<std::optional<std::string>>;

    static DescriptionFormatter& GetInstance();

    /// DescFormat("battle_star_rule_desc_3", 30); empty for a key without a text.
    template <class... Parts> std::string DescFormat(std::string_view key, const Parts&... arguments) const
    {
        return DescFormatWithArrayArg(key, {Engine::Concat(arguments)...});
    }
    std::string DescFormatWithArrayArg(std::string_view key, const Arguments& arguments) const;
    /// The placeholders are filled in turn: what the first argument brings in is filled by the second.
    static std::string Format(std::string_view desc, const Arguments& arguments);

    /// A skill's description with the numbers of its effects and buffs at a level; -1 is the skill's own.
    std::string SkillDescFormat(const SkillNumbers& skill, std::string_view key, int level = -1) const;
    static std::string SkillDescFormatByDesc(const SkillNumbers& skill, std::string_view description,
                                             int level = -1);

    /// A buff's effect as a player reads it: "15%+120".
    static std::string CalculateEffectsValue(int skillLevel, const std::vector<double>& effect,
                                             bool isPercentage);
    static std::string FormatValueByPercentage(bool isPercentage, float value);
};

} // namespace Client
