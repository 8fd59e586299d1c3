/*
 * Keeps a server clock by adding the time elapsed on the device to the last stamp received, and
 * does calendar sums on it. SetServerTimeStamp stores a stamp beside a reading of the elapsed
 * clock, and GetServerTime adds what has passed since. The calendar methods shift the result by
 * zoneOffset before they split it into a date. OnCreated starts from the device's own clock, which
 * stands in until another stamp is set.
 */
#include "client/base/TimeManager.h"
#include "engine/core/Clock.h"
#include "engine/core/Describe.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"

namespace TavGamePlay
{

using Client::DateTime;

namespace
{

// The largest stamp that passes is 2147483647, in January 2038; anything beyond throws instead of
// wrapping to a negative time.
int ToStamp(int64_t seconds)
{
    const auto stamp = Engine::Narrow<int>(seconds);
    if (!stamp)
    {
        throw std::overflow_error(Engine::Concat(seconds, " does not fit a 32-bit time stamp"));
    }
    return *stamp;
}

} // namespace

void TimeManager::OnCreated()
{
    SetServerTimeStamp(GetLocalTimeStamp(), false);
}

void TimeManager::SetGmtOffset(int offset)
{
    // The sums here read only zoneOffset. GMTOffset is the copy that scripts see, so writing to
    // that field alone shifts no date.
    zoneOffset = offset;
    GMTOffset = offset;
}

void TimeManager::SetServerTimeStamp(int64_t timeStamp, bool isEnterGameTs)
{
    latestServerTimeStamp = timeStamp;
    // Must be read together with the stamp, as GetServerTime counts from this moment.
    latestSystemTime = Engine::Clock::Elapsed();
    if (isEnterGameTs)
    {
        EnterGameTimeStap = timeStamp;
    }
}

int64_t TimeManager::GetServerTime() const
{
    // In steps of 100 ns, or the noise of real numbers would decide what half a second rounds to.
    const double elapsed = std::round((Engine::Clock::Elapsed() - latestSystemTime) * 1e7) / 1e7;
    // Halves go to the even neighbour: 2.5 s after a stamp of 1000 gives 1002, 3.5 s gives 1004.
    return latestServerTimeStamp + Engine::ToLong(Engine::RoundHalfEven(elapsed));
}

int TimeManager::GetServerTimeStamp() const
{
    return ToStamp(GetServerTime());
}

int TimeManager::GetLocalTimeStamp()
{
    return ToStamp(Engine::ToLong(Engine::Clock::Wall()));
}

std::string TimeManager::FormatTimeStamp(int64_t milliseconds, bool isFullTime) const
{
    // Division cuts towards zero, so a negative remainder takes one more off: -1500 ms becomes -2
    // s, not -1.
    const int64_t seconds = milliseconds / 1000 - (milliseconds % 1000 < 0 ? 1 : 0);
    return FormatTimeStamp(seconds, isFullTime ? "yyyy-M-d HH:mm:ss" : "yyyy-M-d");
}

std::string TimeManager::FormatTimeStamp(int64_t seconds, std::string_view format) const
{
    return DateTime::At(zoneOffset + seconds).Format(format);
}

int64_t TimeManager::DateConvertTimeStamp(std::string_view date)
{
    const auto parsed = DateTime::Parse(date);
    if (!parsed)
    {
        throw std::invalid_argument(Engine::Concat("\"", date, "\" is no date"));
    }
    // The text's figures taken as if they were UTC; the device's offset comes off below.
    const int64_t local = parsed->ToSeconds();
    const auto offsetAt = [](int64_t time) { return Engine::Clock::LocalOffset(static_cast<double>(time)); };
    // Twice, as the offset is that of the moment itself, not of the local figure.
    return local - offsetAt(local - offsetAt(local));
}

int TimeManager::GetFormatDay() const
{
    const DateTime today = GetToday();
    return today.year * 10000 + today.month * 100 + today.day;
}

int TimeManager::GetDaysInMonth(int month) const
{
    return DateTime::GetDaysInMonth(GetToday().year, month);
}

int TimeManager::GetTimeStampWithPointBaseOnToday(int hour, int addDay) const
{
    // Widened before multiplying, so that a large addDay reaches the check in ToStamp instead of
    // overflowing an int.
    return ToStamp(GetPoint(GetServerTime(), hour) + int64_t(addDay) * 86400);
}

int TimeManager::GetTimeStampWithPointBaseOnTimeStamp(int hour, int64_t stamp) const
{
    return ToStamp(GetPoint(stamp, hour));
}

DateTime TimeManager::GetToday() const
{
    return DateTime::At(zoneOffset + GetServerTime());
}

// Midnight is found in the server's zone, then moved back to UTC. With an offset of 28800, stamp
// 100000 is local 128800, whose day begins at 86400; 5 o'clock is 104400 locally and 75600 in UTC.
int64_t TimeManager::GetPoint(int64_t day, int hour) const
{
    const DateTime date = DateTime::At(zoneOffset + day);
    return DateTime{date.year, date.month, date.day}.ToSeconds() + int64_t(hour) * 3600 - zoneOffset;
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::TimeManager, Engine::Component)
{
    Field("GMTOffset", &Self::GMTOffset);
    Field("EnterGameTimeStap", &Self::EnterGameTimeStap);
    Method("SetGmtOffset", &Self::SetGmtOffset);
    Method("SetServerTimeStamp", &Self::SetServerTimeStamp);
    Method("GetServerTimeStamp", &Self::GetServerTimeStamp);
    Static("GetLocalTimeStamp", &Self::GetLocalTimeStamp);
    // The signature picks one of the overloads that share this name.
    Method<std::string(int64_t, bool) const>("FormatTimeStamp", &Self::FormatTimeStamp);
    Method<std::string(int64_t, std::string_view) const>("FormatTimeStamp", &Self::FormatTimeStamp);
    Static("DateConvertTimeStamp", &Self::DateConvertTimeStamp);
    Method("GetDayOfHour", &Self::GetDayOfHour);
    Method("GetDayOfWeek", &Self::GetDayOfWeek);
    Method("GetDayOfMonth", &Self::GetDayOfMonth);
    Method("GetMonth", &Self::GetMonth);
    Method("GetFormatDay", &Self::GetFormatDay);
    Method("GetDaysInMonth", &Self::GetDaysInMonth);
    Method("GetTimeStampWithPointBaseOnToday", &Self::GetTimeStampWithPointBaseOnToday);
    Method("GetTimeStampWithPointBaseOnTimeStamp", &Self::GetTimeStampWithPointBaseOnTimeStamp);
}
