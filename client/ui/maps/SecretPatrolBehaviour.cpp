/*
 * Moves a marker around an ellipse whose middle is the Route node, and builds the ring mesh that
 * shows the way. OnFrame advances by time and SetPatrolPos goes by Progress; both set the marker
 * through Place, which needs both nodes.
 */
#include "client/ui/maps/SecretPatrolBehaviour.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace TavAux
{

void SecretPatrolBehaviour::OnFrame()
{
    if (Patrol)
    {
        Place(angle);
        // A falling angle runs clockwise. With a positive Speed, fmod keeps it between -360 and 0,
        // so it does not lose precision by growing.
        angle = std::fmod(angle - Speed * Engine::Time::Delta(), 360.0f);
    }
}

void SecretPatrolBehaviour::SetPatrolPos()
{
    // Progress runs backwards through the angle too: of 360 degrees, 0 gives 360, 0.25 gives 270
    // and 1 gives 0.
    Place(_angleDegree * (1 - Progress));
}

void SecretPatrolBehaviour::Place(float degrees)
{
    if (!Patrol || !Route)
    {
        return;
    }
    const Engine::Vector3 middle = Route->GetLocalPosition();
    const float turn = degrees * Engine::Radians;
    // Half the ring's width comes off each radius: 100 with a width of 5 gives 97.5.
    Patrol->SetLocalPosition({middle.x + (RadiusX - _width * 0.5f) * std::cos(turn),
                              middle.y + (RadiusY - _width * 0.5f) * std::sin(turn), 0});
}

void SecretPatrolBehaviour::CreateRoute()
{
    if (auto* ring = Route ? Route->Get<Engine::MeshRenderer>() : nullptr)
    {
        ring->SetMesh(creator.CreateMesh(RadiusY, _segments, RadiusX, _angleDegree, _width));
    }
}

} // namespace TavAux

DESCRIBE(TavAux::SecretPatrolBehaviour, Engine::Component)
{
    Field("Route", &Self::Route);
    Field("Patrol", &Self::Patrol);
    Field("RadiusX", &Self::RadiusX);
    Field("RadiusY", &Self::RadiusY);
    Field("Speed", &Self::Speed);
    Field("Progress", &Self::Progress);
    Field("_segments", &Self::_segments);
    Field("_width", &Self::_width);
    Field("_angleDegree", &Self::_angleDegree);
    Method("CreateRoute", &Self::CreateRoute);
    Method("SetPatrolPos", &Self::SetPatrolPos);
}
