/*
 * Keeps a node within a trigger volume: its position is saved while a collider enters or stays,
 * and after one leaves the node is put back there each frame until the next enter or stay.
 */
#include "client/render/camera/CameraMovingRange.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

namespace TavAux
{

void CameraMovingRange::Remember()
{
    if (Target)
    {
        Position = Target->GetPosition();
    }
    isPinned = false;
}

void CameraMovingRange::OnTriggerExit(Engine::Collider&)
{
    PutBack();
    isPinned = true;
}

void CameraMovingRange::OnFrame()
{
    if (isPinned)
    {
        PutBack();
    }
}

void CameraMovingRange::PutBack()
{
    if (Target)
    {
        Target->SetPosition(Position);
    }
}

} // namespace TavAux

DESCRIBE(TavAux::CameraMovingRange, Engine::Component)
{
    Field("Target", &Self::Target);
    Field("Position", &Self::Position);
}
