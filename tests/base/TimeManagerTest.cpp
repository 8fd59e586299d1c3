/*
 * Checks the time manager and the date type on a clock that the tests move by hand, starting at
 * 1700000000 seconds. The manager goes on from the server's last stamp by the time that has passed
 * since, and falls back to the device's clock as long as there is none. Calendar answers are
 * shifted by the offset that was set for the server.
 */
#include "client/base/TimeManager.h"
#include "client/base/Services.h"
#include "client/net/PlayerIdentity.h"
#include "tests/support/SteppedWorld.h"

namespace
{

class TimeManagerTest : public Testing::SteppedWorld
{
protected:
    TavGamePlay::TimeManager& time = Engine::Node::Create("daemon").Add<TavGamePlay::TimeManager>();
};

TEST_F(TimeManagerTest, TheServersTimeGoesOnFromItsLastStamp)
{
    EXPECT_EQ(time.GetServerTimeStamp(), 1'700'000'000); // the device's, as no stamp has come
    time.SetServerTimeStamp(1000, false);
    Engine::Clock::Advance(2.5);
    // Halves go to the even second: 1002.5 gives 1002, and a second later 1003.5 gives 1004.
    EXPECT_EQ(time.GetServerTimeStamp(), 1002);
    Engine::Clock::Advance(1);
    EXPECT_EQ(time.GetServerTimeStamp(), 1004);
    // The stamp was set with false, so the time of entering the game stays untouched.
    EXPECT_EQ(time.EnterGameTimeStap, 0);
    // The device's time is cut and not rounded: 3.5 seconds on, it shows 3.
    EXPECT_EQ(time.GetLocalTimeStamp(), 1'700'000'003); // the device's, for what it signs
    EXPECT_EQ(Client::PlayerIdentity::GetTimeStap(), "1700000003");
    // Too large for a 32-bit number. The wide getter returns it, and the narrow one throws instead
    // of wrapping round.
    time.SetServerTimeStamp(5'000'000'000, true);
    EXPECT_EQ(time.GetServerTime(), 5'000'000'000);
    EXPECT_THROW(time.GetServerTimeStamp(), std::overflow_error);
}

TEST_F(TimeManagerTest, TheCalendarIsTheServers)
{
    // With a flag the stamp is read as milliseconds, with a format as seconds. Both name the day
    // after the epoch.
    EXPECT_EQ(time.FormatTimeStamp(86'400'000, false), "1970-1-2");
    EXPECT_EQ(time.FormatTimeStamp(86'400, "yyyy-M-d"), "1970-1-2");
    time.SetServerTimeStamp(1'700'000'000, false); // 22:13:20 UTC
    // Eight hours in seconds: 22:13:20 on the 14th becomes 06:13:20 on the 15th.
    time.SetGmtOffset(28800);
    EXPECT_EQ(time.GetDayOfHour(), 6);
    EXPECT_EQ(time.GetFormatDay(), 20231115);
    EXPECT_EQ(time.GetDayOfWeek(), 3);
    EXPECT_EQ(time.GetDayOfMonth(), 15);
    EXPECT_EQ(time.GetMonth(), 11);
    EXPECT_EQ(time.GetDaysInMonth(2), 28);
    EXPECT_THROW(time.GetDaysInMonth(13), std::out_of_range);
    EXPECT_EQ(time.FormatTimeStamp(1'700'000'000'000, true), "2023-11-15 06:13:20");
    EXPECT_EQ(time.FormatTimeStamp(1'700'000'000, "MM/dd h:mm tt"), "11/15 6:13 AM");
    EXPECT_EQ(time.FormatTimeStamp(1'700'000'000, "ddd, d MMM"), "Wed, 15 Nov");
    // The letters t and h mean something in a format, so they need a backslash or quotes to appear
    // as they are.
    EXPECT_EQ(time.FormatTimeStamp(1'700'000'000, "dddd 'the' dd\\t\\h 'of' MMMM"),
              "Wednesday the 15th of November");
    EXPECT_EQ(time.FormatTimeStamp(1'700'000'000, "H \"o'clock\" 'd"), "6 o'clock d"); // no end
    // Hour 24 is the coming midnight by the server's offset, 16:00 UTC. Hour 0 with one day added
    // is the same moment.
    const int midnight = time.GetTimeStampWithPointBaseOnToday(24, 0);
    EXPECT_EQ(midnight, 1'700'064'000);
    EXPECT_EQ(time.GetTimeStampWithPointBaseOnToday(0, 1), midnight);
    EXPECT_EQ(time.GetTimeStampWithPointBaseOnTimeStamp(-1, midnight), midnight - 3600);
    EXPECT_THROW(time.FormatTimeStamp(std::numeric_limits<int64_t>::max() / 2, "y"), std::out_of_range);
}

TEST_F(TimeManagerTest, DateTextsAreReadOrRefused)
{
    using Client::DateTime;
    // Dates take dashes or slashes and single digits. A missing time is midnight, and missing
    // seconds are 0.
    const std::map<std::string, std::string> read = {{"2023-1-5", "2023-01-05 00:00:00"},
                                                     {"2023/01/05 7:30", "2023-01-05 07:30:00"},
                                                     {"2024-02-29T23:59:59", "2024-02-29 23:59:59"}};
    for (const auto& [text, date] : read)
    {
        const auto parsed = DateTime::Parse(text);
        ASSERT_TRUE(parsed) << text;
        EXPECT_EQ(parsed->Format("yyyy-MM-dd HH:mm:ss"), date);
    }
    // The first second that can be shown; one earlier is refused.
    EXPECT_EQ(DateTime::At(-62'135'596'800).Format("yyyy-MM-dd HH:mm:ss"), "0001-01-01 00:00:00");
    EXPECT_THROW(DateTime::At(-62'135'596'801), std::out_of_range);
    // Among them a 29th of February in a common year, hour 24, two kinds of separator in one date
    // and a year too large for an int.
    for (const char* text :
         {"", "soon", "2023", "2023-02-29", "2023-1-1 24:00", "2023-1-", "-1-1", "1-1/1", "99999999999-1-1"})
    {
        EXPECT_FALSE(DateTime::Parse(text)) << text;
    }
    EXPECT_THROW(TavGamePlay::TimeManager::DateConvertTimeStamp("soon"), std::invalid_argument);
}

} // namespace
