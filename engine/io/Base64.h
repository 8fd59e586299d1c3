#pragma once

namespace Engine
{

/// Standard Base64 with "=" at the end, without line breaks.
std::string ToBase64(std::string_view bytes);
/// Nothing for any other text.
std::optional<std::string> FromBase64(std::string_view text);

} // namespace Engine
