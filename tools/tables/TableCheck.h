#pragma once

#include "tools/tables/ContentTables.h"

namespace Tools
{

class ContentFiles;

/// Follows what the tables' rows name: rows of other tables, texts, and files of content. What leads nowhere
/// is an error in the log, with its table, row and column.
void CheckTables(const TableRows& tables, const Engine::Json& texts, const ContentFiles& files);

} // namespace Tools
