#pragma once

#include <atomic>

namespace Client
{

/// Brings unpacked patches into the workspace: bundles that are newer than the installed ones, maps and
/// scripts, and last the note of what is installed. Cut off anywhere and done again, it ends the same.
class PatchInstall
{
public:
    using Path = std::filesystem::path;
    using Versions = std::map<std::string, int>; // by bundle

    /// On the main thread. The oldest patch comes first.
    explicit PatchInstall(const std::vector<Path>& patches);

    /// Steps that Run() reports: each file that it handles, and each patch's manifest.
    int CountSteps() const { return steps; }
    /// On a worker's thread; false when something cannot be installed, or it was stopped.
    bool Run(const std::function<void()>& step);
    std::atomic<bool> isStopped = false;

    const std::string& GetError() const { return error; }
    /// Names of the script files that were handled, without their ending.
    const std::vector<std::string>& GetScripts() const { return scripts; }
    const std::string& GetLog() const { return log; }

    /// Empty for a missing file; nothing for a damaged one.
    static std::optional<Versions> GetVersionInfo(const Path& path);

private:
    struct Patch
    {
        Path folder;
        Versions bundles; // to install
    };

    bool Plan(Patch& patch, Versions& installed);
    bool MoveBundles(const Patch& patch, const std::function<void()>& step);
    bool MoveLuaDirectory(const Patch& patch, const std::function<void()>& step);
    bool Move(const Path& from, const Path& to);
    bool Fail(std::string reason);
    bool WriteVersions();

    Path workspace;    // of the platform
    Path luaDirectory; // of the data folder
    std::string scriptFolder;
    std::vector<Patch> patches;
    Versions moved;
    int steps = 0;
    std::string error;
    std::string log;
    std::vector<std::string> scripts;
};

} // namespace Client
