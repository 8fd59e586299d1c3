#pragma once

#include "client/base/Events.h"
#include "tests/courses/Course.h"

namespace Testing
{

/// Tells a course what the client's parts say to each other, and about whom: who isn't there to hear it in
/// one fight may be in the next.
class EventWatch
{
public:
    explicit EventWatch(Course& course);

    /// When it is, in the course's words.
    std::string now = "0";

private:
    struct Ear : Engine::Object
    {
        Ear(EventWatch& watch, std::string_view name) : watch(watch), name(name) {}
        void Hear(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
        EventWatch& watch;
        const std::string name;
    };

    Course& course;
    std::vector<std::unique_ptr<Ear>> ears;
};

} // namespace Testing
