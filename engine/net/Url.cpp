/*
 * Escapes texts for addresses and forms, reads them back, and finds the scheme, origin and target
 * of addresses. The three escaping methods share EscapeBut() and differ in the marks they keep and
 * in the case of the digits. ReadForm() undoes WriteForm() by way of Unescape(). Relative links
 * are left to curl's URL parser.
 */
#include "engine/net/Url.h"
#include "engine/core/Text.h"

#include <curl/curl.h>

namespace Engine
{

namespace
{

std::string EscapeBut(std::string_view text, std::string_view kept, const char* digits)
{
    std::string escaped;
    for (const char letter : text)
    {
        const auto byte = static_cast<unsigned char>(letter);
        // Bytes from 0x80 on are escaped whatever the locale calls a letter: "é" in UTF-8 becomes
        // %C3%A9.
        const bool isPlain =
            (byte < 0x80 && std::isalnum(byte) != 0) || kept.find(letter) != std::string_view::npos;
        if (isPlain)
        {
            escaped += letter;
        }
        else
        {
            // The upper four bits, then the lower: "/" is 0x2F and gives "2" and "F".
            escaped += {'%', digits[byte >> 4], digits[byte & 15]};
        }
    }
    return escaped;
}

int ReadDigit(char letter)
{
    // The place in the text is the value: "B" is found as "b" at 11. Other letters give -1.
    const auto place = std::string_view("0123456789abcdef")
                           .find(static_cast<char>(std::tolower(static_cast<unsigned char>(letter))));
    return place == std::string_view::npos ? -1 : static_cast<int>(place);
}

constexpr const char* Capitals = "0123456789ABCDEF";
constexpr const char* Smalls = "0123456789abcdef";

} // namespace

std::string Url::EscapeData(std::string_view text)
{
    return EscapeBut(text, "-._~!'()*", Capitals);
}

std::string Url::Escape(std::string_view address)
{
    return EscapeBut(address, "-._~!'()*;/?:@&=+$,#[]", Capitals);
}

std::string Url::EscapeForm(std::string_view text)
{
    // Spaces are replaced last, when a "+" of the text is already escaped: "a b+c" becomes "a
    // b%2bc" and then "a+b%2bc".
    return Replace(EscapeBut(text, " -._~", Smalls), " ", "+");
}

std::string Url::Unescape(std::string_view text)
{
    std::string plain;
    for (size_t i = 0; i < text.size(); ++i)
    {
        // Without two hex digits after it a "%" stays as it is, as in "5%" or "%zz". "%2F" gives 2
        // * 16 + 15 = 47, a "/".
        const int high = text[i] == '%' && i + 2 < text.size() ? ReadDigit(text[i + 1]) : -1;
        const int low = high >= 0 ? ReadDigit(text[i + 2]) : -1;
        if (low >= 0)
        {
            plain += static_cast<char>(high * 16 + low);
            i += 2;
        }
        else
        {
            // This holds for all texts, so a "+" that Escape() left standing comes back as a
            // space.
            plain += text[i] == '+' ? ' ' : text[i];
        }
    }
    return plain;
}

std::string Url::WriteForm(const Fields& fields)
{
    std::string form;
    for (const auto& [name, value] : fields)
    {
        form += Concat(form.empty() ? "" : "&", EscapeForm(name), "=", EscapeForm(value));
    }
    return form;
}

Url::Fields Url::ReadForm(std::string_view text)
{
    Fields fields;
    for (const std::string& part : Split(text, '&'))
    {
        // Split before unescaping, so that an escaped "&" or "=" stays within its text. "a=b=c" is
        // "a" with "b=c"; "flag", which has no "=", gets an empty value.
        const size_t equals = std::min(part.find('='), part.size());
        if (!part.empty())
        {
            fields.emplace_back(Unescape(part.substr(0, equals)),
                                Unescape(part.substr(std::min(equals + 1, part.size()))));
        }
    }
    return fields;
}

std::string Url::GetScheme(std::string_view url)
{
    const size_t end = url.find("://");
    return end == std::string_view::npos ? "" : ToLower(url.substr(0, end));
}

std::string Url::GetOrigin(std::string_view url)
{
    const std::string scheme = GetScheme(url);
    if (scheme.empty())
    {
        return {};
    }
    const std::string_view rest = url.substr(scheme.size() + 3);
    // "Host:8080/a?b" is cut to "Host:8080"; without any of these marks the whole rest is the
    // host.
    const std::string_view host = rest.substr(0, rest.find_first_of("/?#\\"));
    return host.empty() ? "" : Concat(scheme, "://", ToLower(host));
}

std::string Url::Resolve(const std::string& page, const std::string& link)
{
    if (link.empty())
    {
        return page;
    }
    const std::unique_ptr<CURLU, void (*)(CURLU*)> url(curl_url(), &curl_url_cleanup);
    char* resolved = nullptr;
    // The order matters: the handle holds the page first, and curl resolves the second address
    // against it. The flag admits schemes that curl can't fetch.
    if (curl_url_set(url.get(), CURLUPART_URL, page.c_str(), CURLU_NON_SUPPORT_SCHEME) != CURLUE_OK ||
        curl_url_set(url.get(), CURLUPART_URL, link.c_str(), CURLU_NON_SUPPORT_SCHEME) != CURLUE_OK ||
        curl_url_get(url.get(), CURLUPART_URL, &resolved, 0) != CURLUE_OK)
    {
        return link;
    }
    std::string text = resolved;
    // The text was allocated by curl and has to go back to it once copied.
    curl_free(resolved);
    return text;
}

} // namespace Engine
