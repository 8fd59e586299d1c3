#include "tests/support/Folders.h"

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

} // namespace Testing
