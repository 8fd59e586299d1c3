/*
 * Turns HTML into a flat list of items in reading order, which can be shown without a browser.
 * WebPage::Read refuses pages with too many tags, lets the gumbo library parse the rest within a
 * limit of processor time, and has a Reader walk the tree. Text gathers in one buffer until Flush
 * makes an item of it, whose kind depends on the link or heading then open. Tick boxes differ:
 * they take their text from before or behind them.
 */
#include "client/publisher/standin/WebPage.h"
#include "client/publisher/standin/StandInPanel.h"
#include "engine/core/Text.h"

#include <csetjmp>
#include <gumbo.h>
#include <memory_resource>

namespace GameOrvani
{

using Kind = WebPage::Item::Kind;

namespace
{

// Walk, Take and ForEachChild call one another once per level, so this bounds the stack. Elements
// below 300 levels are left out with all they hold.
constexpr int DeepestNode = 300;

class Reader
{
public:
    WebPage Read(const GumboNode& root)
    {
        Walk(root);
        // Text behind the last line break is still in the buffer.
        Flush();
        return std::move(page);
    }

private:
    // An absent attribute and an empty one look alike here. Where the difference counts, ask Has.
    static std::string Get(const GumboElement& element, const char* name)
    {
        const GumboAttribute* const found = gumbo_get_attribute(&element.attributes, name);
        return found != nullptr ? found->value : "";
    }
    static bool Has(const GumboElement& element, const char* name)
    {
        return gumbo_get_attribute(&element.attributes, name) != nullptr;
    }

    template <class Visit> static void ForEachChild(const GumboElement& element, Visit visit)
    {
        for (unsigned i = 0; i < element.children.length; ++i)
        {
            visit(*static_cast<const GumboNode*>(element.children.data[i]));
        }
    }

    void Walk(const GumboNode& node)
    {
        if (node.type == GUMBO_NODE_TEXT || node.type == GUMBO_NODE_WHITESPACE ||
            node.type == GUMBO_NODE_CDATA)
        {
            AddText(node.v.text.text);
        }
        else if (node.type == GUMBO_NODE_ELEMENT && depth < DeepestNode)
        {
            ++depth;
            Take(node.v.element);
            --depth;
        }
    }

    void AddText(std::string_view added)
    {
        for (const char letter : added)
        {
            // The cast matters: bytes of UTF-8 text can be negative as char, and isspace is
            // undefined for those.
            const bool isSpace = std::isspace(static_cast<unsigned char>(letter)) != 0;
            // A run of white space becomes one blank, and none is kept at the start: blank,
            // newline, "a", two blanks, "b" gives "a b".
            if (!isSpace || (!text.empty() && text.back() != ' '))
            {
                text += isSpace ? ' ' : letter;
            }
        }
    }

    /// All that can be read in it, as one line.
    std::string ReadText(const GumboElement& element)
    {
        // The outer text is set aside and put back at the end, so the words of a button or option
        // don't mix with the line around them. Items the children add are dropped again.
        const std::string before = std::exchange(text, "");
        const size_t count = page.items.size();
        ForEachChild(element, [this](const GumboNode& child) { Walk(child); });
        page.items.resize(std::min(page.items.size(), count));
        return Engine::Replace(Engine::Trim(std::exchange(text, before)), "  ", " ");
    }

