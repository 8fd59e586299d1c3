#pragma once

namespace Client
{

/// Where the values of the tuning panel go, by the names that its configuration uses. So far each is noted in
/// the log.
class GodModeUIHandle
{
public:
    /// An unknown name does nothing.
    static void Call(std::string_view name, float value);
};

} // namespace Client
