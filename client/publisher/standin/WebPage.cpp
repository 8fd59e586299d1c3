#include "client/publisher/standin/WebPage.h"
#include "engine/core/Text.h"

namespace GameOrvani
{

using Engine::ToLower;
using Kind = WebPage::Item::Kind;

namespace
{

std::string Decode(std::string_view text)
{
    static const std::pair<const char*, const char*> marks[] = {
        {"&lt;", "<"}, {"&gt;", ">"}, {"&quot;", "\""}, {"&#39;", "'"}, {"&nbsp;", " "}, {"&amp;", "&"}};
    std::string plain(text);
    for (const auto& [mark, letter] : marks)
    {
        plain = Engine::Replace(plain, mark, letter);
    }
    return plain;
}

class Reader
{
public:
    explicit Reader(std::string_view html) : html(html) {}

    WebPage Read()
    {
        while (at < html.size())
        {
            html[at] == '<' ? ReadTag() : ReadText();
        }
        Flush();
        return std::move(page);
    }

private:
    using Attributes = std::map<std::string, std::string>;

    void ReadText()
    {
        const size_t end = std::min(html.find('<', at), html.size());
        for (const char letter : html.substr(at, end - at))
        {
            const bool isSpace = std::isspace(static_cast<unsigned char>(letter)) != 0;
            if (!isSpace || (!text.empty() && text.back() != ' '))
            {
                text += isSpace ? ' ' : letter;
            }
        }
        at = end;
    }

    void ReadTag()
    {
        if (html.substr(at).starts_with("<!--"))
        {
            SkipTo("-->");
            return;
        }
        const size_t end = std::min(html.find('>', at), html.size());
        const std::string_view tag = html.substr(at + 1, std::min(end, html.size()) - at - 1);
        at = std::min(end + 1, html.size());
        const std::string name = ToLower(tag.substr(0, tag.find_first_of(" \t\r\n/", 1)));
        if (name == "script" || name == "style" || name == "title")
        {
            SkipTo("</" + name);
            SkipTo(">");
            return;
        }
        Take(name, ReadAttributes(tag.substr(std::min(name.size(), tag.size()))));
    }

    void SkipTo(const std::string& mark)
    {
        const size_t found = html.find(mark, at);
        at = found == std::string_view::npos ? html.size() : found + mark.size();
    }

    static Attributes ReadAttributes(std::string_view tag)
    {
        Attributes attributes;
        while (!(tag = Engine::Trim(tag)).empty())
        {
            const size_t equals = std::min(tag.find('='), tag.size());
            const std::string name = ToLower(Engine::Trim(tag.substr(0, equals)));
            tag = Engine::Trim(tag.substr(std::min(equals + 1, tag.size())));
            const char quote = tag.empty() ? ' ' : tag[0];
            const bool isQuoted = quote == '"' || quote == '\'';
            const size_t end = std::min(isQuoted ? tag.find(quote, 1) : tag.find(' '), tag.size());
            attributes[name] = Decode(tag.substr(isQuoted ? 1 : 0, end - (isQuoted ? 1 : 0)));
            tag.remove_prefix(std::min(end + 1, tag.size()));
        }
        return attributes;
    }

    void Take(const std::string& tag, Attributes attributes)
    {
        if (tag == "a")
        {
            Flush();
            link = attributes["href"];
        }
        else if (tag == "form")
        {
            Flush();
            page.forms.push_back({attributes["action"], ToLower(attributes["method"]) == "post", {}});
        }
        else if (tag == "input" && !page.forms.empty())
        {
            Flush();
            TakeInput(attributes);
        }
        else if (tag.size() == 2 && tag[0] == 'h' && std::isdigit(static_cast<unsigned char>(tag[1])) != 0)
        {
            Flush();
            isHeading = true;
        }
        else if (tag == "/a" || tag == "br" || tag == "br/" || tag == "p" || tag == "/p" || tag == "li" ||
                 tag == "div" || tag == "/div" || tag.starts_with("/h"))
        {
            Flush();
        }
    }

    void TakeInput(Attributes& attributes)
    {
        const std::string type = ToLower(attributes["type"]);
        const size_t form = page.forms.size() - 1;
        if (type == "hidden")
        {
            page.forms.back().hidden.emplace_back(attributes["name"], attributes["value"]);
        }
        else if (type == "submit")
        {
            page.items.push_back({Kind::Button, attributes["value"], "", "", form});
        }
        else
        {
            page.items.push_back({Kind::Field, attributes["placeholder"], attributes["name"],
                                  attributes["value"], form, type == "password"});
        }
    }

    /// What was read so far is one line.
    void Flush()
    {
        const std::string line = Decode(Engine::Trim(text));
        if (!line.empty())
        {
            page.items.push_back({!link.empty() ? Kind::Link
                                  : isHeading   ? Kind::Heading
                                                : Kind::Text,
                                  line, link});
        }
        text.clear();
        link.clear();
        isHeading = false;
    }

    std::string_view html;
    size_t at = 0;
    std::string text;
    std::string link;
    bool isHeading = false;
    WebPage page;
};

} // namespace

WebPage WebPage::Read(std::string_view html)
{
    return Reader(html).Read();
}

} // namespace GameOrvani
