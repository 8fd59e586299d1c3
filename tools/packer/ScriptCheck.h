#pragma once

#include "tools/packer/LevelCheck.h"

namespace Tools
{

/// Reads every script as the client would, and runs none: what is no Lua, and what a script names that isn't
/// there (functions, modules, texts, panels and their controls), is an error in the log, with its line.
void CheckScripts(const std::filesystem::path& scripts, const TableRows& tables, const Engine::Json& texts,
                  const FindModel& find);

} // namespace Tools
