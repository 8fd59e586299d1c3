#pragma once

#include "client/actors/Actor.h"
#include "tests/courses/Course.h"

namespace Testing
{

/// Looks at a battle after each frame and tells its course what has changed for a player: what fighters do
/// and suffer, what their buffs do to them, and where they stand every few seconds.
class FightWatch : public Engine::Object
{
public:
    explicit FightWatch(Course& course);

    /// From now on everything is told there, and places only of those who have moved or been hurt since.
    /// Without a subject nothing is told.
    void Begin(const std::string& newSubject);

    /// After each frame. `isMoment`: one at which it also tells how things stand.
    void Look(const std::string& time, bool isMoment);

private:
    using Actor = TavGamePlay::Actor;

    /// Hears what one fighter tells, until it is gone.
    struct Ear : Engine::Object
    {
        Ear(FightWatch& watch, const Actor& actor) : watch(watch), actor(actor) {}
        void Hear(const TavGamePlay::ActorNews& news) { watch.Hear(actor, news); }
        FightWatch& watch;
        const Actor& actor;
    };
    struct Fighter
    {
        Engine::Ref<Actor> actor;
        std::unique_ptr<Ear> ear;
        Actor::States state{};
        std::string place;
        bool isChoosable = false;
        bool hasShadow = false;
        std::string look;
        std::string held;
        std::map<int, std::string> buffs; // by key
        std::array<float, 37> numbers{};  // by attribute
    };

    void Meet(Actor& actor);
    void LookAt(Fighter& fighter);
    void LookAtBuffs(Fighter& fighter);
    static std::string DescribePlace(const Actor& actor);
    void TellPlaces();
    void Hear(const Actor& actor, const TavGamePlay::ActorNews& news);
    template <class... Parts> void Tell(const Actor& actor, const Parts&... parts);
    void TellChanges(const Actor& actor, const std::array<float, 37>& before,
                     const std::array<float, 37>& after);

    Course& course;
    std::string subject = "Fighters";
    std::string places = "Where they stand (x z, direction), what they do, and their health";
    std::string now;
    std::map<int, Fighter> fighters;
};

/// "Odrun 1": by his name and his number in the battle.
std::string NameOf(const TavGamePlay::Actor* actor);

} // namespace Testing
