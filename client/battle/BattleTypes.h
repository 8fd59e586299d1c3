#pragma once

// Heroes and tables know the kinds of battles too, so they stand there.
#include "client/records/BattleTypes.h"
