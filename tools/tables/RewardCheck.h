#pragma once

#include "tools/tables/ContentTables.h"

namespace Tools
{

/// Logs each reward of nothing, box that isn't there, and level that nobody has the energy for.
void CheckRewards(const TableRows& tables);

} // namespace Tools
