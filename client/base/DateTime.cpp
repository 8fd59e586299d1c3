/*
 * Converts seconds since the start of 1970 to calendar fields and back, and those fields to and
 * from text. std::chrono does the calendar arithmetic, while hours, minutes and seconds are split
 * off and added by hand. Parse sends its fields through ToSeconds and At, because At is what works
 * out the weekday. Format uses month and weekday as table indexes without a check, so they must be
 * in range before it is called.
 */
#include "client/base/DateTime.h"
#include "engine/core/Text.h"

namespace Client
{

namespace
{

using Days = std::chrono::sys_days;

constexpr int64_t SecondsADay = 86400;
// The accepted range is half open: this second is still valid, EndSecond is the first that is not.
constexpr int64_t FirstSecond = Days(std::chrono::year(1) / 1 / 1).time_since_epoch().count() * SecondsADay;
constexpr int64_t EndSecond = Days(std::chrono::year(10000) / 1 / 1).time_since_epoch().count() * SecondsADay;

// Checks nothing itself: 30 February can be built here, and Parse then asks ok() about it.
std::chrono::year_month_day ToDate(int year, int month, int day)
{
    return {std::chrono::year(year), std::chrono::month(static_cast<unsigned>(month)),
            std::chrono::day(static_cast<unsigned>(day))};
}

constexpr std::string_view DayNames[] = {"Sunday",   "Monday", "Tuesday", "Wednesday",
                                         "Thursday", "Friday", "Saturday"};
constexpr std::string_view MonthNames[] = {"January",   "February", "March",    "April",
                                           "May",       "June",     "July",     "August",
                                           "September", "October",  "November", "December"};

// Pads with zeros but never cuts: 5 at width 2 gives "05", 2023 at width 3 stays "2023".
std::string Digits(int value, size_t width)
{
    std::string text = std::to_string(value);
    return text.size() < width ? std::string(width - text.size(), '0') + text : text;
}

/// "Mon" for three letters, "Monday" for more.
std::string_view Name(std::string_view name, size_t width)
{
    return width == 3 ? name.substr(0, 3) : name;
}

/// What stands between two quotes, with `start` at the first; a backslash takes away any letter's meaning.
/// Moves `start` behind it.
std::string TakeQuoted(std::string_view pattern, size_t& start)
{
    const char quote = pattern[start++];
    std::string text;
    for (; start < pattern.size() && pattern[start] != quote; ++start)
    {
        // Skipping the backslash lets a quote stand inside the text. One that ends the pattern has
        // no letter behind it and is kept.
        start += pattern[start] == '\\' && start + 1 < pattern.size() ? 1 : 0;
        text += pattern[start];
    }
    // Without a closing quote this lands one past the pattern's size, which also ends the loop in
    // Format.
    ++start;
    return text;
}

} // namespace

DateTime DateTime::At(int64_t seconds)
{
    if (seconds < FirstSecond || seconds >= EndSecond)
    {
        throw std::out_of_range(Engine::Concat(seconds, " seconds are outside the calendar"));
    }
    // Rounds down, not towards zero, so ofDay is never negative: -1 falls on day -1 with 86399
    // seconds left, 1969-12-31 23:59:59.
    const auto days =
        std::chrono::floor<std::chrono::days>(std::chrono::sys_seconds(std::chrono::seconds(seconds)));
    const std::chrono::year_month_day date(days);
    const int ofDay = static_cast<int>(seconds - days.time_since_epoch().count() * SecondsADay);
    return {int(date.year()),
            static_cast<int>(unsigned(date.month())),
            static_cast<int>(unsigned(date.day())),
            ofDay / 3600,
            ofDay / 60 % 60,
            ofDay % 60,
            static_cast<int>(std::chrono::weekday(days).c_encoding())};
}

// The weekday plays no part, so it need not be set.
int64_t DateTime::ToSeconds() const
{
    return Days(ToDate(year, month, day)).time_since_epoch().count() * SecondsADay + hour * 3600 +
           minute * 60 + second;
}

std::string DateTime::Format(std::string_view pattern) const
{
    std::string text;
    for (size_t i = 0; i < pattern.size();)
    {
        const char letter = pattern[i];
        if (letter == '\'' || letter == '"')
        {
            text += TakeQuoted(pattern, i);
            continue;
        }
        if (letter == '\\')
        {
            text += pattern.substr(i + 1, 1);
            i += 2;
            continue;
        }
        // A run of the same letter is one field, and its length picks the form.
        const size_t end = std::min(pattern.find_first_not_of(letter, i), pattern.size());
        const size_t width = end - i;
        switch (letter)
        {
        case 'y':
            // For 2005, "y" gives "5", "yy" gives "05" and "yyyy" gives "2005".
            text += width > 2 ? Digits(year, width) : Digits(year % 100, width);
            break;
        case 'M':
            text += width > 2 ? std::string(Name(MonthNames[month - 1], width)) : Digits(month, width);
            break;
        case 'd':
            text += width > 2 ? std::string(Name(DayNames[weekday], width)) : Digits(day, width);
            break;
        case 'H':
            text += Digits(hour, width);
            break;
        case 'h':
            // Midnight and noon both show 12: (0 + 11) % 12 + 1 = 12, while 13 gives 1.
            text += Digits((hour + 11) % 12 + 1, width);
            break;
        case 'm':
            text += Digits(minute, width);
            break;
        case 's':
            text += Digits(second, width);
            break;
        case 't':
            text += std::string_view(hour < 12 ? "AM" : "PM").substr(0, width);
            break;
        default:
            text += pattern.substr(i, width);
        }
        i = end;
    }
    return text;
}

std::optional<DateTime> DateTime::Parse(std::string_view text)
{
    std::vector<int> numbers;
    std::string separators;
    for (const char letter : Engine::Trim(text))
    {
        const bool isDigit = letter >= '0' && letter <= '9';
        // True at the start and after a separator, where only a digit may follow; this refuses two
        // separators in a row.
        const bool isNew = numbers.size() == separators.size();
        if (isDigit && isNew)
        {
            numbers.push_back(letter - '0');
        }
        else if (isDigit && numbers.back() < 1000)
        {
            // A number that has reached 1000 takes no further digit, so none can pass 9999 or
            // overflow.
            numbers.back() = numbers.back() * 10 + letter - '0';
        }
        else if (!isDigit && !isNew)
        {
            separators += letter;
        }
        else
        {
            return std::nullopt;
        }
    }
    // The separators in order give away the layout: "2023/01/05 7:30" leaves "// :". Hours without
    // minutes have no form.
    static const std::set<std::string> forms = {
        "--", "//", "..", "-- :", "// :", ".. :", "--T:", "-- ::", "// ::", ".. ::", "--T::"};
    if (numbers.size() != separators.size() + 1 || !forms.contains(separators))
    {
        return std::nullopt;
    }
    // Parts that were not given become 0, so a bare date means midnight.
    numbers.resize(6);
    if (!ToDate(numbers[0], numbers[1], numbers[2]).ok() || numbers[0] < 1 || numbers[3] > 23 ||
        numbers[4] > 59 || numbers[5] > 59)
    {
        return std::nullopt;
    }
    // Still carries the default weekday. Its year is 1 to 9999, so At does not throw.
    const DateTime given{numbers[0], numbers[1], numbers[2], numbers[3], numbers[4], numbers[5]};
    return At(given.ToSeconds()); // with its weekday
}

int DateTime::GetDaysInMonth(int year, int month)
{
    if (month < 1 || month > 12)
    {
        throw std::out_of_range(Engine::Concat("there is no month ", month));
    }
    // The year matters for February: 2024 gives 29, 2023 gives 28.
    const std::chrono::year_month_day_last last =
        ToDate(year, month, 1).year() / ToDate(year, month, 1).month() / std::chrono::last;
    return static_cast<int>(unsigned(last.day()));
}

} // namespace Client
