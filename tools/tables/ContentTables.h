#pragma once

#include "engine/core/Json.h"

namespace Tools
{

// The content's tables and texts as the client reads them. What does not fit throws std::runtime_error, with
// the file and the row.

/// The rows of each table of the folder, every one with an id of its own.
using TableRows = std::map<std::string, Engine::Json>;
TableRows ReadTables(const std::filesystem::path& tables);
/// None for a table that there isn't.
std::vector<Engine::Json> RowsOf(const TableRows& tables, const std::string& name);
std::map<std::string, Engine::Json> RowsById(const TableRows& tables, const std::string& name);

/// All texts of a language, by key. Those of "program.json" give way to others.
Engine::Json ReadTexts(const std::filesystem::path& locale);

/// Each table of the folder ("skill_base.json", a list of rows) becomes a file of its own ("skill_base.bbb"),
/// and each that the client knows but the folder lacks an empty one.
void PackTables(const std::filesystem::path& tables, const std::filesystem::path& binaries);

/// Each folder is a locale ("en_us"); the texts of all its files ({"key": "text"}) become one ("en_us.bbb").
void PackTexts(const std::filesystem::path& texts, const std::filesystem::path& locales);

/// A locale text file of the members of an object.
std::string PackLocale(const Engine::Json& texts);

} // namespace Tools
