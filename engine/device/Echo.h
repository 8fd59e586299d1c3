#pragma once

#include "engine/core/Object.h"

namespace Engine
{

/// Measures how long an answer from another machine takes. Drop it when it is no longer wanted.
class Echo : public Object
{
public:
    /// `address` as Resolve() gives it.
    explicit Echo(const std::string& address);

    /// Never, if no answer comes.
    bool IsDone() const { return time.has_value(); }
    int GetTime() const { return time.value_or(0); } // in whole milliseconds

    /// The first address of a host, on a later frame. Where there is none, the log says so and that is all.
    static void Resolve(const std::string& host, std::function<void(const std::string& address)> found);

private:
    std::optional<int> time;
};

} // namespace Engine
