#pragma once

#include "tools/tables/ContentTables.h"

namespace Tools
{

/// Rows that are there, but are somebody else's: stars of another hero, a piece that brings two, skills on a
/// level that they don't have. What doesn't fit is an error in the log.
void CheckHeroes(const TableRows& tables);

/// Whether the skill has that level; the error begins with the place.
void CheckSkillLevel(const std::map<std::string, Engine::Json>& skills, const std::string& place,
                     const std::string& skill, const Engine::Json& level);

} // namespace Tools
