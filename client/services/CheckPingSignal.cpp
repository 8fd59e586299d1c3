/*
 * Resolves a host name, then sends one echo after another to the address it got and shows how long
 * each took. Init() starts the work, Measure() runs as an endless routine, and each time it gets
 * goes to Show(), which picks colour and sprite.
 */
#include "client/services/CheckPingSignal.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/device/Echo.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Sprite.h"

namespace TavAux
{

CheckPingSignal::CheckPingSignal() = default;
CheckPingSignal::~CheckPingSignal() = default;

void CheckPingSignal::Init(const std::string& gatewayHost)
{
    Engine::Echo::Resolve(gatewayHost,
                          [self = Engine::Ref(this)](const std::string& address)
                          {
                              // The address may come when the component is already gone; then
                              // nothing is started.
                              if (self)
                              {
                                  // A second Init() would otherwise leave two routines writing to
                                  // the same label.
                                  self->StopRoutine(self->measuring);
                                  self->measuring = self->StartRoutine(self->Measure(address));
                              }
                          });
}

Engine::Routine CheckPingSignal::Measure(std::string address)
{
    constexpr int patience = 300; // frames: an echo that is lost is sent again
    for (;;)
    {
        const auto echo = std::make_unique<Engine::Echo>(address);
        for (int frames = 0; !echo->IsDone() && frames < patience; ++frames)
        {
            co_await Engine::NextFrame();
        }
        // After a lost echo the last value simply stays on display.
        if (echo->IsDone())
        {
            Show(echo->GetTime());
        }
        co_await Engine::WaitSeconds(1);
    }
}

void CheckPingSignal::Show(int milliseconds)
{
    struct Signal
    {
        int above;
        const char* sprite;
        Engine::Color color;
    };
    // Limits fall from row to row and the first one exceeded wins: 150 is red, 149 and 60 are
    // yellow, 59 is green. Another order would let a lower limit hide a higher one.
    constexpr std::array<Signal, 3> signals{{{149, "ping_red", {1, 0, 0, 1}},
                                             {59, "ping_yellow", {1, 0.92f, 0.016f, 1}},
                                             {std::numeric_limits<int>::min(), "ping_green", {0, 1, 0, 1}}}};
    const Signal& signal =
        *std::ranges::find_if(signals, [milliseconds](const Signal& s) { return milliseconds > s.above; });
    if (PingValue)
    {
        PingValue->SetText(Engine::Concat(milliseconds, "ms"));
        PingValue->SetColor(signal.color);
    }
    if (Icon)
    {
        Icon->SetSpriteName(signal.sprite);
    }
}

} // namespace TavAux

DESCRIBE(TavAux::CheckPingSignal, Engine::Component)
{
    Field("Icon", &Self::Icon);
    Field("PingValue", &Self::PingValue);
    Method("Init", &Self::Init);
}
