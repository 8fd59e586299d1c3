/*
 * Writes each reported exception as a JSON file of its own and trims the folder afterwards.
 * Reports come from direct calls of ReportException() or, after EnableExceptionHandler(), from log
 * lines that reach the set level. Notes are gathered beforehand under their keys and go into each
 * report, together with what the extras handler returns at that moment.
 */
#include "client/services/CrashFiles.h"
#include "engine/core/Clock.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"
#include "engine/io/Files.h"
#include "engine/scene/World.h"

namespace Client
{

using Engine::Json;
using Engine::Log;

namespace
{

using Severity = CrashReporter::Severity;

Severity SeverityOf(Log::Severity severity)
{
    // Indexed by the log's own severity number, so the order here must match that enum; a number
    // above 3 makes at() throw.
    constexpr std::array severities{Severity::LogInfo, Severity::LogWarning, Severity::LogError,
                                    Severity::LogException};
    return severities.at(static_cast<size_t>(severity));
}

} // namespace

std::filesystem::path CrashFiles::GetFolder()
{
    return Engine::Application::persistentFolder / "CrashReports";
}

void CrashFiles::EnableExceptionHandler()
{
    // 0 means that no notice is set yet. A second notice would report each error twice.
    if (watch != 0)
    {
        return;
    }
    watch = Log::OnLine(
        [this](const Log::Line& line)
        {
            if (SeverityOf(line.severity) >= reported)
            {
                ReportException("log", line.message, line.stack);
            }
        });
}

int CrashFiles::RegisterLogCallback(LogCallback callback)
{
    // The token returned is what UnregisterLogCallback() needs to remove the notice again.
    return Log::OnLine([callback = std::move(callback)](const Log::Line& line)
                       { callback(line.message, line.stack, static_cast<int>(line.severity)); });
}

void CrashFiles::UnregisterLogCallback(int token)
{
    Log::RemoveNotice(token);
}

void CrashFiles::SetNote(const std::string& key, const std::string& value)
{
    // One note for each key: a new value replaces the old and moves to the end.
    std::erase_if(notes, [&key](const auto& note) { return note.first == key; });
    notes.emplace_back(key, value);
}

void CrashFiles::ConfigDefault(const std::string& channel, const std::string& version,
                               const std::string& user, int64_t)
{
    SetNote("channel", channel);
    SetNote("version", version);
    SetNote("user", user);
}

void CrashFiles::ReportException(const std::string& name, const std::string& message,
                                 const std::string& stackTrace)
{
    constexpr size_t kept = 20;
    Json report = Json::Object({{"name", name}, {"message", message}, {"stack", stackTrace}});
    for (const auto& [key, value] : notes)
    {
        report.Set(key, value);
    }
    for (const auto& [key, value] : extras ? extras() : Notes())
    {
        report.Set(key, value);
    }
    // Goes into the file name as four digits, so that reports with the same time still sort in
    // order: the first gets 1001, the 999th 1999, the 1000th 1000.
    static int count = 0;
    const int64_t now = Engine::ToLong(Engine::Clock::Wall());
    (void)Engine::Files::Write(GetFolder() / Engine::Concat(now, "_", 1000 + ++count % 1000, ".json"),
                               report.Write(true));
    const auto files = Engine::Files::FilesIn(GetFolder()); // by name, so the oldest come first
    // Adding on the left avoids an unsigned size minus 20 that would wrap in a short list. With 22
    // files, 0 and 1 go; with 20, none.
    for (size_t i = 0; i + kept < files.size(); ++i)
    {
        Engine::Files::Delete(files[i]);
    }
    // Comes last, so that the report is written before the program is told to end.
    if (isQuitting)
    {
        Engine::World::Quit(1);
    }
}

void CrashFiles::PrintLog(Severity level, const std::string& text)
{
    if (isPrinting)
    {
        Log::Write(level >= Severity::LogError ? Log::Severity::Error : Log::Severity::Info, text);
    }
}

} // namespace Client
