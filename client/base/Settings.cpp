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

constexpr std::array<std::string_view, 10> settings{"accessCode", "application", "channel",   "language",
                                                    "log",        "loginByName", "publisher", "scripts",
                                                    "server",     "update"};
constexpr std::array<std::string_view, 4> channels{"lm_ios", "lm_android", "orvani_na_ios",
                                                   "orvani_na_android"};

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
    if (const std::string fault = FindFault(*values); !fault.empty())
    {
        Engine::Log::Warning(Engine::Concat("settings file ", file.string(), ": ", fault));
    }
    Use(*values);
    return true;
}

std::string Settings::FindFault(const Engine::Json& values)
{
    const auto find = [](const auto& known, std::string_view what, const std::string& name)
    {
        std::string all;
        for (const std::string_view one : known)
        {
            all += (all.empty() ? "" : ", ") + std::string(one);
        }
        return std::ranges::find(known, name) != known.end()
                   ? ""
                   : Engine::Concat("there is no ", what, " ", name, ": there are ", all);
    };
    for (const auto& [name, value] : values.Members())
    {
        std::string fault = find(settings, "setting", name);
        if (fault.empty() && name == "channel")
        {
            fault = find(channels, "channel", value.ToText());
        }
        if (!fault.empty())
        {
            return fault;
        }
    }
    return {};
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
