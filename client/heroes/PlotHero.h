#pragma once

#include "client/heroes/MonsterHero.h"

namespace Client
{

/// A hero of a story or of a lesson.
class PlotHero : public MonsterHero
{
public:
    using MonsterHero::MonsterHero;

    void ConfigUsingSkills() override;
};

} // namespace Client
