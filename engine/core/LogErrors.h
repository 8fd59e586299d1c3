#pragma once

#include "engine/core/Log.h"

namespace Engine
{

/// For those who must hear of errors whether the log is on or off. On the thread where it happened; what is
/// logged meanwhile gives no notice.
struct LogErrors
{
    static void OnError(std::function<void(const Log::Line&)> notice);
    /// Warnings and errors go to standard error from now on, even while the log is off.
    static void AlwaysPrint();
};

} // namespace Engine
