#pragma once

#include "tools/tables/ContentTables.h"

namespace Tools
{

/// Numbers that were meant in another unit than their column's: milliseconds, centimetres, percent. Each is
/// an error in the log.
void CheckUnits(const TableRows& tables);

} // namespace Tools
