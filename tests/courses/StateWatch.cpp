/*
 * Holds the state of one moment and tells where a later one differs. Both ways to compare move the
 * old lines out, read new ones, and leave those as the start for the next comparison.
 */
#include "tests/courses/StateWatch.h"
#include "tests/courses/Course.h"
#include "tests/courses/DescribedState.h"
#include "tests/courses/StageState.h"

namespace Testing
{

void StateWatch::Look()
{
    last.clear();
    DescribedState().Tell(last);
    TellStage(last);
}

void StateWatch::Compare(const std::string& name)
{
    StateLines before = std::move(last);
    Look();
    Compare(name, before);
}

// Keeps the stage alone afterwards, so a full Compare() needs a Look() before it.
void StateWatch::CompareStage(const std::string& name)
{
    StateLines before = std::move(last);
    last.clear();
    TellStage(last);
    Compare(name, before);
}

void StateWatch::Compare(const std::string& name, StateLines& before) const
{
    Course course;
    for (const auto& [subject, lines] : last)
    {
        for (const auto& [who, state] : lines)
        {
            // A line that was not there before reads as empty here, so it is told unless it is
            // empty itself.
            if (before[subject][who] != state)
            {
                course.Tell(subject, who + ":", state, "");
            }
        }
    }
    course.Compare("states/" + name);
}

} // namespace Testing
