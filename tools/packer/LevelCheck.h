#pragma once

#include "tools/tables/ContentTables.h"

namespace Engine
{
class Node;
}

namespace Tools
{

/// What a template makes, by its path in tables; null for one that isn't there.
using FindModel = std::function<const Engine::Node*(const std::string& path)>;

/// Holds every level against its layout: waves that never come, enemies without a place, stories that nobody
/// tells. What doesn't fit is an error in the log.
void CheckLevels(const TableRows& tables, const FindModel& find);

/// Holds every fighter's model against the skills that he performs with it.
void CheckFighters(const TableRows& tables, const FindModel& find);

/// Whether those who speak and move in stories are there, and know their movements.
void CheckStories(const TableRows& tables, const FindModel& find);

} // namespace Tools
