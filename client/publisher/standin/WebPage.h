#pragma once

#include "engine/net/Url.h"

namespace GameOrvani
{

/// What a reader finds on a web page: texts, links and the fields of its forms, in order. Scripts and looks
/// are left out.
struct WebPage
{
    struct Item
    {
        enum class Kind
        {
            Heading,
            Text,
            Link,
            Field,
            Tick,   // sent only while it is ticked
            Choice, // one of several
            Button
        };
        Kind kind = Kind::Text;
        std::string text;        // to read; of a field, what it asks for
        std::string target = {}; // a link's address, a field's name
        std::string value = {};
        size_t form = 0;
        bool isPassword = false;
        bool isTicked = false;
        bool isAlternative = false; // of the boxes with its name one is ticked
        std::vector<std::pair<std::string, std::string>> options = {}; // their values and texts
    };
    struct Form
    {
        std::string action;
        bool isPost = false;
        Engine::Url::Fields hidden; // goes along unseen
    };

    std::string title;
    std::vector<Item> items;
    std::vector<Form> forms;

    static WebPage Read(std::string_view html);
};

} // namespace GameOrvani
