/*
 * Takes a page's message apart into scheme, path and arguments, and copes with a part that is
 * absent.
 */
#include "client/publisher/sdk/WebMessage.h"
#include "engine/net/Url.h"

namespace GameOrvani
{

WebMessage WebMessage::Parse(std::string_view url)
{
    WebMessage message;
    // Without "://" the whole text is the scheme, and path and arguments stay empty.
    const size_t colon = std::min(url.find("://"), url.size());
    message.scheme = url.substr(0, colon);
    url.remove_prefix(std::min(colon + 3, url.size()));
    const size_t question = std::min(url.find('?'), url.size());
    message.path = url.substr(0, question);
    if (message.path.ends_with('/'))
    {
        message.path.pop_back();
    }
    // A name given twice keeps its last value.
    for (const auto& [name, value] : Engine::Url::ReadForm(url.substr(std::min(question + 1, url.size()))))
    {
        message.args[name] = value;
    }
    return message;
}

} // namespace GameOrvani
