/*
 * Keeps the crash reports of the whole program in one shared Reporter behind static methods.
 * ReportException() is where reports are written, whether called directly or by ReportLine() for
 * log errors once EnableExceptionHandler() has run; it adds the notes and extras, writes a file
 * and lets DeleteOldest() trim the folder. Crash signals go another way: they are given the folder
 * and the current notes ahead of time. Callbacks registered for the log are told of its lines
 * independently of any report.
 */
#include "client/services/LMCrashReportController.h"
#include "engine/core/Clock.h"
#include "engine/core/Event.h"
#include "engine/core/Json.h"
#include "engine/core/LogErrors.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"
#include "engine/device/CrashSignals.h"
#include "engine/io/Files.h"
#include "engine/scene/World.h"

namespace Client
{

using Engine::Json;
using Engine::Log;

namespace
{

using Severity = LMCrashReportController::Severity;
using Notes = LMCrashReportController::Notes;

struct Reporter
{
    // Recursive, because ReportException() holds it while the extras handler runs and files are
    // written. If either adds a note or logs an error on the same thread, the call comes back here
    // and would otherwise lock up.
    std::recursive_mutex mutex; // errors are logged by every thread
    Notes notes;
    std::function<Notes()> getExtras;
    Engine::Event<const std::string&, const std::string&, int> callbacks;
    Severity reported = Severity::LogException;
    bool isInitialized = false;
    bool isReportingLog = false;
    bool isTellingLog = false;
    std::map<std::string, size_t> written; // of each kind, in this run
    bool isQuitting = false;
    bool isPrinting = false;
};
Reporter& reporter = *new Reporter(); // for good: the log still speaks while the program ends

Severity SeverityOf(Log::Severity severity)
{
    // The position is the log's severity number, so both orders must stay in step; at() throws for
    // a number beyond the last.
    constexpr std::array severities{Severity::LogInfo, Severity::LogWarning, Severity::LogError,
                                    Severity::LogException};
    return severities.at(static_cast<size_t>(severity));
}

void TellCallbacks(const Log::Line& line)
{
    reporter.callbacks.CallEach("log callback", line.message, line.stack, static_cast<int>(line.severity));
}

void ReportLine(const Log::Line& line)
{
    // At the level LogError both errors and exceptions pass; at the default, LogException, errors
    // do not.
    if (SeverityOf(line.severity) >= reporter.reported)
    {
        LMCrashReportController::ReportException("log", line.message, line.stack);
    }
}

/// Reports that differ only in numbers are of one kind.
std::string KindOf(const std::string& name, const std::string& message)
{
    std::string text = name + ": " + message;
    // "player 12 left" and "player 7 left" both become "player  left" and so count as one kind.
    std::erase_if(text, [](char letter) { return letter >= '0' && letter <= '9'; });
    // At most six digits and no "_", which the other KindOf() relies on. Different texts can fall
    // on the same number and are then treated as one kind.
    return Engine::Concat(static_cast<int>(std::hash<std::string>()(text) % 1000000));
}

std::string KindOf(const std::filesystem::path& report)
{
    // Reads back what ReportException() put last in the name: "500_1001_4242.json" gives "4242". A
    // name without "_" is taken whole, since npos + 1 is 0.
    const std::string name = report.stem().string();
    return name.substr(name.rfind('_') + 1);
}

// Used twice: as the limit for files in the folder, and for reports of one kind written in one
// run.
constexpr size_t Kept = 20; // reports

/// An error that comes all the time must not push out the others: of its kind the oldest goes first.
void DeleteOldest()
{
    auto files = Engine::Files::FilesIn(LMCrashReportController::GetFolder()); // by name, so by time
    while (files.size() > Kept)
    {
        // The count includes the file itself, so more than 1 means another of its kind is there.
        // As the list runs by time, the first hit is the oldest of its kind. With kinds A, B, C, B
        // the first B goes, and A stays although it is older.
        const auto hasLater = [&files](const std::filesystem::path& file) {
            return std::ranges::count(files, KindOf(file), [](const auto& other) { return KindOf(other); }) >
                   1;
        };
        const auto found = std::ranges::find_if(files, hasLater);
        // When each kind is there just once, the oldest file of all goes.
        const auto oldest = found != files.end() ? found : files.begin();
        Engine::Files::Delete(*oldest);
        // The list shrinks even if the file could not be deleted, so the loop ends in any case.
        files.erase(oldest);
    }
}

Json ToJson(const Notes& notes)
{
    Json json = Json::Object();
    for (const auto& [key, value] : notes)
    {
        json.Set(key, value);
    }
    return json;
}

} // namespace

std::filesystem::path LMCrashReportController::GetFolder()
{
    return Engine::Application::persistentFolder / "CrashReports";
}

bool LMCrashReportController::IsInitialized()
{
    return reporter.isInitialized;
}

bool LMCrashReportController::AutoQuitApplicationAfterReport()
{
    return reporter.isQuitting;
}

void LMCrashReportController::ConfigCrashReporter(int, int logLevel)
{
    // The number counts from 0 in the order of Severity: 5 is LogError, 6 is LogException.
    reporter.reported = static_cast<Severity>(logLevel);
}

void LMCrashReportController::InitWithAppId(const std::string&)
{
    reporter.isInitialized = true;
}

void LMCrashReportController::EnableExceptionHandler()
{
    Engine::CrashSignals::Take(GetFolder());
    // A repeated call hands over the folder again but adds no second listener, which would report
    // each error twice.
    if (!std::exchange(reporter.isReportingLog, true))
    {
        Engine::LogErrors::OnError(&ReportLine);
    }
}

void LMCrashReportController::RegisterLogCallback(const LogCallback& callback)
{
    reporter.callbacks.Add(callback);
    // One notice at the log serves all callbacks. It is set with the first of them and stays when
    // they are removed.
    if (!std::exchange(reporter.isTellingLog, true))
    {
        Log::OnLine(&TellCallbacks);
    }
}

void LMCrashReportController::UnregisterLogCallback(const LogCallback& callback)
{
    reporter.callbacks.Remove(callback);
}

void LMCrashReportController::SetLogCallbackExtrasHandler(std::function<Notes()> handler)
{
    const std::lock_guard lock(reporter.mutex);
    reporter.getExtras = std::move(handler);
}

void LMCrashReportController::ReportException(const std::exception& exception, const std::string& message)
{
    ReportException(exception.what(), message, {});
}

void LMCrashReportController::ReportException(const std::string& name, const std::string& message,
                                              const std::string& stackTrace)
{
    const std::lock_guard lock(reporter.mutex);
    const std::string kind = KindOf(name, message);
    // Counts on even when nothing is written: the 21st report of a kind in this run leaves no
    // file, which spares the disk when an error repeats without end.
    if (++reporter.written[kind] <= Kept)
    {
        Json report = Json::Object({{"name", name}, {"message", message}, {"stack", stackTrace}});
        // The list holds copies made in order, the notes before the handler is called. A note that
        // the handler itself adds therefore appears only in the next report.
        for (const Notes& notes : {reporter.notes, reporter.getExtras ? reporter.getExtras() : Notes()})
        {
            for (const auto& [key, value] : notes)
            {
                report.Set(key, value);
            }
        }
        // Runs from 1001 to 1999, then 1000, always four digits, so names with the same time sort
        // by order of writing. The kind has to stay last in the name for KindOf().
        static int count = 0;
        const int64_t now = Engine::ToLong(Engine::Clock::Wall());
        (void)Engine::Files::Write(GetFolder() /
                                       Engine::Concat(now, "_", 1000 + ++count % 1000, "_", kind, ".json"),
                                   report.Write(true));
        DeleteOldest();
    }
    // Outside the limit above: a report that is no longer written still ends the program.
    if (reporter.isQuitting)
    {
        Engine::World::Quit(1);
    }
}

void LMCrashReportController::SetUserId(const std::string& userId)
{
    AddSceneData("user", userId);
}

void LMCrashReportController::SetScene(int sceneId)
{
    AddSceneData("scene", Engine::ToText(sceneId));
}

void LMCrashReportController::AddSceneData(const std::string& key, const std::string& value)
{
    const std::lock_guard lock(reporter.mutex);
    // Setting a key again replaces its note, so a new scene does not pile up beside the old one.
    std::erase_if(reporter.notes, [&key](const auto& note) { return note.first == key; });
    reporter.notes.emplace_back(key, value);
    // Passed on with each change, so that the notes are already there when a crash comes. The
    // outer braces are cut off: {"user":"5"} becomes "user":"5". At least one note exists here, so
    // there is always something between them.
    const std::string members = ToJson(reporter.notes).Write();
    Engine::CrashSignals::Describe(std::string_view(members).substr(1, members.size() - 2));
}

void LMCrashReportController::ConfigDebugMode(bool enable)
{
    reporter.isPrinting = enable;
}

void LMCrashReportController::ConfigAutoQuitApplication(bool autoQuit)
{
    reporter.isQuitting = autoQuit;
}

void LMCrashReportController::ConfigAutoReportLogLevel(Severity level)
{
    reporter.reported = level;
}

void LMCrashReportController::ConfigDefault(const std::string& channel, const std::string& version,
                                            const std::string& user, int64_t)
{
    // Each of the three is passed on to the crash signals by itself; the delay is not used.
    AddSceneData("channel", channel);
    AddSceneData("version", version);
    SetUserId(user);
}

void LMCrashReportController::DebugLog(const std::string& tag, const std::string& text)
{
    PrintLog(Severity::LogDebug, tag + ": " + text);
}

void LMCrashReportController::PrintLog(Severity level, const std::string& text)
{
    if (reporter.isPrinting)
    {
        // Only two severities come out: LogError and LogException as errors, anything lower,
        // warnings and asserts included, as information.
        Log::Write(level >= Severity::LogError ? Log::Severity::Error : Log::Severity::Info, text);
    }
}

} // namespace Client
