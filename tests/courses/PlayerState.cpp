/*
 * Turns a player's data into a flat map from path to written value, and tells how two such maps
 * differ. Flatten goes down through lists and objects and fills the map. TellChanges writes the
 * new and changed paths first and then what is gone.
 */
#include "tests/courses/PlayerState.h"
#include "engine/core/Json.h"
#include "engine/core/Text.h"
#include "tests/courses/Course.h"

namespace Testing
{

void Flatten(const std::string& path, const Engine::Json& value, PlayerState& state)
{
    const bool isList = value.IsArray();
    // An empty list or object is written as a leaf, else it would leave no trace in the map.
    if ((!isList && !value.IsObject()) || value.Size() == 0)
    {
        state[path] = value.Write();
        return;
    }
    for (size_t i = 0; isList && i < value.Size(); ++i)
    {
        Flatten(Engine::Concat(path, "/", uint64_t(i)), value.At(i), state);
    }
    for (const auto& [name, member] : isList ? Engine::Json::Object().Members() : value.Members())
    {
        Flatten(path + "/" + name, member, state);
    }
}

void TellChanges(Course& course, const std::string& subject, const PlayerState& before,
                 const PlayerState& now)
{
    for (const auto& [name, value] : now)
    {
        const auto old = before.find(name);
        if (old == before.end() || old->second != value)
        {
            course.Tell(subject, name, old == before.end() ? value : old->second + " > " + value, "");
        }
    }
    std::set<std::string> losses; // with all that was below them
    for (const auto& [name, value] : before)
    {
        const auto isThere = [&now](const std::string& path)
        {
            // In a sorted map, whatever begins with the path comes right at its lower bound.
            const auto found = now.lower_bound(path);
            return found != now.end() && found->first.starts_with(path);
        };
        // Finds the highest part that is gone: if now has hero/6/level but nothing of hero/5, then
        // hero is there and hero/5 is not, and hero/5/level and hero/5/star end as one line.
        size_t end = 0;
        do
        {
            end = std::min(name.find('/', end + 1), name.size());
        } while (end < name.size() && isThere(name.substr(0, end)));
        const std::string gone = name.substr(0, end);
        if (!isThere(gone))
        {
            losses.insert(gone);
        }
    }
    for (const std::string& name : losses)
    {
        course.Tell(subject, "no more:", name, "");
    }
}

} // namespace Testing
