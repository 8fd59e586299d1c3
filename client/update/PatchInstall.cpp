#include "client/update/PatchInstall.h"
#include "client/assets/ABUtility.h"
#include "client/assets/IOUtility.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"

namespace Client
{

using AssetBundleManagement::ABUtility;
using AssetBundleManagement::IOUtility;
using Engine::Concat;
using Engine::Files;
using Engine::Json;

namespace
{

constexpr const char* VersionFile = "bundle_version";

std::filesystem::path PlatformFolder(const std::filesystem::path& patch)
{
    return patch / ABUtility::ASSET_BUNDLE_WORKSPACE_DIRECTORY_NAME / ABUtility::GetPlatformName();
}

} // namespace

PatchInstall::PatchInstall(const std::vector<Path>& folders)
    : workspace(ABUtility::GetWorkspacePlatformDirectory()),
      luaDirectory(Engine::Application::persistentFolder / "Lua"),
      scriptFolder(Concat("LuaScripts", sizeof(void*) == 8 ? "64" : "32"))
{
    auto installed = GetVersionInfo(workspace / VersionFile);
    Versions versions = installed.value_or(Versions()); // a damaged note: all bundles are installed again
    for (const Path& folder : folders)
    {
        Patch& patch = patches.emplace_back(Patch{folder, {}});
        if (!Plan(patch, versions))
        {
            return;
        }
        steps += static_cast<int>(patch.bundles.size() + (patch.bundles.empty() ? 0 : 1) +
                                  Files::FilesIn(folder / "Lua" / scriptFolder).size());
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
bool PatchInstall::Plan(Patch& patch, Versions& installed)
{
    const Path file = PlatformFolder(patch.folder) / VersionFile;
    const auto brought = GetVersionInfo(file);
    if (!brought)
    {
        return Fail(file.string() + " is damaged");
    }
    for (const auto& [name, version] : *brought)
    {
        if (!Files::Inside(workspace, name))
        {
            return Fail(Concat("a bundle is called ", name));
        }
        const auto known = installed.find(name);
        if (known == installed.end() || known->second < version)
        {
            patch.bundles.emplace(name, version);
            installed[name] = version;
        }
    }
    return true;
}

bool PatchInstall::Fail(std::string reason)
{
    Engine::Log::Error("the patch cannot be installed: " + reason);
    error = error.empty() ? std::move(reason) : error;
    return false;
}

bool PatchInstall::Run(const std::function<void()>& step)
{
    try
    {
        for (const Patch& patch : patches)
        {
            const Path maps = PlatformFolder(patch.folder) / ABUtility::ASSET_MAP_DIRECTORY_NAME;
            if (isStopped || !error.empty() || !MoveBundles(patch, step))
            {
                return false;
            }
            if (std::filesystem::is_directory(maps))
            {
                IOUtility::DirectoryCopy(maps, workspace / ABUtility::ASSET_MAP_DIRECTORY_NAME, true);
                Engine::Log::Info(" >>> all bundle maps copy complete!!! ");
            }
            if (!MoveLuaDirectory(patch, step))
            {
                return false;
            }
        }
        return WriteVersions();
    }
    catch (const std::exception& failure)
    {
        return Fail(failure.what());
    }
}

bool PatchInstall::WriteVersions()
{
    Versions versions = GetVersionInfo(workspace / VersionFile).value_or(Versions());
    for (const auto& [name, version] : moved)
    {
        versions[name] = version;
    }
    Json list = Json::Array();
    for (const auto& [name, version] : versions)
    {
        list.Append(Json::Object({{"BundleName", name}, {"Version", Engine::ToText(version)}}));
    }
    return Files::Write(workspace / VersionFile, list.Write()) || Fail("its versions cannot be written");
}

bool PatchInstall::MoveBundles(const Patch& patch, const std::function<void()>& step)
{
    const Path source = PlatformFolder(patch.folder) / ABUtility::ASSET_BUNDLE_CONTAIN_DIRECTORY_NAME;
    const Path target = workspace / ABUtility::ASSET_BUNDLE_CONTAIN_DIRECTORY_NAME;
    Versions wanted = patch.bundles;
    if (!wanted.empty())
    {
        wanted.emplace(ABUtility::GetManifestBundleName(), 0);
    }
    log += "update bundle = [";
    int count = 0;
    for (const auto& [name, version] : wanted)
    {
        step();
        if (isStopped)
        {
            return Fail("it was stopped");
        }
        if (!std::filesystem::exists(source / name))
        {
            continue; // listed, but not in the archive
        }
        if (!Move(source / name, target / name))
        {
            return false;
        }
        log += "\t" + name;
        ++count;
        if (version > 0)
        {
            moved[name] = version;
        }
    }
    log += Concat("] (", count, " of ", uint64_t(wanted.size()), " bundles)\n");
    Engine::Log::Info(" >>> all new version bundle copy complete!!! ");
    return true;
}

bool PatchInstall::MoveLuaDirectory(const Patch& patch, const std::function<void()>& step)
{
    const Path source = patch.folder / "Lua";
    if (std::filesystem::is_directory(source / "Lua"))
    {
        IOUtility::DirectoryMove(source / "Lua", luaDirectory / "Lua");
    }
    log += "update lua : [";
    for (const Path& file : Files::FilesIn(source / scriptFolder))
    {
        step();
        scripts.push_back(file.stem().string());
        if (isStopped ||
            (file.extension() == ".lua" && !Move(file, luaDirectory / scriptFolder / file.filename())))
        {
            return false;
        }
        log += "\t" + file.filename().string();
    }
    log += "]\n";
    return true;
}

/// What was a file may be a folder now, and the other way round.
bool PatchInstall::Move(const Path& from, const Path& to)
{
    for (Path parent = to.parent_path(); parent.string().size() > workspace.string().size();
         parent = parent.parent_path())
    {
        if (std::filesystem::is_regular_file(parent))
        {
            Files::Delete(parent);
        }
    }
    std::error_code code;
    std::filesystem::create_directories(to.parent_path(), code);
    if (std::filesystem::is_directory(to, code))
    {
        Files::Delete(to);
    }
    std::filesystem::rename(from, to, code);
    return !code || Fail(Concat(to.string(), ": ", code.message()));
}

} // namespace Client
