/*
 * Hands out two folders fixed at compile time and quotes paths for a shell.
 */
#include "tests/support/Folders.h"
#include "engine/core/Text.h"

namespace Testing
{

std::filesystem::path SourceFolder()
{
    return SOURCE_FOLDER;
}

std::filesystem::path BuildFolder()
{
    return BUILD_FOLDER;
}

// A quote inside closes the word, adds an escaped quote and opens it again: it's becomes
// 'it'\''s'.
std::string Quote(const std::filesystem::path& path)
{
    return "'" + Engine::Replace(path.string(), "'", "'\\''") + "'";
}

} // namespace Testing
