#pragma once

namespace Engine
{
class Class;
}

namespace Tools
{

/// What an object of that class is to scripts: this or the nearest base that they have a name for. Null when
/// they have none, and can read nothing of it.
[[nodiscard]] const Engine::Class* FindForScripts(const Engine::Class& type);

/// What templates can set of a component, or of a struct inside one, and what scripts can reach of any class;
/// false when there is no such class.
[[nodiscard]] bool PrintClass(const std::string& name);

} // namespace Tools
