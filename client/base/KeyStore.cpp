#include "client/base/KeyStore.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"

namespace Client
{

Engine::Json KeyStore::Read(std::string_view key) const
{
    return Load()[key];
}

bool KeyStore::Write(std::string_view key, Engine::Json value) const
{
    Engine::Json values = Load();
    if (values.IsNull())
    {
        values = Engine::Json::Object();
    }
    values.Set(key, std::move(value));
    return Engine::Files::Write(file, values.Write());
}

Engine::Json KeyStore::Load() const
{
    const auto text = Engine::Files::Read(file);
    if (!text || text->empty())
    {
        return {};
    }
    std::string reason = "it is no object";
    const auto values = Engine::Json::Parse(*text, &reason);
    if (values && values->IsObject())
    {
        return *values;
    }
    // Out of the way, or every later start would stumble over it.
    auto aside = file;
    aside += ".broken";
    std::error_code ignored;
    std::filesystem::rename(file, aside, ignored);
    Engine::Log::Error(
        Engine::Concat("key store ", file.string(), ": ", reason, "; it was set aside as ", aside.string()));
    return {};
}

} // namespace Client
