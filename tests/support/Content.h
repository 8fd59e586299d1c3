#pragma once

#include "engine/core/Asset.h"

namespace Testing
{

/// Reads assets straight from the sample content while it lives, for tests of what shows them.
class Content
{
public:
    Content();
    ~Content();

    static std::string Read(const std::string& path);
};

} // namespace Testing
