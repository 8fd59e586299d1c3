#pragma once

#include "engine/core/Delegate.h"
#include "engine/core/Json.h"
#include "engine/scene/Component.h"

namespace Client
{

/// Runs actions at given server times, and tells when an hour has passed and when energy may have grown back.
/// It looks about once a second while the player is in the game, also while the game is paused.
class TimingActionManager : public Engine::Component
{
public:
    using TimingAction = Engine::Delegate<void(int64_t now, const Engine::Json& data)>;

    /// A time that is past is due at the next look.
    void AddTimingActionWithTimeTemp(TimingAction action, int64_t timeStamp, const Engine::Json& data);
    /// Every `hour` hours of the server's today, as far as they are still ahead; 24 o'clock counts.
    void AddTimingActionWithTimeInterval(TimingAction action, int hour, const Engine::Json& data);

private:
    void OnFrame() override;

    struct TimingActionItem
    {
        int64_t timestamp;
        Engine::Json data;
        TimingAction action;
    };

    void RunDue(int64_t now);
    void CheckHour(int64_t now);
    static void CheckEnergy(int64_t now);

    std::vector<TimingActionItem> actions;
    double sinceLastCheck = 0;
    std::optional<int64_t> lastHour;
};

} // namespace Client
