#include "client/update/PatchInstall.h"
#include "client/assets/ABUtility.h"
#include "client/assets/IOUtility.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/io/DiskSync.h"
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

constexpr const char* VersionFile = "bundle_version";
constexpr const char* ContentVersionFile = "clientAssetVersion";

/// It goes with the workspace: whoever empties that wants none of this any more.
Path Journal()
{
    return ABUtility::GetWorkspaceDiretory() / "install.json";
}

Path PlatformFolder(const Path& patch)
{
    return patch / ABUtility::ASSET_BUNDLE_WORKSPACE_DIRECTORY_NAME / ABUtility::GetPlatformName();
}

/// What was a file may be a folder now, and the other way round.
void MakeWay(const Path& target)
{
    Path parent = Application::persistentFolder;
    for (const Path& part : target.lexically_relative(parent).parent_path())
    {
        parent /= part;
        if (std::filesystem::is_regular_file(parent))
        {
            Files::Delete(parent);
        }
    }
    std::filesystem::create_directories(parent);
    if (std::filesystem::is_directory(target))
    {
        Files::Delete(target);
    }
}

/// What has gone from its place was moved by an earlier try.
void MoveOnce(const Path& from, const Path& to)
{
    if (std::filesystem::exists(from))
    {
        MakeWay(to);
        std::filesystem::rename(from, to);
    }
}

/// The moves outlast a power cut, or the journal does.
bool DeleteJournal()
{
    return Engine::SyncDisk(ABUtility::GetWorkspaceDiretory()) && Files::Delete(Journal());
}

} // namespace

PatchInstall::PatchInstall(const std::vector<Path>& patches, int version)
    : workspace(ABUtility::GetWorkspacePlatformDirectory()), version(version),
      // A damaged note: all bundles are installed again.
      versions(GetVersionInfo(workspace / VersionFile).value_or(Versions()))
{
    for (const Path& patch : patches)
    {
        if (!Plan(patch, versions))
        {
            return;
        }
    }
}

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
    const Path file = PlatformFolder(patch) / VersionFile;
    const auto brought = GetVersionInfo(file);
    if (!brought)
    {
        return Fail(file.string() + " is damaged");
    }
    Versions newer;
    for (const auto& [name, bundleVersion] : *brought)
    {
        if (!Files::Inside(workspace, name))
        {
            return Fail(Concat("a bundle is called ", name));
        }
        const auto known = installed.find(name);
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
        moves.push_back({isThere ? source / name : Path(), target / name, News::Step});
        log += isThere ? "\t" + name : "";
        count += isThere ? 1 : 0;
        return isThere;
    };
    log += "update bundle = [";
    for (const auto& [name, bundleVersion] : newer)
    {
        if (add(name))
        {
            versions[name] = bundleVersion;
        }
    }
    add(ABUtility::GetManifestBundleName());
    log += Concat("] (", count, " of ", uint64_t(newer.size() + 1), " bundles)\n");
    moves.push_back({{}, {}, News::AllBundles});
}

void PatchInstall::PlanScripts(const Path& patch)
{
    const Path luaDirectory = Application::persistentFolder / "Lua";
    const std::string scriptFolder = Concat("LuaScripts", sizeof(void*) == 8 ? "64" : "32");
    PlanFolder(patch / "Lua/Lua", luaDirectory / "Lua");
    log += "update lua : [";
    for (const Path& file : Files::FilesIn(patch / "Lua" / scriptFolder))
    {
        scripts.push_back(file.stem().string());
        const bool isScript = file.extension() == ".lua";
        moves.push_back(
            {isScript ? file : Path(), luaDirectory / scriptFolder / file.filename(), News::Step});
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
            moves.push_back({file, to / file.lexically_relative(from)});
        }
    }
}

bool PatchInstall::Fail(std::string reason)
{
    Engine::Log::Error("the patch cannot be installed: " + reason);
    error = error.empty() ? std::move(reason) : error;
    return false;
}

/// Gathers beside the patches, and takes its place last of all.
bool PatchInstall::Note(const char* file, const std::string& text)
{
    const Path gathered = Application::persistentFolder / "tempExtract" / file;
    moves.push_back({gathered, workspace / file});
    return Files::Write(gathered, text);
}

bool PatchInstall::WriteJournal() const
{
    Json list = Json::Array();
    for (const Move& move : moves)
    {
        if (!move.from.empty())
        {
            const auto nameOf = [](const Path& path)
            { return path.lexically_relative(Application::persistentFolder).generic_string(); };
            list.Append(Json::Array({nameOf(move.from), nameOf(move.to)}));
        }
    }
    return Files::Write(Journal(), list.Write());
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
    if (!Note(VersionFile, list.Write()) ||
        (version > 0 && !Note(ContentVersionFile, Engine::ToText(version))) || !WriteJournal())
    {
        return Fail("there is no room for its notes");
    }
    const auto steps = std::ranges::count(moves, News::Step, &Move::news);
    int done = 0;
    try
    {
        for (const Move& move : moves)
        {
            if (isStopped)
            {
                return Fail("it was stopped");
            }
            if (!move.from.empty())
            {
                MoveOnce(move.from, move.to);
            }
            if (move.news != News::None)
            {
                done += move.news == News::Step ? 1 : 0;
                tell(move.news == News::Step ? static_cast<float>(done) / static_cast<float>(steps) : 1.0f);
            }
        }
        return DeleteJournal() || Fail("its end cannot be noted");
    }
    catch (const std::exception& failure)
    {
        return Fail(failure.what());
    }
}

bool PatchInstall::Resume()
{
    const auto text = Files::Read(Journal());
    if (!text)
    {
        return true;
    }
    Engine::Log::Warning("a patch's installation was cut off and is finished now");
    try
    {
        const Path& folder = Application::persistentFolder;
        const auto list = Json::Parse(*text);
        for (const Json& move : list ? list->Items() : std::vector<Json>())
        {
            MoveOnce(folder / move.At(0).AsText(), folder / move.At(1).AsText());
        }
        return DeleteJournal();
    }
    catch (const std::exception& failure)
    {
        Engine::Log::Error(Concat("the patch's installation cannot be finished: ", failure.what()));
        return false;
    }
}

} // namespace Client
