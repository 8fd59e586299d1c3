/*
 * Keeps the settings as one JSON tree and reads them by dotted path. Load() parses a file, logs
 * what FindFaults() objects to and hands the tree to Use(), faults or not; only a file that is
 * unreadable, malformed or no object is refused. The checks go by the path lists below, while
 * Get() reads what the tree holds, listed or not. GetText() and GetBool() add a fallback.
 */
#include "client/base/Settings.h"
#include "engine/core/Log.h"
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

// A setting has to be named here or in `texts`, or FindFaults() reports it as unknown. Groups are
// not listed: GetNames() derives them from the dots in the paths.
constexpr std::array flags{"log", "loginByName"};
constexpr std::array texts{"accessCode",
                           "application.package",
                           "application.storePage",
                           "channel",
                           "language",
                           "publisher.AES_IV",
                           "publisher.AES_KEY",
                           "publisher.MD5_KEY",
                           "publisher.appId",
                           "publisher.conversions",
                           "publisher.data",
                           "publisher.fanGroup",
                           "publisher.fanGroupPage",
                           "publisher.fanPage",
                           "publisher.googleTrackingId",
                           "publisher.login",
                           "publisher.testAppId",
                           "publisher.testLogin",
                           "publisher.twitter",
                           "scripts.passPhrase",
                           "scripts.salt",
                           "scripts.vector",
                           "server.certificates",
                           "server.clientCertificate",
                           "server.gateway",
                           "server.loginToken",
                           "server.otherGateways.debug",
                           "server.otherGateways.publicPreview",
                           "server.otherGateways.publicTest",
                           "server.otherGateways.store",
                           "server.otherGateways.test",
                           "server.otherGateways.versionReview",
                           "server.passPhrase",
                           "update.addonUrl"};
constexpr std::array channels{"lm_ios", "lm_android", "orvani_na_ios", "orvani_na_android"};

/// The settings and groups that a group has; the outermost one has no name.
std::set<std::string> GetNames(const std::string& group)
{
    std::set<std::string> names;
    const auto add = [&](std::string_view path)
    {
        if (path.starts_with(group))
        {
            // With the group "server.", the path "server.otherGateways.debug" gives
            // "otherGateways", which the set merges with that of its five siblings.
            // "server.gateway" has no further dot, and substr() then takes all the rest.
            names.emplace(path.substr(group.size(), path.find('.', group.size()) - group.size()));
        }
    };
    std::ranges::for_each(flags, add);
    std::ranges::for_each(texts, add);
    return names;
}

std::string Refuse(std::string_view what, const std::string& name, const auto& known)
{
    std::string all;
    for (const std::string_view one : known)
    {
        all += (all.empty() ? "" : ", ") + std::string(one);
    }
    return Engine::Concat("there is no ", what, " ", name, ": there are ", all);
}

void FindFaults(const Engine::Json& values, const std::string& group, std::vector<std::string>& faults)
{
    const auto names = GetNames(group);
    for (const auto& [name, value] : values.Members())
    {
        const std::string path = group + name;
        // The tests run from coarse to fine: unknown name, group, flag, text. The dot added for
        // the group test keeps "log" from counting as a group just because "loginByName" begins
        // with it.
        if (!names.contains(name))
        {
            faults.push_back(Refuse("setting", path, names));
        }
        else if (!GetNames(path + ".").empty())
        {
            if (value.IsObject())
            {
                // This goes no deeper than the listed paths do, as an unknown group is reported
                // above and not entered.
                FindFaults(value, path + ".", faults);
            }
            else
            {
                faults.push_back(path + " is an object with settings of its own");
            }
        }
        else if (std::ranges::find(flags, path) != flags.end() && !value.IsBool())
        {
            faults.push_back(path + " is true or false");
        }
        else if (value.IsObject() || value.IsArray())
        {
            faults.push_back(path + " is a text");
        }
        else if (path == "channel" && std::ranges::find(channels, value.ToText()) == channels.end())
        {
            faults.push_back(Refuse(path, value.ToText(), channels));
        }
    }
}

} // namespace

bool Settings::Load(const std::filesystem::path& file)
{
    const auto text = Engine::Files::Read(file);
    // Stands when Read() gives no text; otherwise Parse() is handed it to say what is wrong.
    std::string reason = "it cannot be read";
    const auto values = text ? Engine::Json::Parse(*text, &reason) : std::nullopt;
    if (!values || !values->IsObject())
    {
        Engine::Log::Error(
            Engine::Concat("settings file ", file.string(), ": ", values ? "it is no object" : reason));
        // The settings in use so far stay as they were.
        return false;
    }
    for (const std::string& fault : FindFaults(*values))
    {
        Engine::Log::Warning(Engine::Concat("settings file ", file.string(), ": ", fault));
    }
    Use(*values);
    return true;
}

std::vector<std::string> Settings::FindFaults(const Engine::Json& values)
{
    std::vector<std::string> faults;
    // Qualified, because the member of the same name hides the function in the namespace.
    Client::FindFaults(values, "", faults);
    return faults;
}

void Settings::Use(Engine::Json values)
{
    // Replaces everything: what the new values leave out is unset, not kept from before.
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
    // Only a value that is not set gives way to `otherwise`; an empty text counts as set and comes
    // back empty.
    return value.IsNull() ? std::string(otherwise) : value.ToText();
}

bool Settings::GetBool(std::string_view path, bool otherwise)
{
    const Engine::Json value = Get(path);
    // The text "true" is no bool here and gives `otherwise`.
    return value.IsBool() ? value.AsBool() : otherwise;
}

} // namespace Client
