#include "tools/tables/HeroCheck.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace Tools
{

using Engine::Concat;
using Engine::Json;
using Engine::Log;

namespace
{

/// A row that isn't there has been told already.
void CheckStar(const std::map<std::string, Json>& stars, const std::string& place, const Json& star,
               const Json& character)
{
    const auto row = stars.find(star.ToText());
    if (row != stars.end() && row->second["cid"] != character)
    {
        Log::Error(Concat(place, "the row ", star.ToText(), " of hero_base is hero ",
                          row->second["cid"].ToText(), "'s (cid), not ", character.ToText(), "'s"));
    }
}

} // namespace

void CheckSkillLevel(const std::map<std::string, Json>& skills, const std::string& place,
                     const std::string& skill, const Json& level)
{
    const auto row = skills.find(skill);
    const double most = row != skills.end() ? row->second["maxLevel"].AsNumber() : 0;
    if (most > 0 && (level.AsNumber() < 1 || level.AsNumber() > most))
    {
        Log::Error(Concat(place, "skill ", skill, " has the levels 1 to ", most, ", not ", level.ToText()));
    }
}

void CheckHeroes(const TableRows& tables)
{
    const auto stars = RowsById(tables, "hero_base");
    std::map<std::string, std::string> owners; // of pieces
    for (const Json& row : RowsOf(tables, "hero_character"))
    {
        const std::string place = Concat("tables/hero_character.json: row ", row["id"].ToText(), ", ");
        CheckStar(stars, place + "initialId: ", row["initialId"], row["id"]);
        const std::string piece = row["pieceId"].ToText();
        const auto [owner, isFirst] = owners.try_emplace(piece, row["id"].ToText());
        if (!isFirst && !piece.empty() && piece != "0")
        {
            Log::Error(Concat(place, "pieceId: ", piece, " is hero ", owner->second, "'s"));
        }
    }
    for (const auto& [id, row] : stars)
    {
        CheckStar(stars, Concat("tables/hero_base.json: row ", id, ", nextStarId: "), row["nextStarId"],
                  row["cid"]);
    }
    const auto skills = RowsById(tables, "skill_base");
    for (const Json& monster : RowsOf(tables, "map_monster"))
    {
        for (const Json& skill : monster["skills"].Items())
        {
            CheckSkillLevel(skills,
                            Concat("tables/map_monster.json: row ", monster["id"].ToText(), ", skills: "),
                            skill.At(0).ToText(), skill.At(1));
        }
    }
}

} // namespace Tools
