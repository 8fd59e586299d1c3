#pragma once

#include "engine/core/Json.h"

namespace Engine
{
class Font;
}

namespace Tools
{

/// Holds the texts of each language against the English ones, and their letters against those of the game's
/// font, if there is one. What a player would miss is an error in the log.
void CheckTexts(const std::filesystem::path& texts, const Engine::Json& english, Engine::Font* font);

/// What is wrong with the marks for colours in a text ("[ffd978]gold[-]"); empty: nothing.
std::string FindMarkFault(std::string_view text);

/// The key of a text where a "#" before it is missing. Without "_" it may as well be a word.
bool IsBareKey(const std::string& text, const Engine::Json& texts);

} // namespace Tools
