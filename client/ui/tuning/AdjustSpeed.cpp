/*
 * Changes the static ActorMovement::DebugSpeed by 0.1 at each call from a button and shows the
 * result with one decimal. The value is shared and outlasts this component.
 */
#include "client/actors/body/ActorMovement.h"
#include "engine/core/Describe.h"
#include "engine/core/Numbers.h"
#include "engine/scene/Component.h"
#include "engine/widgets/Label.h"

namespace Client
{

/// Two buttons for whoever tunes walks, and what they have set.
class AdjustSpeed : public Engine::Component
{
public:
    Engine::Link<Engine::Label> speedValue;

    void AddSpeed() { Change(Step); }
    void ReduceSpeed() { Change(-Step); }

private:
    static constexpr float Step = 0.1f;

    // Adding 0 leaves the speed alone and only fills the label, so it starts with the current
    // value.
    void OnStarted() override { Change(0); }
    void Change(float by)
    {
        AILocomotion::ActorMovement::DebugSpeed += by;
        speedValue->SetText(Engine::ToFixedText(AILocomotion::ActorMovement::DebugSpeed, 1));
    }
};

} // namespace Client

DESCRIBE(Client::AdjustSpeed, Engine::Component)
{
    Field("speedValue", &Self::speedValue);
    Method("AddSpeed", &Self::AddSpeed);
    Method("ReduceSpeed", &Self::ReduceSpeed);
}
