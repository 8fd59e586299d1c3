/*
 * Checks escaping, form data, origins and relative addresses as plain text in and text out.
 */
#include "engine/net/Url.h"

#include <gmock/gmock.h>

namespace
{

using Engine::Url;
using testing::ElementsAre;
using testing::Pair;

TEST(Url, EscapesForItsPlace)
{
    EXPECT_EQ(Url::EscapeData("a b+(c)/é"), "a%20b%2B(c)%2F%C3%A9");
    EXPECT_EQ(Url::Escape("me@x.example/a b?c=d"), "me@x.example/a%20b?c=d");
    // Forms write a space as a plus and use small hex digits. Unescape takes digits of either case
    // and leaves the cut-off "%4" as it is.
    EXPECT_EQ(Url::EscapeForm("a b+c/é"), "a+b%2bc%2f%c3%a9");
    EXPECT_EQ(Url::Unescape("a+b%2bc%2F%c3%a9%4"), "a b+c/é%4");
    EXPECT_EQ(Url::WriteForm({{"a", "1 2"}, {"b", ""}}), "a=1+2&b=");
    // Only the first equals sign splits a pair, and the empty piece before the first ampersand is
    // skipped.
    EXPECT_THAT(Url::ReadForm("&a=x==&b&c=1%202"),
                ElementsAre(Pair("a", "x=="), Pair("b", ""), Pair("c", "1 2")));
}

TEST(Url, KnowsWhoseAPageIs)
{
    // What stands before an @ stays in the origin, so such a page doesn't compare equal to
    // host.example. A backslash ends the host as a slash does.
    const std::pair<const char*, const char*> cases[] = {
        {"https://Host.example:3031/a?b", "https://host.example:3031"},
        {"https://host.example", "https://host.example"},
        {"https://host.example@evil.example/", "https://host.example@evil.example"},
        {"https://evil.example\\.host.example/", "https://evil.example"},
        {"mailto:somebody", ""},
        {"https:///path", ""}};
    for (const auto& [url, origin] : cases)
    {
        EXPECT_EQ(Url::GetOrigin(url), origin) << url;
    }
    EXPECT_EQ(Url::Resolve("https://a.example/b/c?d=1", "/e?f=2"), "https://a.example/e?f=2");
    // A full address replaces the base altogether, while an empty one keeps it with its query.
    EXPECT_EQ(Url::Resolve("https://a.example/b/c", "game://Login?x=1"), "game://Login/?x=1");
    EXPECT_EQ(Url::Resolve("https://a.example/b/c?d=1", ""), "https://a.example/b/c?d=1");
}

} // namespace
