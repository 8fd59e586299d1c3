#pragma once

#include "tests/courses/Course.h"

namespace Testing
{

/// What stands behind all that is seen: what is drawn, by which cameras and in which light, how fast frames
/// follow each other, and what content is in memory.
class StageWatch
{
public:
    explicit StageWatch(Course& course) : course(course) {}

    /// Tells what has changed since the last time.
    void Look(const std::string& time);

private:
    using States = std::map<std::string, std::string>; // by who has them
    void TellChanges(const std::string& subject, const std::string& time, States now);

    Course& course;
    std::map<std::string, States> last; // by subject
};

} // namespace Testing
