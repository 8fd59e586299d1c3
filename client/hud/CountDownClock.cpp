/*
 * Runs a dial from full to empty in a given time. The fill is kept in the Progress widget itself,
 * and each frame takes its share off it.
 */
#include "client/hud/CountDownClock.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

void CountDownClock::StartCountDown(float seconds)
{
    Reset();
    duration = seconds;
    isCounting = true;
}

void CountDownClock::OnFrame()
{
    if (isCounting)
    {
        // With a duration of 10, a frame of 0.5 seconds takes off 0.05. A duration of 0 empties
        // the dial in the first frame instead of dividing by it.
        const float fill = duration > 0 ? Progress->GetFillAmount() - Engine::Time::Delta() / duration : 0;
        isCounting = fill > 0;
        Show(std::max(fill, 0.0f));
    }
}

void CountDownClock::Reset()
{
    isCounting = false;
    Show(1);
    Pointer->GetNode().SetLocalEuler(Engine::Vector3(0));
}

void CountDownClock::Show(float fill) const
{
    Progress->SetFillAmount(fill);
    // A quarter left turns the pointer by 90 degrees, or by -90 on an inverted dial.
    Pointer->GetNode().SetLocalEuler({0, 0, fill * 360 * (Progress->IsFillInverted() ? -1.0f : 1.0f)});
}

} // namespace Client

DESCRIBE(Client::CountDownClock, Engine::Component)
{
    Field("Progress", &Self::Progress);
    Field("Pointer", &Self::Pointer);
    Method("StartCountDown", &Self::StartCountDown);
}
