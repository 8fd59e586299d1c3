#pragma once

namespace Engine
{

/// Addresses, and the texts that travel in them.
struct Url
{
    using Fields = std::vector<std::pair<std::string, std::string>>;

    /// All but letters, digits and -._~!'()* becomes %XX.
    static std::string EscapeData(std::string_view text);
    /// Marks that part an address stay: for the whole of it.
    static std::string Escape(std::string_view address);
    /// As forms are sent: a space becomes "+", and %xx has small letters.
    static std::string EscapeForm(std::string_view text);
    static std::string Unescape(std::string_view text);

    /// "name=value&…", escaped as forms are.
    static std::string WriteForm(const Fields& fields);
    /// Whatever is before the first "=" of a part is its name. Empty parts are passed over.
    static Fields ReadForm(std::string_view text);

    /// In lower case: "https" of an address with "://".
    static std::string GetScheme(std::string_view url);
    /// Scheme, host and port, in lower case; empty where there is no host.
    static std::string GetOrigin(std::string_view url);
    /// Where a link leads to from the page that it stands on.
    static std::string Resolve(const std::string& page, const std::string& link);
};

} // namespace Engine
