#pragma once

namespace Client
{

class IllegalCharacterFilter
{
public:
    /// Whether a name that a player has entered holds anything but punctuation.
    static bool CheckIsLegal(std::string_view text);
    static bool ContainsEmoji(std::string_view text);
};

} // namespace Client