    void Take(const GumboElement& element)
    {
        const auto walk = [&] { ForEachChild(element, [this](const GumboNode& child) { Walk(child); }); };
        const auto walkAsLine = [&]
        {
            Flush();
            walk();
            Flush();
        };
        switch (element.tag)
        {
        case GUMBO_TAG_SCRIPT:
        case GUMBO_TAG_STYLE:
            break;
        case GUMBO_TAG_TITLE:
            page.title = ReadText(element);
            break;
        case GUMBO_TAG_A:
            // Text before the link becomes a line of its own first. Without an href the link stays
            // empty, and the words are read as ordinary text.
            Flush();
            link = Get(element, "href");
            walk();
            Flush();
            break;
        case GUMBO_TAG_H1:
        case GUMBO_TAG_H2:
        case GUMBO_TAG_H3:
        case GUMBO_TAG_H4:
        case GUMBO_TAG_H5:
        case GUMBO_TAG_H6:
            Flush();
            isHeading = true;
            walk();
            Flush();
            break;
        case GUMBO_TAG_LABEL:
            TakeLabel(element);
            break;
        case GUMBO_TAG_FORM:
            // Inputs belong to the form opened last and refer to it by index, the first being 0.
            // The method is compared in lower case, and anything but "post" leaves isPost false.
            Flush();
            page.forms.push_back(
                {Get(element, "action"), Engine::ToLower(Get(element, "method")) == "post", {}});
            walk(); // its last text comes behind it: the library reads it so
            break;
        case GUMBO_TAG_INPUT:
        case GUMBO_TAG_TEXTAREA:
        case GUMBO_TAG_SELECT:
        case GUMBO_TAG_BUTTON:
            // Before the first form there is no index to refer to: size() - 1 would wrap around in
            // TakeInput.
            if (!page.forms.empty())
            {
                TakeInput(element);
            }
            break;
        case GUMBO_TAG_BR:
        case GUMBO_TAG_P:
        case GUMBO_TAG_LI:
        case GUMBO_TAG_DIV:
        case GUMBO_TAG_TR:
            // A line break element has no content, so for it this just ends the current line.
            walkAsLine();
            break;
        default:
            walk();
        }
    }

    /// Its text belongs to the input in it or beside it, and to no other.
    void TakeLabel(const GumboElement& element)
    {
        // Words in front of the label get their own line, or a tick box inside the label would
        // take them as its text.
        if (!Engine::Trim(text).empty())
        {
            Flush();
        }
        const size_t count = page.items.size();
        ForEachChild(element, [this](const GumboNode& child) { Walk(child); });
        // With an input inside, the label's end settles its text: a box followed by "Yes" is named
        // "Yes" here. Without one, the words stay in the buffer for the input beside the label.
        if (page.items.size() != count)
        {
            Flush();
        }
    }

    void TakeInput(const GumboElement& element)
    {
        // The flag speaks of the last item, so a waiting box must be named before another item is
        // pushed. Otherwise the next Flush would name the wrong one.
        if (isTickNameless)
        {
            Flush();
        }
        const std::string type = Engine::ToLower(Get(element, "type"));
        WebPage::Item item{.kind = Kind::Field,
                           .text = Get(element, "placeholder"),
                           .target = Get(element, "name"),
                           .value = Get(element, "value"),
                           .form = page.forms.size() - 1,
                           .isPassword = type == "password"};
        if (type == "button" || type == "reset" || type == "file")
        {
            return; // for scripts, and for what isn't here
        }
        if (element.tag == GUMBO_TAG_BUTTON || type == "submit")
        {
            item.kind = Kind::Button;
            // A button element shows its content and keeps its value for sending; a submit input
            // shows the value itself.
            item.text = element.tag == GUMBO_TAG_BUTTON ? ReadText(element) : item.value;
        }
        else if (type == "hidden")
        {
            // Kept with the form, not as an item. Returning here also skips the Flush below, which
            // would cut the line around it.
            page.forms.back().hidden.emplace_back(item.target, item.value);
            return;
        }
        else if (type == "checkbox" || type == "radio")
        {
            item.kind = Kind::Tick;
            item.isTicked = Has(element, "checked");
            item.isAlternative = type == "radio";
            // A box without a value sends "on", as in browsers. A value that is present but empty
            // is kept, hence Has.
            item.value = Has(element, "value") ? item.value : "on";
            // What it is about stands behind it, or before it.
            item.text = Engine::Trim(text);
            // "Agree" before the box names it at once and is used up. With nothing before it, the
            // box waits, and the next Flush gives it the text behind.
            text.clear();
            isTickNameless = item.text.empty();
            page.items.push_back(std::move(item));
            return;
        }
        else if (element.tag == GUMBO_TAG_SELECT)
        {
            item.kind = Kind::Choice;
            TakeOptions(element, item);
        }
        else if (element.tag == GUMBO_TAG_TEXTAREA)
        {
            item.value = ReadText(element);
        }
        // Text in front of the input becomes a line above it.
        Flush();
        page.items.push_back(std::move(item));
    }

