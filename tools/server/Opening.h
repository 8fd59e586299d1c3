#pragma once

#include "engine/core/Json.h"

namespace Tools
{

class Accounts;

/// Whether the player may go to a level beside the campaign, as his list of trials tells him
/// (content/scripts/ui/Opening.lua).
bool IsTrialOpen(Accounts& accounts, const Engine::Json& game, const Engine::Json& level);

} // namespace Tools
