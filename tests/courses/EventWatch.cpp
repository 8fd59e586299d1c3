/*
 * Hangs a listener on the names in the client's event table, a few frequent ones apart, and turns
 * what arrives into lines of a course. A line is told at the moment it is heard and stamped with
 * whatever EventWatch::now holds then, so whoever drives the fight has to set that before the
 * client goes on.
 */
#include "tests/courses/EventWatch.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "engine/core/Text.h"

namespace Testing
{

using TavNotification::Events;
using TavNotification::NotificationCenter;
namespace EventKeys = TavNotification::EventKeys;

EventWatch::EventWatch(Course& course) : course(course)
{
    NotificationCenter::GetInstance(); // makes the table
    // By the dozen for each blow; what they lead to is told anyway.
    const std::set<std::string_view> unheard{Events::SKILL_IS_READY, Events::BUFF_INTERRUPT_BY_TYPE,
                                             Events::BUFF_TRIGGERED_BY_CONDITION,
                                             Events::CHECK_IS_IN_EFFECT_RANGE};
    for (const auto& [name, handlers] : Events::EventTable())
    {
        if (unheard.contains(name))
        {
            continue;
        }
        // The handler is bound to the Ear itself, so each has a place of its own on the heap:
        // plain Ears in a vector would move when it grows.
        ears.push_back(std::make_unique<Ear>(*this, name));
        NotificationCenter::GetInstance().AddEventHandler<&Ear::Hear>(name, *ears.back());
    }
}

void EventWatch::Ear::Hear(Engine::Object*, TavNotification::TavEventArgs* arguments)
{
    std::string who;
    const auto add = [&](const char* words, auto key)
    {
        // A key that the event doesn't carry adds nothing, nor do absent arguments. With an actor
        // and a skill both are told, joined by a comma.
        if (const auto value = arguments != nullptr ? arguments->Data.Get(key) : std::nullopt)
        {
            who +=
                Engine::Concat(who.empty() ? "" : ", ", words, Course::Round(static_cast<double>(*value), 2));
        }
    };
    add("", EventKeys::ActorId);
    add("skill ", EventKeys::SkillId);
    add("seconds ", EventKeys::LeftCDTime);
    add("at first ", EventKeys::IsInitCD);
    add("seconds ", EventKeys::Time);
    add("kind ", EventKeys::ExtendType);
    add("kind ", EventKeys::BuffType);
    add("effect ", EventKeys::EffectId);
    add("shown ", EventKeys::IsRenderer);
    add("ended ", EventKeys::PlotIsEnd);
    add("begun ", EventKeys::IsHintStart);
    watch.course.Tell("What the client's parts tell each other", watch.now, name, who);
}

} // namespace Testing
