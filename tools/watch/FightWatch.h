#pragma once

#include "engine/scene/Component.h"

namespace TavGamePlay
{
class Actor;
}
namespace TavNotification
{
class TavEventArgs;
}

namespace Tools
{

/// Looks into every fight after each frame, and at what it leaves behind. tools/fights puts it beside what
/// the game starts with.
class FightWatch : public Engine::Component
{
    DESCRIBED;

public:
    FightWatch();
    ~FightWatch() override;

    /// Once in each fight, as a line of the output: VIOLATION, the level, the time, the kind, what was seen.
    static void Tell(const std::string& kind, const std::string& words);

private:
    using Things = std::map<std::string, int>;

    void OnEnabled() override;
    void OnLateFrame() override;
    void OnSkillReady(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    void OnSkillUsed(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    void OnTap(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    void OnBirth(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    void OnDeath(Engine::Object* sender, TavNotification::TavEventArgs* arguments);

    void CheckFighters();
    void CheckNumbers(TavGamePlay::Actor& actor);
    void CheckReplay();
    void CheckHome();
    static Things CountThings();
    static void TellWhatIsMore(const Things& before, const Things& now, const char* kind);

    int battleNumber = -1;
    std::set<int> begun; // who has begun an attack since the last frame
    std::set<int> dead;  // who has been told dead, and hasn't risen
    struct Numbers;
    std::map<int, std::unique_ptr<Numbers>> numbers; // by fighter
    int quiet = 0;                                   // frames since the fight
    int home = 0;                                    // frames at home
    Things afterFight;                               // of a level, the first time
    std::optional<Things> atHome;                    // after an earlier fight
};

} // namespace Tools
