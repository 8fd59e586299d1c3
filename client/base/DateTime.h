#pragma once

namespace Client
{

/// A calendar date with its time of day, without a zone: the caller adds the zone's offset to the seconds.
struct DateTime
{
    int year = 1970;
    int month = 1;
    int day = 1;
    int hour = 0;
    int minute = 0;
    int second = 0;
    int weekday = 4; // Sunday is 0

    /// `seconds` since the start of 1970. Throws std::out_of_range outside the years 1 to 9999.
    static DateTime At(int64_t seconds);
    int64_t ToSeconds() const;

    /// "yyyy-M-d HH:mm:ss": a doubled letter always gives two digits; "h" with "tt" counts to 12. "ddd d
    /// MMMM" is "Sun 5 March". Letters in quotes, or behind a backslash, stand for themselves.
    std::string Format(std::string_view pattern) const;
    /// Year first ("2023-1-5", "2023/01/05 7:30", "2023-01-05T07:30:00"); nothing for anything else.
    static std::optional<DateTime> Parse(std::string_view text);

    static int GetDaysInMonth(int year, int month);
};

} // namespace Client
