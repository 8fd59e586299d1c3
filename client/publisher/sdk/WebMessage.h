#pragma once

namespace GameOrvani
{

/// What a page says: "scheme://path?name=value&…".
struct WebMessage
{
    std::string scheme;
    std::string path;
    std::map<std::string, std::string> args;

    static WebMessage Parse(std::string_view url);
    bool Has(const std::string& name) const { return args.contains(name); }
    /// Empty when it isn't there.
    std::string Get(const std::string& name) const
    {
        const auto found = args.find(name);
        return found != args.end() ? found->second : "";
    }
};

} // namespace GameOrvani
