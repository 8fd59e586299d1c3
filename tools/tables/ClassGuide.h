#pragma once

namespace Tools
{

/// What templates can set of a component, or of a struct inside one, and what scripts can reach of any class;
/// false when there is no such class.
[[nodiscard]] bool PrintClass(const std::string& name);

} // namespace Tools
