#include "engine/animation/AnimationPlayer.h"
#include "engine/core/Describe.h"
#include "engine/scene/HookGuard.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"
#include "engine/scene/World.h"

namespace Engine
{

class AnimationTurn
{
public:
    static void Run(float)
    {
        // Whole microseconds: an event must not come a frame late for a last digit.
        const auto exact = [](float seconds) { return std::round(static_cast<double>(seconds) * 1e6) / 1e6; };
        const double delta = exact(Time::Delta());
        const double unscaledDelta = exact(Time::UnscaledDelta());
        Playhead::MarkTurn();
        static std::vector<Ref<AnimationPlayer>> players; // calls may switch some off
        players = on;
        for (const Ref<AnimationPlayer>& player : players)
        {
            if (player && player->IsOn())
            {
                RunHook(*player.Get(), "animation",
                        [&] { player->Run(player->isUnscaled ? unscaledDelta : delta); });
            }
        }
    }

    static inline std::vector<Ref<AnimationPlayer>> on;
};

namespace
{

const World::Start animationStart(&Playhead::Forget);
const World::System animationTurn(World::Turn::Animation, "animation", AnimationTurn::Run);

} // namespace

void AnimationPlayer::OnEnabled()
{
    AnimationTurn::on.emplace_back(*this);
    GoOn();
}

void AnimationPlayer::OnDisabled()
{
    std::erase(AnimationTurn::on, this);
    GoOff();
}

void AnimationPlayer::Run(double seconds)
{
    Playhead::Events due;
    Turn(seconds * static_cast<double>(speed), due);
    if (due.empty())
    {
        return;
    }
    const auto played = GetPlayed(); // the calls may set another
    for (const AnimationClip::Event* event : due)
    {
        if (!IsOn())
        {
            return; // a call has ended it, or sent it back to its pool
        }
        GetNode().Send(event->call, std::array{Value::OfInt(event->value)});
    }
}

} // namespace Engine

DESCRIBE(Engine::AnimationPlayer, Engine::Component)
{
    Field("speed", &Self::speed);
    Field("isUnscaled", &Self::isUnscaled);
}
