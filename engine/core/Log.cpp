#include "engine/core/Log.h"
#include "engine/core/Describe.h"
#include "engine/core/Guard.h"
#include "engine/core/LogErrors.h"
#include "engine/core/LogOutput.h"

#include <atomic>
#include <cstdio>
#include <cxxabi.h>

namespace Engine
{

namespace
{

std::atomic<bool> isOn = true;
std::atomic<bool> isKeptOn = false;
std::atomic<bool> areProblemsPrinted = false;
std::atomic<LogOutput::Taker> output = nullptr;

struct Notice
{
    std::function<void(const Log::Line&)> call;
    bool isForErrors; // and only for them
};
struct Notices
{
    std::mutex mutex;
    std::map<int, Notice> byToken;
    int lastToken = 0;

    int Add(Notice notice)
    {
        const std::lock_guard lock(mutex);
        byToken[++lastToken] = std::move(notice);
        return lastToken;
    }
};
Notices& GetNotices()
{
    static auto& notices = *new Notices();
    return notices;
}

void Print(Log::Severity severity, std::string_view message, std::string_view stack)
{
    constexpr const char* names[] = {"info", "warning", "error", "exception"};
    std::string line = std::string("[") + names[static_cast<int>(severity)] + "] ";
    line += message;
    if (!stack.empty())
    {
        line += "\n";
        line += stack;
    }
    line += "\n";
    if (const LogOutput::Taker take = output)
    {
        take(line);
        return;
    }
    std::fwrite(line.data(), 1, line.size(), stderr);
}

} // namespace

void Log::Info(std::string_view message)
{
    Write(Severity::Info, message);
}

void Log::Warning(std::string_view message)
{
    Write(Severity::Warning, message);
}

void Log::Error(std::string_view message)
{
    Write(Severity::Error, message);
}

void Log::Caught(std::string_view where, std::string_view what, std::string_view stack)
{
    const std::string message = std::string(where) + ": " + std::string(what);
    if (!IsOn())
    {
        Print(Severity::Exception, message, stack);
    }
    Write(Severity::Exception, message, stack);
}

void Log::Write(Severity severity, std::string_view message, std::string_view stack)
{
    const bool isPrinted = IsOn();
    const bool isError = severity >= Severity::Error;
    if (isPrinted)
    {
        Print(severity, message, stack);
    }
    else
    {
        if (areProblemsPrinted &&
            (severity == Severity::Warning || severity == Severity::Error)) // exceptions are
        {
            Print(severity, message, stack);
        }
        if (!isError)
        {
            return;
        }
    }

    // Aligned, or some programs do not start: mold 1.10 may end a page between a lone byte and what follows
    // it.
    alignas(16) thread_local bool isNotifying = false;
    if (isNotifying)
    {
        return;
    }
    auto& notices = GetNotices();
    std::vector<std::function<void(const Line&)>> standing;
    {
        const std::lock_guard lock(notices.mutex);
        for (const auto& [token, notice] : notices.byToken)
        {
            if (notice.isForErrors ? isError : isPrinted)
            {
                standing.push_back(notice.call);
            }
        }
    }
    isNotifying = true;
    const Line line{severity, std::string(message), std::string(stack)};
    for (const auto& notice : standing)
    {
        Guard("log notice", [&] { notice(line); });
    }
    isNotifying = false;
}

void Log::SwitchOn(bool on)
{
    isOn = on;
}

bool Log::IsOn()
{
    return isOn || isKeptOn;
}

void Log::KeepOn(bool keep)
{
    isKeptOn = keep;
}

int Log::OnLine(std::function<void(const Line&)> notice)
{
    return GetNotices().Add({std::move(notice), false});
}

void LogErrors::OnError(std::function<void(const Log::Line&)> notice)
{
    GetNotices().Add({std::move(notice), true});
}

void LogErrors::AlwaysPrint()
{
    areProblemsPrinted = true;
}

void LogOutput::Set(Taker taker)
{
    output = taker;
}

void Log::RemoveNotice(int token)
{
    auto& notices = GetNotices();
    const std::lock_guard lock(notices.mutex);
    notices.byToken.erase(token);
}

void LogCurrentException(std::string_view where)
{
    try
    {
        throw;
    }
    catch (const TracedError& error)
    {
        Log::Caught(where, error.what(), error.GetStack());
    }
    catch (const std::exception& error)
    {
        Log::Caught(where, error.what());
    }
    catch (const abi::__forced_unwind&)
    {
        throw; // a thread being ended
    }
    catch (...)
    {
        Log::Caught(where, "unknown error");
    }
}

} // namespace Engine

DESCRIBE(Engine::Log)
{
    Static("Info", &Self::Info);
    Static("Warning", &Self::Warning);
    Static("Error", &Self::Error);
}
