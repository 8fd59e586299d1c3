/*
 * Loads the whole file for each call; a write changes one key and puts everything back. Load()
 * tells a store that is empty, missing or broken, which counts as an empty object, from one that
 * can't be read now.
 */
#include "client/base/KeyStore.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"

namespace Client
{

Engine::Json KeyStore::Read(std::string_view key) const
{
    const auto values = Load();
    return values ? (*values)[key] : Engine::Json();
}

bool KeyStore::Write(std::string_view key, Engine::Json value) const
{
    auto values = Load();
    // Going on with an empty object here would wipe out all other keys in the file.
    if (!values)
    {
        return false;
    }
    values->Set(key, std::move(value));
    return Engine::Files::Write(file, values->Write());
}

std::optional<Engine::Json> KeyStore::Load() const
{
    const auto text = Engine::Files::Read(file);
    std::error_code ignored;
    if (!text && std::filesystem::exists(file, ignored))
    {
        return std::nullopt;
    }
    if (!text || text->empty())
    {
        return Engine::Json::Object();
    }
    // This reason is for text that parses but is, for example, an array.
    std::string reason = "it is no object";
    const auto values = Engine::Json::Parse(*text, &reason);
    if (values && values->IsObject())
    {
        return *values;
    }
    // Out of the way, or every later start would stumble over it.
    auto aside = file;
    aside += ".broken";
    std::filesystem::rename(file, aside, ignored);
    Engine::Log::Error(
        Engine::Concat("key store ", file.string(), ": ", reason, "; it was set aside as ", aside.string()));
    return Engine::Json::Object();
}

} // namespace Client
