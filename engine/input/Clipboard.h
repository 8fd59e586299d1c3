#pragma once

namespace Engine
{

/// What was copied last: on the whole desktop where there is a window, else in this program.
struct Clipboard
{
    static std::string GetText();
    static void SetText(const std::string& text);
};

} // namespace Engine
