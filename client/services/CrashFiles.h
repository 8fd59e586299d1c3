#pragma once

#include "client/services/LMCrashReportController.h"
#include "engine/core/Numbers.h"

namespace Client
{

/// Keeps crash reports where there is no service to send them to: one JSON file each, below "CrashReports" in
/// the data folder, the latest twenty.
class CrashFiles : public CrashReporter
{
public:
    static std::filesystem::path GetFolder();

    std::string PluginVersion() const override { return "files"; }
    bool IsInitialized() const override { return isInitialized; }
    bool AutoQuitApplicationAfterReport() const override { return isQuitting; }
    void ConfigCrashReporter(int, int logLevel) override { reported = static_cast<Severity>(logLevel); }
    void InitWithAppId(const std::string&) override { isInitialized = true; }
    /// From then on errors of the log that reach the set level are reported by themselves.
    void EnableExceptionHandler() override;
    int RegisterLogCallback(LogCallback callback) override;
    void UnregisterLogCallback(int token) override;
    void SetLogCallbackExtrasHandler(Extras handler) override { extras = std::move(handler); }
    void ReportException(const std::string& name, const std::string& message,
                         const std::string& stackTrace) override;
    void SetUserId(const std::string& userId) override { SetNote("user", userId); }
    void SetScene(int sceneId) override { SetNote("scene", Engine::ToText(sceneId)); }
    void AddSceneData(const std::string& key, const std::string& value) override { SetNote(key, value); }
    void ConfigDebugMode(bool enable) override { isPrinting = enable; }
    void ConfigAutoQuitApplication(bool autoQuit) override { isQuitting = autoQuit; }
    void ConfigAutoReportLogLevel(Severity level) override { reported = level; }
    void ConfigDefault(const std::string& channel, const std::string& version, const std::string& user,
                       int64_t delay) override;
    void DebugLog(const std::string& tag, const std::string& text) override
    {
        PrintLog(Severity::LogDebug, tag + ": " + text);
    }
    void PrintLog(Severity level, const std::string& text) override;

private:
    void SetNote(const std::string& key, const std::string& value);

    Notes notes;
    Extras extras;
    Severity reported = Severity::LogException;
    bool isInitialized = false;
    int watch = 0; // the log's notice
    bool isQuitting = false;
    bool isPrinting = false;
};

} // namespace Client
