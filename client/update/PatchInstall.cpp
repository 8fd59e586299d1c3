/*
 * Turns downloaded patches into one list of steps and then carries it out through the move
 * journal. The constructor only plans: it compares each patch's bundle versions with the installed
 * ones and collects moves for bundles, asset maps and scripts. Run adds the notes on versions and
 * delivered scripts as the last moves, writes the journal, and makes the moves while it reports
 * progress. A planning error stays in the object and makes Run refuse before it has moved
 * anything.
 */
#include "client/update/PatchInstall.h"
#include "client/assets/ABUtility.h"
#include "client/assets/IOUtility.h"
#include "client/update/DeliveredScripts.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"

namespace Client
{

using AssetBundleManagement::ABUtility;
using AssetBundleManagement::IOUtility;
using Engine::Application;
using Engine::Concat;
using Engine::Files;
using Engine::Json;

namespace
{

using Path = std::filesystem::path;

Path PlatformFolder(const Path& patch)
{
    return patch / ABUtility::ASSET_BUNDLE_WORKSPACE_DIRECTORY_NAME / ABUtility::GetPlatformName();
}

} // namespace

PatchInstall::PatchInstall(const std::vector<Path>& patches, int version, const MoveJournal::Moves& besides)
    : workspace(ABUtility::GetWorkspacePlatformDirectory()), version(version),
      // A damaged note: all bundles are installed again.
      versions(GetVersionInfo(workspace / ABUtility::BUNDLE_VERSION).value_or(Versions()))
{
    for (size_t i = 0; i < patches.size(); ++i)
    {
        // Patches are planned in the given order against the same versions, which each one raises.
        // If the first brings a bundle as version 4, a second patch with version 4 adds nothing
        // for it.
        if (!Plan(patches[i], versions))
        {
            // The index tells which patch was bad. Planning ends there, and the error that Plan
            // has set keeps Run from using the partial list.
            damaged = i;
            return;
        }
    }
    for (const MoveJournal::Move& move : besides)
    {
        steps.push_back({move});
    }
}

// A missing or empty file gives an empty list, as nothing is installed yet. Nullopt stands for a
// damaged one: no array, a version that is no number, or a name that occurs twice.
std::optional<PatchInstall::Versions> PatchInstall::GetVersionInfo(const Path& path)
{
    Engine::Log::Info(Concat("> bundle version path : ", path.string()));
    const auto text = Files::Read(path);
    Versions versions;
    if (!text || text->empty())
    {
        return versions;
    }
    const auto list = Json::Parse(*text);
    for (const Json& entry : list ? list->Items() : std::vector<Json>())
    {
        const auto version = Engine::ParseInt(entry["Version"].ToText());
        if (!version || !versions.emplace(entry["BundleName"].ToText(), *version).second)
        {
            return std::nullopt;
        }
    }
    return list && list->IsArray() ? std::optional(std::move(versions)) : std::nullopt;
}

/// What the patch has that is newer than all before it.
bool PatchInstall::Plan(const Path& patch, Versions& installed)
{
    const Path file = PlatformFolder(patch) / ABUtility::BUNDLE_VERSION;
    const auto brought = GetVersionInfo(file);
    if (!brought)
    {
        return Fail(file.string() + " is damaged");
    }
    Versions newer;
    for (const auto& [name, bundleVersion] : *brought)
    {
        // Names from the patch become paths below the workspace, so one that leads out of it
        // rejects the patch.
        if (!Files::Inside(workspace, name))
        {
            return Fail(Concat("a bundle is called ", name));
        }
        const auto known = installed.find(name);
        // With version 3 installed, a patch's 3 is passed over and its 4 is taken.
        if (known == installed.end() || known->second < bundleVersion)
        {
            newer.emplace(name, bundleVersion);
        }
    }
    PlanBundles(patch, newer);
    PlanFolder(PlatformFolder(patch) / ABUtility::ASSET_MAP_DIRECTORY_NAME,
               workspace / ABUtility::ASSET_MAP_DIRECTORY_NAME);
    PlanScripts(patch);
    return true;
}

void PatchInstall::PlanBundles(const Path& patch, const Versions& newer)
{
    if (newer.empty())
    {
        return;
    }
    const Path source = PlatformFolder(patch) / ABUtility::ASSET_BUNDLE_CONTAIN_DIRECTORY_NAME;
    const Path target = workspace / ABUtility::ASSET_BUNDLE_CONTAIN_DIRECTORY_NAME;
    int count = 0;
    const auto add = [&](const std::string& name)
    {
        const bool isThere = std::filesystem::is_regular_file(source / name); // else it is only listed
        // A bundle that is only listed makes no move but still counts as a step of the progress.
        steps.push_back({{isThere ? source / name : Path(), target / name}, News::Step, isThere});
        log += isThere ? "\t" + name : "";
        count += isThere ? 1 : 0;
        return isThere;
    };
    log += "update bundle = [";
    for (const auto& [name, bundleVersion] : newer)
    {
        if (add(name))
        {
            // The version rises only if the file came along. A bundle that was merely listed keeps
            // its old number, so a later patch can still bring it.
            versions[name] = bundleVersion;
        }
    }
    // The manifest has no version of its own and goes along whenever a bundle is newer; it is the
    // extra one in the logged total.
    add(ABUtility::GetManifestBundleName());
    log += Concat("] (", count, " of ", uint64_t(newer.size() + 1), " bundles)\n");
    // This step moves nothing; it only marks the point where the bundles are through.
    steps.push_back({{}, News::AllBundles, false});
}

void PatchInstall::PlanScripts(const Path& patch)
{
    const Path luaDirectory = Application::persistentFolder / "Lua";
    // Pointers of 8 bytes select LuaScripts64, others LuaScripts32; the other folder of the patch
    // is ignored.
    const std::string scriptFolder = Concat("LuaScripts", sizeof(void*) == 8 ? "64" : "32");
    PlanFolder(patch / "Lua/Lua", luaDirectory / "Lua");
    delivered.merge(DeliveredScripts::FilesIn(patch / "Lua/Lua"));
    scriptFolders.push_back(patch / "Lua/Lua");
    log += "update lua : [";
    for (const Path& file : Files::FilesIn(patch / "Lua" / scriptFolder))
    {
        // The name is noted without its ending and for each file, even for one that isn't a .lua
        // file and therefore stays where it is.
        scripts.push_back(file.stem().string());
        const bool isScript = file.extension() == ".lua";
        steps.push_back({{file, luaDirectory / scriptFolder / file.filename()}, News::Step, isScript});
        log += isScript ? "\t" + file.filename().string() : "";
    }
    log += "]\n";
}

void PatchInstall::PlanFolder(const Path& from, const Path& to)
{
    if (std::filesystem::is_directory(from))
    {
        for (const Path& file : IOUtility::GetAllFilesInDirectory(from))
        {
            steps.push_back({{file, to / file.lexically_relative(from)}});
        }
    }
}

bool PatchInstall::Fail(std::string reason)
{
    Engine::Log::Error("the patch cannot be installed: " + reason);
    // The first reason is kept; later ones are only logged.
    error = error.empty() ? std::move(reason) : error;
    return false;
}

/// Gathers beside the patches, and takes its place last of all.
bool PatchInstall::Note(const Path& file, const std::string& text)
{
    const Path gathered = Application::persistentFolder / "tempExtract" / file.filename();
    // The step joins the end of the list, behind what the constructor planned. If the moves are
    // cut off, the old version note is thus still in place.
    steps.push_back({{gathered, file}});
    return Files::Write(gathered, text);
}

bool PatchInstall::Begin() const
{
    MoveJournal::Moves moves;
    for (const Step& step : steps)
    {
        if (step.isMove)
        {
            moves.push_back(step.move);
        }
    }
    return MoveJournal::Begin(moves);
}

bool PatchInstall::Run(const Progress& tell)
{
    if (!error.empty() || isStopped)
    {
        return false;
    }
    Json list = Json::Array();
    for (const auto& [name, bundleVersion] : versions)
    {
        list.Append(Json::Object({{"BundleName", name}, {"Version", Engine::ToText(bundleVersion)}}));
    }
    // Names from earlier deliveries are added to those of the patches, so the new note covers
    // both.
    delivered.merge(DeliveredScripts::Read());
    // The order counts: each Note adds a step, and Begin can only write down steps that exist by
    // then. Until Begin has succeeded, none of the planned moves is made.
    if (!std::ranges::all_of(scriptFolders, &DeliveredScripts::MakeWayFor) ||
        !Note(DeliveredScripts::GetNote(), DeliveredScripts::ToText(delivered)) ||
        !Note(workspace / ABUtility::BUNDLE_VERSION, list.Write()) ||
        (version > 0 && !Note(workspace / ABUtility::CLIENT_ASSET_VERSION, Engine::ToText(version))) ||
        !Begin())
    {
        return Fail(std::generic_category().message(ENOSPC)); // of its notes
    }
    // Only these steps make up the progress. With 4 of them the second tells 0.5; the mark behind
    // the bundles tells 1 without being counted. The division below is reached only by a counted
    // step, so it never divides by zero.
    const auto files = std::ranges::count(steps, News::Step, &Step::news);
    int done = 0;
    try
    {
        for (const Step& step : steps)
        {
            if (isStopped)
            {
                // The journal remains, so the moves not yet made are left for MoveJournal::Resume.
                return Fail("it was stopped");
            }
            if (step.isMove)
            {
                MoveJournal::Do(step.move);
            }
            if (step.news != News::None)
            {
                done += step.news == News::Step ? 1 : 0;
                tell(step.news == News::Step ? static_cast<float>(done) / static_cast<float>(files) : 1.0f);
            }
        }
        return MoveJournal::End() || Fail("its end cannot be noted");
    }
    catch (const std::exception& failure)
    {
        // Here too the journal stays behind, and with it the chance to finish.
        return Fail(failure.what());
    }
}

} // namespace Client
