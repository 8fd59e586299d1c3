#pragma once

#include <filesystem>

namespace Testing
{

/// Where this checkout lies, and what it builds into. One source alone is told, so that the compiler's cache
/// serves every checkout with the rest.
std::filesystem::path SourceFolder();
std::filesystem::path BuildFolder();

/// As one word of a shell's command, whatever letters it has.
std::string Quote(const std::filesystem::path& path);

} // namespace Testing
