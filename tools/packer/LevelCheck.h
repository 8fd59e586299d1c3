#pragma once

#include "engine/core/Asset.h"
#include "tools/tables/ContentTables.h"

namespace Engine
{
class Template;
}

namespace Tools
{

/// Holds every level against its layout: waves that never come, enemies without a place, stories that nobody
/// tells. What doesn't fit is an error in the log.
void CheckLevels(const TableRows& tables,
                 const std::function<std::shared_ptr<Engine::Template>(const std::string& path)>& findLayout);

} // namespace Tools
