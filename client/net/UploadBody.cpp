#include "client/net/UploadBody.h"
#include "engine/core/Clock.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"

#include <charconv>

namespace Client
{

namespace
{

/// A name must not end the header that it stands in.
std::string Escape(std::string_view name)
{
    return Engine::Replace(Engine::Replace(Engine::Replace(name, "\"", "%22"), "\r", "%0D"), "\n", "%0A");
}

} // namespace

std::string UploadBody::MakeBoundary()
{
    // Local time in units of 100 ns since the first day of year 1.
    constexpr int64_t epoch = 62'135'596'800;
    const double now = Engine::Clock::Wall();
    const int64_t ticks =
        (epoch + Engine::Clock::LocalOffset(now)) * 10'000'000 + Engine::ToLong(now * 10'000'000);
    std::array<char, 16> digits;
    const auto end = std::to_chars(digits.begin(), digits.end(), ticks, 16).ptr;
    return std::string(15, '-') + std::string(digits.begin(), end);
}

std::string UploadBody::Make(const std::string& boundary, const std::string& fileKeyName,
                             const std::string& filePath, std::string_view file, const Fields& fields)
{
    std::string body = Engine::Concat("--", boundary, "\r\nContent-Disposition: form-data; name=\"",
                                      Escape(fileKeyName), "\"; filename=\"", Escape(filePath),
                                      "\"\r\nContent-Type: application/octet-stream\r\n\r\n");
    body += file;
    for (const auto& [name, value] : fields)
    {
        // Every value but the last gains a line break from this; the server takes it off.
        body += Engine::Concat("\r\n--", boundary, "\r\nContent-Disposition: form-data; name=\"",
                               Escape(name), "\"\r\n\r\n", value, "\r\n");
    }
    return body + (fields.empty() ? "\r\n--" : "--") + boundary + "--\r\n";
}

} // namespace Client
