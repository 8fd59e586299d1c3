#pragma once

#include "client/heroes/Hero.h"

namespace Client
{

/// The hero behind the soul of the player's team: it casts the skills of the player's artifacts and of the
/// level, with the mean strength of the player's fighters. Its InstanceID is the player's user id.
class TeamSoulHero : public Hero
{
public:
    TeamSoulHero(Key key, int id) : Hero(key, id), UID(id) {}

    void ConfigSkills();
    /// When the team stands.
    void RefreshAttributes();

    int UID;

protected:
    void LoadData() override { ConfigSkills(); }
};

} // namespace Client
