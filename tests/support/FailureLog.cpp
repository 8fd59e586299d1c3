/*
 * Keeps the newest log lines in memory and writes them to stderr when a test fails or the process
 * crashes. The listener takes over the log output and empties the buffer as each test starts, so
 * that what is shown belongs to that test. Log output, listener and crash handlers share the one
 * buffer, under one mutex.
 */
#include "tests/support/FailureLog.h"
#include "engine/core/LogOutput.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <gtest/gtest.h>

/// Of the sanitizers, where the program has them.
extern "C" __attribute__((weak)) void __sanitizer_set_death_callback(void (*callback)());

namespace Testing
{

namespace
{

constexpr size_t MostLines = 30;
constexpr size_t LongestLine = 300;

// Never destroyed: threads may log until the program ends.
std::mutex& mutex = *new std::mutex();
std::deque<std::string>& lines = *new std::deque<std::string>();

void Keep(std::string_view line)
{
    const std::lock_guard lock(mutex);
    if (lines.size() == MostLines)
    {
        lines.pop_front();
    }
    lines.emplace_back(line.substr(0, LongestLine));
    // Counted in bytes: of a line of 301 the first 300 stay. The cut may have taken the line
    // break, and Show adds none, so one is put back.
    if (line.size() > LongestLine)
    {
        lines.back() += "…\n";
    }
}

void Show()
{
    const std::unique_lock lock(mutex, std::try_to_lock); // whoever crashes may hold it
    if (lock && !lines.empty())
    {
        std::fprintf(stderr, "The last lines of its log (all of them with LOG=1):\n");
        for (const std::string& line : lines)
        {
            std::fputs(line.c_str(), stderr);
        }
        // A crash after a failed test then doesn't show the same lines again.
        lines.clear();
    }
}

void ShowAtCrash(int signal)
{
    Show();
    // With the default action back, the second raise lets the process still end by this signal.
    std::signal(signal, SIG_DFL);
    std::raise(signal);
}

class Listener : public testing::EmptyTestEventListener
{
    void OnTestStart(const testing::TestInfo&) override
    {
        Engine::LogOutput::Set(&Keep);
        const std::lock_guard lock(mutex);
        lines.clear();
    }
    void OnTestEnd(const testing::TestInfo& test) override
    {
        if (test.result()->Failed())
        {
            std::fflush(stdout);
            Show();
        }
    }
};

} // namespace

void FailureLog::Install()
{
    if (std::getenv("LOG") != nullptr)
    {
        // Any value counts, even an empty one: without the listener the log output stays as it
        // was.
        return;
    }
    testing::UnitTest::GetInstance()->listeners().Append(new Listener());
    std::signal(SIGABRT, &ShowAtCrash);
    if (__sanitizer_set_death_callback != nullptr)
    {
        __sanitizer_set_death_callback(&Show); // after their own report
        // Leaves the sanitizers' own handlers for the signals below in place.
        return;
    }
    for (const int signal : {SIGSEGV, SIGFPE, SIGBUS, SIGILL})
    {
        std::signal(signal, &ShowAtCrash);
    }
}

} // namespace Testing
