#pragma once

namespace TavGamePlay
{
class Actor;
}

namespace Client
{

/// He leaves the battle for good without falling: a story takes him away. Nobody waits for him, and no star
/// is lost.
void Vanish(TavGamePlay::Actor& actor);

} // namespace Client
