#include "client/publisher/wire/Util.h"
#include "engine/core/Clock.h"

namespace GameOrvani
{

int64_t Util::getTimeStampSeconds()
{
    const double now = Engine::Clock::Wall();
    return std::llrint(now + Engine::Clock::LocalOffset(now)); // halves to even
}

} // namespace GameOrvani
