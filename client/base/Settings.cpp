#include "client/base/Settings.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"

namespace Client
{

namespace
{

Engine::Json& GetValues()
{
    static Engine::Json values;
    return values;
}

} // namespace

bool Settings::Load(const std::filesystem::path& file)
{
    const auto text = Engine::Files::Read(file);
    std::string reason = "it cannot be read";
    const auto values = text ? Engine::Json::Parse(*text, &reason) : std::nullopt;
    if (!values || !values->IsObject())
    {
        Engine::Log::Error(
            Engine::Concat("settings file ", file.string(), ": ", values ? "it is no object" : reason));
        return false;
    }
    Use(*values);
    return true;
}

void Settings::Use(Engine::Json values)
{
    GetValues() = std::move(values);
}

Engine::Json Settings::Get(std::string_view path)
{
    Engine::Json value = GetValues();
    for (const std::string& name : Engine::Split(path, '.'))
    {
        value = value[name];
    }
    return value;
}

std::string Settings::GetText(std::string_view path, std::string_view otherwise)
{
    const Engine::Json value = Get(path);
    return value.IsNull() ? std::string(otherwise) : value.ToText();
}

int Settings::GetInt(std::string_view path, int otherwise)
{
    return Engine::ToInt(Get(path).AsNumber(otherwise));
}

bool Settings::GetBool(std::string_view path, bool otherwise)
{
    const Engine::Json value = Get(path);
    return value.IsBool() ? value.AsBool() : otherwise;
}

} // namespace Client
