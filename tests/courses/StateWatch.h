#pragma once

#include "tests/courses/Tally.h"

namespace Testing
{

/// Everything that lives at one moment, class by class and member by member: for what many tests run through
/// and none looks at.
class StateWatch
{
public:
    /// From now on only what has changed is told.
    void Look();
    /// Compares it with tests/courses/states/NAME.txt.
    void Compare(const std::string& name);
    /// The same, but only of what stands on the stage.
    void CompareStage(const std::string& name);

private:
    void Compare(const std::string& name, StateLines& before) const;

    StateLines last;
};

} // namespace Testing
