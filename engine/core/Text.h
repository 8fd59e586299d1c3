#pragma once

namespace Engine
{

// Texts are UTF-8; files and peers address them in UTF-16 code units. Broken sequences read as U+FFFD.
std::u16string ToUtf16(std::string_view utf8);
std::string ToUtf8(std::u16string_view utf16);
size_t Utf16Length(std::string_view utf8);

std::vector<std::string> Split(std::string_view text, char separator);
std::string_view Trim(std::string_view text);
std::string Replace(std::string_view text, std::string_view what, std::string_view with);
/// ASCII letters only: file names, keys, header names.
std::string ToLower(std::string_view text);
std::string ToUpper(std::string_view text);

/// Joins the text forms of its arguments: Concat("hero ", id, " is gone").
template <class... Parts> std::string Concat(const Parts&... parts);

} // namespace Engine

#include "engine/core/Numbers.h"

template <class... Parts> std::string Engine::Concat(const Parts&... parts)
{
    std::string text;
    const auto add = [&text](const auto& part)
    {
        if constexpr (std::is_convertible_v<decltype(part), std::string_view>)
        {
            text += std::string_view(part);
        }
        else
        {
            text += ToText(part);
        }
    };
    (add(parts), ...);
    return text;
}
