#pragma once

#include <cstdlib>
#include <ctime>
#include <optional>
#include <string>

namespace Testing
{

/// The device is in another time zone, as TZ names it ("Etc/GMT-2" is two hours east of Greenwich), for as
/// long as this lives.
class TimeZone
{
public:
    explicit TimeZone(const char* name)
    {
        if (const char* zone = getenv("TZ"))
        {
            former = zone;
        }
        Set(name);
    }
    ~TimeZone() { Set(former ? former->c_str() : nullptr); }
    TimeZone(const TimeZone&) = delete;
    TimeZone& operator=(const TimeZone&) = delete;

private:
    std::optional<std::string> former;

    static void Set(const char* name)
    {
        if (name != nullptr)
        {
            setenv("TZ", name, 1);
        }
        else
        {
            unsetenv("TZ");
        }
        tzset();
    }
};

} // namespace Testing