    void TakeOptions(const GumboElement& list, WebPage::Item& item)
    {
        const auto take = [&](const GumboNode& child)
        {
            if (child.type != GUMBO_NODE_ELEMENT)
            {
                return;
            }
            const GumboElement& option = child.v.element;
            if (option.tag != GUMBO_TAG_OPTION)
            {
                return;
            }
            const std::string shown = ReadText(option);
            // An option without a value sends the text it shows.
            item.options.emplace_back(Has(option, "value") ? Get(option, "value") : shown, shown);
            // The first option is the choice until one marked as selected replaces it. Of several
            // marked ones the last wins.
            if (item.options.size() == 1 || Has(option, "selected"))
            {
                item.value = item.options.back().first;
            }
        };
        ForEachChild(list, take);
    }

    /// What was read so far is one line.
    void Flush()
    {
        const std::string line(Engine::Trim(text));
        // A waiting tick box takes the line as its text, or its field name if the line is empty.
        // The line doesn't become an item as well.
        if (std::exchange(isTickNameless, false))
        {
            page.items.back().text = line.empty() ? page.items.back().target : line;
        }
        else if (!line.empty())
        {
            // A link comes before a heading when both are open.
            page.items.push_back({!link.empty() ? Kind::Link
                                  : isHeading   ? Kind::Heading
                                                : Kind::Text,
                                  line, link});
        }
        // Cleared even if no item came of it: a link or heading holds for one line.
        text.clear();
        link.clear();
        isHeading = false;
    }

    // Read but not yet part of an item, with runs of blanks already reduced to one.
    std::string text;
    std::string link;
    bool isHeading = false;
    bool isTickNameless = false; // the last item, until the text behind it is read
    int depth = 0;
    WebPage page;
};

/// What the library may take for a page: memory that goes as a whole, and time, which some take without end
/// (one of a tag's attributes is compared with all before it).
struct Allowance
{
    /// In seconds, without those that the processor had for others.
    static double GetTime()
    {
        timespec time = {};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
    }
    // The library calls this for each piece of memory it needs, which makes it the place to look
    // at the clock: a parse past its time is left at the next request.
    static void* Give(void* self, size_t size)
    {
        auto& allowance = *static_cast<Allowance*>(self);
        if (GetTime() > allowance.end)
        {
            std::longjmp(allowance.wayOut, 1); // the library is C: no exception passes through it
        }
        return allowance.memory.allocate(size);
    }

    std::pmr::monotonic_buffer_resource memory;
    // Two seconds of this thread's processor time, counted from the making of the allowance.
    double end = GetTime() + 2;
    std::jmp_buf wayOut;
};

} // namespace

WebPage WebPage::Read(std::string_view html)
{
    constexpr auto mostTags = 20'000; // the library takes a step deeper for each that stays open
    // Both refusals give this page: one line of text, no title and no forms.
    const WebPage tooLong{.items = {{.text = StandInPanel::Say("phone_pageTooLong")}}};
    // Closing tags count too, so 10,001 elements with an opening and a closing tag each make
    // 20,002 and are refused.
    if (std::ranges::count(html, '<') > mostTags)
    {
        return tooLong;
    }
    Allowance allowance;
    if (setjmp(allowance.wayOut) != 0)
    {
        return tooLong;
    }
    GumboOptions options = kGumboDefaultOptions;
    options.allocator = &Allowance::Give;
    // Nothing is freed singly; the memory goes with the allowance when Read returns. By then the
    // Reader has copied its strings into the page.
    options.deallocator = [](void*, void*) {};
    options.userdata = &allowance;
    options.max_errors = 0;
    return Reader().Read(*gumbo_parse_with_options(&options, html.data(), html.size())->root);
}

} // namespace GameOrvani
