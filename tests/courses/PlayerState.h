#pragma once

namespace Engine
{
class Json;
}

namespace Testing
{

class Course;

/// What a player has, by its path in his data.
using PlayerState = std::map<std::string, std::string>;

void Flatten(const std::string& path, const Engine::Json& value, PlayerState& state);
/// What is new, other or gone, in a line each.
void TellChanges(Course& course, const std::string& subject, const PlayerState& before,
                 const PlayerState& now);

} // namespace Testing
