#pragma once

namespace Tools
{

/// Reads every script as the client would, and runs none: what is no Lua, and a panel's handler that nobody
/// calls, is an error in the log, with its line.
void CheckScripts(const std::filesystem::path& scripts);

} // namespace Tools
