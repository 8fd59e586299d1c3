#pragma once

#include "engine/core/Delegate.h"

namespace Client
{

/// Crash reports. No service is there to send them to, so they are kept: one JSON file each, below
/// "CrashReports" in the data folder, the latest twenty.
class LMCrashReportController
{
public:
    enum class Severity
    {
        Log,
        LogDebug,
        LogInfo,
        LogWarning,
        LogAssert,
        LogError,
        LogException
    };
    /// With the message, where it came from, and the log's own severity.
    using LogCallback = Engine::Delegate<void(const std::string&, const std::string&, int)>;
    using Notes = std::vector<std::pair<std::string, std::string>>;

    static std::filesystem::path GetFolder();

    static std::string PluginVersion() { return "files"; }
    static bool IsInitialized();
    static bool AutoQuitApplicationAfterReport();
    static void ConfigCrashReporter(int type, int logLevel);
    static void InitWithAppId(const std::string& appId);
    /// From then on errors of the log that reach the set level are reported by themselves.
    static void EnableExceptionHandler();
    static void RegisterLogCallback(const LogCallback& callback);
    static void UnregisterLogCallback(const LogCallback& callback);
    /// What else goes into each report.
    static void SetLogCallbackExtrasHandler(std::function<Notes()> handler);
    static void ReportException(const std::exception& exception, const std::string& message);
    static void ReportException(const std::string& name, const std::string& message,
                                const std::string& stackTrace);
    static void SetUserId(const std::string& userId);
    static void SetScene(int sceneId);
    static void AddSceneData(const std::string& key, const std::string& value);
    /// Whether DebugLog() and PrintLog() write anything.
    static void ConfigDebugMode(bool enable);
    static void ConfigAutoQuitApplication(bool autoQuit);
    static void ConfigAutoReportLogLevel(Severity level);
    static void ConfigDefault(const std::string& channel, const std::string& version, const std::string& user,
                              int64_t delay);
    static void DebugLog(const std::string& tag, const std::string& text);
    static void PrintLog(Severity level, const std::string& text);
};

} // namespace Client
