#pragma once

#include "engine/core/Json.h"

namespace Testing
{

/// Fills the table store with these tables, written as JSON rows: {{"hero_level", R"([{"id": 1, "xp":
/// [10]}])"}}. All other tables are absent, but for empty ones of settings and panels.
void LoadTables(const std::map<std::string, std::string>& tables);

/// Those of the sample game, with its English texts, and `additions` laid over both.
void LoadSampleTables(const std::string& additions = {});

/// Loads a locale file of these texts: {{"hit", "{1} hits for {2}"}}.
void LoadTexts(const Engine::Json& texts);

/// Fills the table store with all 180 tables, each with the rows 1 to `rows` of SampleValue. `instead` gives
/// some columns another value in every row: {{"hero_base.cid", "1"}}, as JSON.
void LoadEveryTable(int rows = 2, bool inReverse = false,
                    const std::map<std::string, std::string>& instead = {});

/// What LoadEveryTable writes into a cell: it differs between rows and between the columns of a table.
Engine::Json SampleValue(const std::string& table, const std::string& column, int row);

} // namespace Testing
