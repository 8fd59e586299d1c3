#pragma once

#include "client/update/MoveJournal.h"

#include <atomic>

namespace Client
{

/// Brings unpacked patches into the workspace, all or nothing: bundles that are newer than the installed
/// ones, maps, scripts and the notes of what is installed.
class PatchInstall
{
public:
    using Path = std::filesystem::path;
    using Versions = std::map<std::string, int>; // by bundle
    using Progress = std::function<void(float share)>;

    /// On the main thread. The oldest patch comes first; `version` is that of the content with all of them,
    /// `besides` what else belongs to it.
    PatchInstall(const std::vector<Path>& patches, int version, const MoveJournal::Moves& besides = {});

    /// On a worker's thread; false when something cannot be installed, or it was stopped. It tells of each
    /// bundle and each script, and of the end of a patch's bundles.
    bool Run(const Progress& tell);
    std::atomic<bool> isStopped = false;

    const std::string& GetError() const { return error; }
    /// The patch that can never be installed, by its place in the list.
    std::optional<size_t> GetDamaged() const { return damaged; }
    /// Names of the script files that were handled, without their ending.
    const std::vector<std::string>& GetScripts() const { return scripts; }
    const std::string& GetLog() const { return log; }

    /// Empty for a missing file; nothing for a damaged one.
    static std::optional<Versions> GetVersionInfo(const Path& path);

private:
    enum class News
    {
        None,
        Step,
        AllBundles
    };
    struct Step
    {
        MoveJournal::Move move;
        News news = News::None;
        bool isMove = true; // else there is only something to tell
    };

    bool Plan(const Path& patch, Versions& installed);
    void PlanBundles(const Path& patch, const Versions& newer);
    void PlanScripts(const Path& patch);
    void PlanFolder(const Path& from, const Path& to);
    bool Note(const Path& file, const std::string& text);
    bool Begin() const;
    bool Fail(std::string reason);

    Path workspace; // of the platform
    int version;
    Versions versions; // once all is installed
    std::vector<Step> steps;
    std::string error;
    std::optional<size_t> damaged;
    std::string log;
    std::vector<std::string> scripts;
    std::set<std::string> delivered; // those of the game's own folder
    std::vector<Path> scriptFolders; // where they come from
};

} // namespace Client
