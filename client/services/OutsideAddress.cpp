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
    constexpr std::string_view store = "market://details?id=";
    const std::string storePage = Settings::GetText("application.storePage");
    const bool isInStore = address.starts_with(store);
    if (isInStore && storePage.empty())
    {
        Engine::Log::Error("the settings name no application.storePage");
        return;
    }
    const std::string target =
        isInStore ? storePage + Engine::Url::EscapeData(address.substr(store.size())) : address;
    if (Engine::Display::GetWindow() != nullptr && SDL_OpenURL(target.c_str()) != 0)
    {
        Engine::Log::Error(SDL_GetError());
    }
}

} // namespace Client
