#pragma once

#include "engine/core/Value.h"

namespace Client
{

/// The crash-report service as a platform offers it.
class CrashReporter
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
    using LogCallback =
        std::function<void(const std::string& message, const std::string& stackTrace, int logType)>;
    using Notes = std::vector<std::pair<std::string, std::string>>;
    using Extras = std::function<Notes()>;

    virtual ~CrashReporter() = default;

    virtual std::string PluginVersion() const = 0;
    virtual bool IsInitialized() const = 0;
    virtual bool AutoQuitApplicationAfterReport() const = 0;
    virtual void ConfigCrashReporter(int type, int logLevel) = 0;
    virtual void InitWithAppId(const std::string& appId) = 0;
    virtual void EnableExceptionHandler() = 0;
    virtual int RegisterLogCallback(LogCallback callback) = 0; // what takes it back
    virtual void UnregisterLogCallback(int token) = 0;
    virtual void SetLogCallbackExtrasHandler(Extras handler) = 0;
    virtual void ReportException(const std::string& name, const std::string& message,
                                 const std::string& stackTrace) = 0;
    virtual void SetUserId(const std::string& userId) = 0;
    virtual void SetScene(int sceneId) = 0;
    virtual void AddSceneData(const std::string& key, const std::string& value) = 0;
    virtual void ConfigDebugMode(bool enable) = 0;
    virtual void ConfigAutoQuitApplication(bool autoQuit) = 0;
    virtual void ConfigAutoReportLogLevel(Severity level) = 0;
    virtual void ConfigDefault(const std::string& channel, const std::string& version,
                               const std::string& user, int64_t delay) = 0;
    virtual void DebugLog(const std::string& tag, const std::string& text) = 0;
    virtual void PrintLog(Severity level, const std::string& text) = 0;
};

/// Stands between the client and whichever service there is: LMCrashReportController::Get().SetUserId("42").
/// Without one that was set, reports become files in the data folder.
class LMCrashReportController
{
public:
    static CrashReporter& Get();
    /// Null brings the files back.
    static void Use(CrashReporter* service);
};

} // namespace Client
