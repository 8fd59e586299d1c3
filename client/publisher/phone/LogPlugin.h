#pragma once

namespace GameOrvani
{

/// The log of the publisher's Android plug-in.
struct LogPlugin
{
    static void log(const std::string& message);
};

} // namespace GameOrvani
