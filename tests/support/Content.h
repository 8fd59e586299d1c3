#pragma once

#include "tests/support/Folders.h"
#include "tools/look/SourceContent.h"

namespace Testing
{

/// Reads assets straight from the sample content while it lives, for tests of what shows them.
class Content : public Tools::SourceContent
{
public:
    Content() : SourceContent(SourceFolder() / "content") {}
};

} // namespace Testing
