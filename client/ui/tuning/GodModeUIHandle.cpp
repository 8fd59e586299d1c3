/*
 * Looks a handle's name up in a fixed table and logs its note with the value; names must match
 * whole and in case, so "f0Handle" finds nothing.
 */
#include "client/ui/tuning/GodModeUIHandle.h"
#include "client/base/lmDebug.h"
#include "engine/core/Text.h"

namespace Client
{

void GodModeUIHandle::Call(std::string_view name, float value)
{
    static constexpr std::pair<std::string_view, std::string_view> notes[] = {
        {"F0Handle", "Bhundle"}, {"F1Handle", "Chundle"},  {"F2Handle", "Ahundle"},
        {"F3Handle", "Dhundle"}, {"S0Handle", "S0hundle"}, {"Ss0Handle", "Ss0hundle"}};
    for (const auto& [handle, note] : notes)
    {
        if (handle == name)
        {
            lmDebug::Log(Engine::Concat(note, value));
        }
    }
}

} // namespace Client
