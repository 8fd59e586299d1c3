/*
 * Copied text goes to `own` and, while SDL's video part runs, to the desktop as well; reading asks
 * the desktop then, and `own` otherwise.
 */
#include "engine/input/Clipboard.h"

#include <SDL.h>

namespace Engine
{

namespace
{

std::string own;

} // namespace

std::string Clipboard::GetText()
{
    if (SDL_WasInit(SDL_INIT_VIDEO) == 0)
    {
        return own;
    }
    const std::unique_ptr<char, void (*)(void*)> text(SDL_GetClipboardText(), &SDL_free);
    return text ? text.get() : "";
}

void Clipboard::SetText(const std::string& text)
{
    own = text;
    if (SDL_WasInit(SDL_INIT_VIDEO) != 0)
    {
        SDL_SetClipboardText(text.c_str());
    }
}

} // namespace Engine
