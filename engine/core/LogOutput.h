#pragma once

namespace Engine
{

/// Where the log's lines go: to standard error, or in its place to whoever takes them, on the thread that
/// logs.
struct LogOutput
{
    using Taker = void (*)(std::string_view line);
    static void Set(Taker taker); // null: standard error again
};

} // namespace Engine
