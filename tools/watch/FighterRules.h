#pragma once

namespace TavGamePlay
{
class Actor;
}

namespace Tools
{

/// What must hold of a fighter after every frame, whatever the tables ask of him: with no buff left he is as
/// he was, whoever could act does, the dead stay dead, nobody leaves the ground.
class FighterRules
{
public:
    /// `hasBegun`: he has begun an attack in this frame, even if something has ended it by now.
    static void Check(const TavGamePlay::Actor& actor, bool hasBegun);
    static void Forget(); // what earlier frames have shown
};

} // namespace Tools
