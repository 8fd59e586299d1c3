#include "client/publisher/GameChannels.h"
#include "engine/core/Describe.h"

DESCRIBE_ENUM(LumoplayChannel::LanguageType, {"ZH_CN", Self::ZH_CN}, {"EN_US", Self::EN_US})

DESCRIBE(LumoplayChannel::GameChannels)
{
    Static("GameLanguageType", &Self::GameLanguageType);
}
