#pragma once

namespace Client
{
class Hero;
}

/// What rows of several families do.
namespace TavGamePlay
{

class Actor;
class SingleBuff;

/// The hero's special gauge, between nothing and full.
void ChangeRage(Client::Hero& hero, float change);
/// At the buff's carrier, by the skills of `owner`.
void StartSkillEffect(SingleBuff& buff, int effectId, Actor& owner);

} // namespace TavGamePlay
