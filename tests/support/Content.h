#pragma once

#include "tools/look/SourceContent.h"

namespace Testing
{

/// Reads assets straight from the sample content while it lives, for tests of what shows them.
class Content : public Tools::SourceContent
{
public:
    Content() : SourceContent(SOURCE_FOLDER "/content") {}
};

} // namespace Testing
