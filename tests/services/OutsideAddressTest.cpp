/*
 * Turns addresses meant for a phone into ones a desktop can open; an app address needs the
 * configured store page, and without it the result is empty.
 */
#include "client/services/OutsideAddress.h"
#include "client/base/Settings.h"
#include "engine/core/Json.h"

#include <gtest/gtest.h>

namespace
{

using Client::OutsideAddress;
using Client::Settings;

TEST(OutsideAddresses, AreWhatADesktopOpens)
{
    using Engine::Json;
    const std::string app = "market://details?id=a.game";
    Settings::Use({});
    EXPECT_EQ(OutsideAddress::Translate(app), "");
    Settings::Use(
        Json::Object({{"application", Json::Object({{"storePage", "https://store.example/?id="}})}}));
    // The id is appended to the prefix, so "a.game" lands right behind "?id=".
    EXPECT_EQ(OutsideAddress::Translate(app), "https://store.example/?id=a.game");
    Settings::Use({});
    EXPECT_EQ(OutsideAddress::Translate("https://game.example/news?a=b"), "https://game.example/news?a=b");
    EXPECT_EQ(OutsideAddress::Translate("mailto://help@game.example"), "mailto:help@game.example");
}

} // namespace
