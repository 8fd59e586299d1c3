#include "client/services/OutsideAddress.h"
#include "client/base/Settings.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/device/AndroidStandIn.h"
#include "engine/graphics/Display.h"
#include "engine/net/Url.h"

#include <SDL.h>

namespace Client
{

namespace
{

/// What a phone would open. Its browser inside of the game takes web addresses only.
const bool isPlayed = []
{
    Engine::AndroidStandIn::openAddress = &OutsideAddress::Open;
    const auto browse = [](const std::string&, const Engine::Value::List& arguments)
    {
        const std::string address = arguments.at(1).AsText();
        const std::string scheme = Engine::Url::GetScheme(address);
        if (scheme == "http" || scheme == "https")
        {
            OutsideAddress::Open(address);
        }
        return Engine::Value();
    };
    return Engine::AndroidStandIn::Play("com.lumoplay.gwebviewlib.GWebManager", browse);
}();

} // namespace

void OutsideAddress::Open(const std::string& address)
{
    const std::string target = Translate(address);
    if (target.empty())
    {
        Engine::Log::Error("the settings name no application.storePage");
        return;
    }
    // Without a window the address is dropped silently. SDL_OpenURL returns 0 on success.
    if (Engine::Display::GetWindow() != nullptr && SDL_OpenURL(target.c_str()) != 0)
    {
        Engine::Log::Error(SDL_GetError());
    }
}

std::string OutsideAddress::Translate(const std::string& address)
{
    constexpr std::string_view store = "market://details?id=";
    constexpr std::string_view mail =
        "mailto://"; // a mail program would take the slashes for part of the name
    if (address.starts_with(store))
    {
        const std::string page = Settings::GetText("application.storePage");
        // The id is escaped and follows the page directly, so the setting has to end where an id
        // can begin, such as after "?id=".
        return page.empty() ? "" : page + Engine::Url::EscapeData(address.substr(store.size()));
    }
    return address.starts_with(mail) ? "mailto:" + address.substr(mail.size()) : address;
}

} // namespace Client
