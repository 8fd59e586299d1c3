#pragma once

#include "client/records/BattleTypes.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace TavAux
{
class EnemyLocators;

/// How the team fights in a section of a battle scene.
struct SectionInfo
{
    int Flag = 0;
    TavGamePlay::BattleModes Mode = TavGamePlay::BattleModes::BattleMode_A;
};

/// Where a battle scene has its enemies stand: the component of its object "enemy_locations".
class EnemyLocations : public Engine::Component
{
public:
    int TotalSections = 0;
    std::vector<Engine::Ref<EnemyLocators>> Locations;
    std::vector<SectionInfo> Sections;

    /// Those of one section, in the author's order.
    std::vector<EnemyLocators*> EnemiesInSection(int sectionIndex) const;
};

/// Places of one section, on an object whose tag its enemies get. Levels name the places by number, from 1;
/// for 0 the object itself is the place.
class EnemyLocators : public Engine::Component
{
public:
    int Section = 0;
    std::vector<Engine::Ref<Engine::Node>> Locators;
    Engine::Ref<Engine::Node> ReferenceTrans; // its forward axis: towards the team

    // For the scene's author.
    Engine::Vector2 Spacing{2, 2};
    float XSpacing = 0;
    float YSpacing = 0;
    bool ShowAll = false;
    bool ShowInInspector = true;
};

} // namespace TavAux

namespace Client
{

/// Walks up and down a ledge, and turns at its ends and at walls.
class Enemy : public Engine::Component
{
public:
    float Speed = 5;
    Engine::Vector3 Direction{-1, 0, 0};

private:
    void OnFrame() override;
};

} // namespace Client
