/*
 * Finds numbers so large that they can only be meant in another unit, and logs them as errors.
 * CheckUnits first compares plain columns with `limits`, then looks into the effects and chances
 * of buffs, and last at the conditions of skills. Report words the message for a number that is
 * too large. Nothing is changed or thrown, so one run tells all that it finds.
 */
#include "tools/tables/UnitCheck.h"
#include "client/base/Numbers.h"
#include "client/records/HeroEnums.h"
#include "client/skills/buffs/BuffEffect.h"
#include "engine/core/Class.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace Tools
{

using Client::IntOf;
using Engine::Concat;
using Engine::Json;
using Engine::Log;

namespace
{

constexpr const char* seconds = "it counts seconds";
constexpr const char* metres = "it counts metres";
constexpr const char* share = "it is a share, and 0.1 is 10 %";

/// Far above what anybody would wish.
constexpr struct
{
    const char* table;
    const char* column;
    // The greatest value that still passes: an attackInterval of 60 is fine, 1500 is told. There
    // is no lower bound, so negative numbers pass.
    double most;
    const char* unit;
} limits[] = {{"hero_base", "attackInterval", 60, seconds},
              {"hero_base", "speed", 60, metres},
              {"hero_base", "criticalChance", 1, share},
              {"hero_base", "dodgeChance", 1, share},
              {"hero_base", "blockChance", 1, share},
              {"hero_base", "hitChance", 9, share},
              {"hero_base", "coldDown", 1, share},
              {"hero_base", "tenacity", 1, share},
              {"hero_character", "attackRange", 99, metres},
              {"hero_character", "positionRadius", 20, metres},
              {"hero_character", "deathDuration", 60, seconds},
              {"skill_base", "attackRange", 99, metres},
              {"skill_base", "singDuration", 60, seconds},
              {"skill_base", "guideDuration", 60, seconds},
              {"skill_base", "actionDuration", 60, seconds},
              {"skill_base", "effectInterval", 60, seconds}};

void Report(const char* table, const Json& row, std::string_view column, const Json& number, const char* unit)
{
    Log::Error(Concat("tables/", table, ".json: row ", row["id"].ToText(), ", ", column, ": ",
                      number.ToText(), " is too much: ", unit));
}

// Goes by the attribute's name, as the number alone does not tell a share from a plain amount.
// Amounts have no bound here.
bool IsShare(int attribute)
{
    const auto names = Engine::FindClass<Client::HeroAttributes>()->GetEnumerators();
    return std::ranges::any_of(names, [attribute](const auto& one)
                               { return one.second == attribute && one.first.ends_with("Percent"); });
}

/// What damage, healing and changed attributes begin with.
void CheckEffects(const Json& buff)
{
    // Unlike in `limits`, these bounds are themselves too much: 50 as damage is told, 49 is not.
    constexpr double mostOfDamage = 50;
    constexpr double mostOfAttribute = 5;
    for (const Json& effect : buff["effects"].Items())
    {
        const auto kind = static_cast<Client::BuffEffectType>(IntOf(effect.At(0)));
        // The kinds of damage and healing are taken as one range of the enumeration. A kind added
        // between these two is checked as well, so its second number has to be a share.
        if (kind >= Client::BuffEffectType::Single_Physical_Damage &&
            kind <= Client::BuffEffectType::AOE_Increase_HP && effect.At(1).AsNumber() >= mostOfDamage)
        {
            Report("buff_base", buff, "effects", effect.At(1), share);
        }
        // Here the second number names the attribute and the third is the change. A change can go
        // down too, so its size counts: -30 is told, -0.3 passes.
        if (kind == Client::BuffEffectType::Change_Atrributes && IsShare(IntOf(effect.At(1))) &&
            std::abs(effect.At(2).AsNumber()) >= mostOfAttribute)
        {
            Report("buff_base", buff, "effects", effect.At(2), share);
        }
    }
}

} // namespace

void CheckUnits(const TableRows& tables)
{
    for (const auto& limit : limits)
    {
        for (const Json& row : RowsOf(tables, limit.table))
        {
            if (row[limit.column].AsNumber() > limit.most)
            {
                Report(limit.table, row, limit.column, row[limit.column], limit.unit);
            }
        }
    }
    for (const Json& buff : RowsOf(tables, "buff_base"))
    {
        CheckEffects(buff);
        const Json chance = buff["chance"];
        // Needs at least three numbers, and shorter lists are not judged. [0, 0, 0, 0] is told,
        // while [0, 0.2, 0] passes because its second number is above 0.
        if (chance.Size() > 2 && chance.At(0).AsNumber() <= 0 && chance.At(1).AsNumber() <= 0 &&
            chance.At(2).AsNumber() == 0)
        {
            Log::Error(Concat("tables/buff_base.json: row ", buff["id"].ToText(),
                              ", chance: nobody ever gets it: [1, 0, 0, 0] is always"));
        }
    }
    constexpr int ofHealth = 1;
    for (const Json& condition : RowsOf(tables, "skill_condition"))
    {
        // Only for conditions on health is the value a share; the values of other types are not
        // bounded. From -1 to 1 all passes, and 50 is told.
        if (IntOf(condition["conditionType"]) == ofHealth &&
            std::abs(condition["conditionValue"].AsNumber()) > 1)
        {
            Report("skill_condition", condition, "conditionValue", condition["conditionValue"], share);
        }
    }
}

} // namespace Tools
