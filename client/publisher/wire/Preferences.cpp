#include "client/publisher/wire/Preferences.h"
#include "client/base/KeyStore.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"

namespace GameOrvani
{

namespace
{

Client::KeyStore GetStore()
{
    return Client::KeyStore(Engine::Application::persistentFolder / "publisher.json");
}

} // namespace

bool Preferences::Has(std::string_view key)
{
    return !GetStore().Read(key).IsNull();
}

std::string Preferences::ReadText(std::string_view key)
{
    return GetStore().Read(key).ToText();
}

int Preferences::ReadInt(std::string_view key, int otherwise)
{
    return Engine::ToInt(GetStore().Read(key).AsNumber(otherwise));
}

void Preferences::Write(std::string_view key, const Engine::Json& value)
{
    if (!GetStore().Write(key, value))
    {
        Engine::Log::Error(Engine::Concat(key, " cannot be kept"));
    }
}

} // namespace GameOrvani
