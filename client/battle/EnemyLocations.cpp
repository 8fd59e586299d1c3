/*
 * Filters a scene's enemy places by section, moves a patrolling enemy, and registers the fields of
 * these components under text names. The walker probes for ground and walls anew each frame and
 * remembers its way in Direction alone.
 */
#include "client/battle/EnemyLocations.h"
#include "engine/core/Describe.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace TavAux
{

std::vector<EnemyLocators*> EnemyLocations::EnemiesInSection(int sectionIndex) const
{
    std::vector<EnemyLocators*> found;
    for (const auto& locators : Locations)
    {
        // Empty references are skipped, and a section without places gives an empty list. The
        // pointers are borrowed from the component.
        if (locators && locators->Section == sectionIndex)
        {
            found.push_back(locators.Get());
        }
    }
    return found;
}

} // namespace TavAux

namespace Client
{

void Enemy::OnFrame()
{
    constexpr float ledge = 5;
    constexpr float wall = 2;
    const Engine::Vector3 place = GetNode().GetPosition();
    const auto hits = [&](Engine::Vector3 way, float length) {
        return Engine::Physics::Raycast({place, Engine::Normalized(way)}, length).has_value();
    };
    const float side = Direction.x < 0 ? -1.0f : 1.0f;
    // The first ray slants down at 45 degrees, so its reach of 5 finds ground about 3.5 ahead and
    // 3.5 below. No ground there, or a wall within 2, turns the walker, who already takes this
    // frame's step the other way.
    if (!hits({side, -1, 0}, ledge) || hits({side, 0, 0}, wall))
    {
        GetNode().SetEuler({0, side < 0 ? 0.0f : 180.0f, 0});
        Direction = {-side, 0, 0};
    }
    GetNode().SetPosition(place + Direction * Engine::Time::Delta() * Speed);
}

} // namespace Client

DESCRIBE(TavAux::SectionInfo)
{
    Field("Flag", &Self::Flag);
    Field("Mode", &Self::Mode);
}

DESCRIBE(TavAux::EnemyLocations, Engine::Component)
{
    Field("TotalSections", &Self::TotalSections);
    Field("Locations", &Self::Locations);
    Field("Sections", &Self::Sections);
}

DESCRIBE(TavAux::EnemyLocators, Engine::Component)
{
    Field("Section", &Self::Section);
    Field("Locators", &Self::Locators);
    Field("ReferenceTrans", &Self::ReferenceTrans);
    Field("Spacing", &Self::Spacing);
    Field("XSpacing", &Self::XSpacing);
    Field("YSpacing", &Self::YSpacing);
    Field("ShowAll", &Self::ShowAll);
    Field("ShowInInspector", &Self::ShowInInspector);
}

DESCRIBE(Client::Enemy, Engine::Component)
{
    Field("Speed", &Self::Speed);
    Field("Direction", &Self::Direction);
}
