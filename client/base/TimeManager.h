#pragma once

#include "client/base/DateTime.h"
#include "engine/scene/Component.h"

namespace TavGamePlay
{

/// The server's clock: the last time stamp that it sent plus the time since then. The calendar is that of the
/// server's zone, so that days begin for everybody at once. All stamps are seconds since 1970, UTC.
class TimeManager : public Engine::Component
{
public:
    void SetGmtOffset(int offset);
    void SetServerTimeStamp(int64_t timeStamp, bool isEnterGameTs);

    /// For sums within the client; the named stamps below are what scripts and the server know, 32 bits wide.
    int64_t GetServerTime() const;
    int GetServerTimeStamp() const;
    /// The device's own clock.
    static int GetLocalTimeStamp();

    /// Milliseconds here, seconds in the other.
    std::string FormatTimeStamp(int64_t milliseconds, bool isFullTime) const;
    std::string FormatTimeStamp(int64_t seconds, std::string_view format) const;
    std::string FormatTimeStamp(int64_t seconds, const char* format) const // or a literal would become a bool
    {
        return FormatTimeStamp(seconds, std::string_view(format));
    }
    /// A date text in the device's zone.
    static int64_t DateConvertTimeStamp(std::string_view date);

    int GetDayOfHour() const { return GetToday().hour; }
    int GetDayOfWeek() const { return GetToday().weekday; }
    int GetDayOfMonth() const { return GetToday().day; }
    int GetMonth() const { return GetToday().month; }
    int GetFormatDay() const; // 20231115
    int GetDaysInMonth(int month) const;

    /// When it is `hour` o'clock on the server's today, or so many days later; `hour` may lie outside the
    /// day.
    int GetTimeStampWithPointBaseOnToday(int hour, int addDay) const;
    int GetTimeStampWithPointBaseOnTimeStamp(int hour, int64_t stamp) const;

    int GMTOffset = 0;
    int64_t EnterGameTimeStap = 0;

private:
    void OnCreated() override;

    Client::DateTime GetToday() const;
    int64_t GetPoint(int64_t day, int hour) const;

    int64_t zoneOffset = 0;
    int64_t latestServerTimeStamp = 0;
    double latestSystemTime = 0; // of a clock that the device's user cannot set
};

} // namespace TavGamePlay
