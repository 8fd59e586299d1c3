#include "tools/server/ContentUpdates.h"
#include "client/assets/ABUtility.h"
#include "client/config/ClientBuildingConfigs.h"
#include "engine/core/Text.h"
#include "engine/io/ArchiveReader.h"
#include "engine/io/ArchiveWriter.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"

namespace Tools
{

using AssetBundleManagement::ABUtility;
using Engine::Concat;
using Engine::Files;
using Engine::Json;

namespace
{

constexpr std::string_view BundlePlace = "AssetBundles/Android/AssetBundles/";
constexpr std::string_view ScriptPlace = "scripts/";
constexpr const char* Ending = ".bbb";

Json ReadJson(const std::filesystem::path& file)
{
    return Json::Parse(Files::Read(file).value_or("")).value_or(Json::Object());
}

bool IsPatched(const std::string& name)
{
    return name.starts_with(BundlePlace) || name.starts_with(ScriptPlace);
}

} // namespace

ContentUpdates::ContentUpdates(Path packed, Path delivered, Path folder)
    : packed(std::move(packed)), delivered(std::move(delivered)), folder(std::move(folder))
{
}

ContentUpdates::Digests ContentUpdates::ReadDigests(const Path& folder)
{
    Digests digests;
    for (const auto& [name, digest] : ReadJson(folder / "files.json").Members())
    {
        if (IsPatched(name))
        {
            digests[name] = digest.ToText();
        }
    }
    return digests;
}

std::string ContentUpdates::PatchName(int version) const
{
    return ABUtility::GetZipFileName(Engine::ToText(version));
}

/// A patch for what has changed since the last one. Clients that were installed with something else start
/// over.
void ContentUpdates::Publish()
{
    const Path note = folder / "published.json";
    Json published = ReadJson(note);
    const std::string start = Engine::Md5(Files::Read(delivered / "files.json").value_or(""));
    if (published["delivered"] != Json(start))
    {
        Files::Delete(folder);
        published = Json::Object({{"delivered", start}, {"versions", Json::Array()}});
    }
    versions.clear();
    for (const Json& version : published["versions"].Items())
    {
        versions.push_back(version.AsInt());
    }
    const Digests before = ReadDigests(versions.empty() ? delivered : folder / "last");
    const Digests now = ReadDigests(packed);
    if (before == now)
    {
        return;
    }
    const int version =
        (versions.empty() ? Client::ClientBuildingConfigs::Resourceversion : versions.back()) + 1;
    published["versions"].Append(version);
    if (WritePatch(version, before, now) && Files::Copy(packed / "files.json", folder / "last/files.json") &&
        Files::Write(note, published.Write()))
    {
        versions.push_back(version);
    }
}

bool ContentUpdates::WritePatch(int version, const Digests& before, const Digests& now) const
{
    const Path file = folder / "patch" / PatchName(version);
    std::filesystem::create_directories(file.parent_path());
    Engine::ArchiveWriter archive(file, 1);
    const std::string workspace = Concat("AssetBundles/", ABUtility::GetPlatformName(), "/");
    Json bundles = Json::Array();
    for (const auto& [name, digest] : now)
    {
        const auto known = before.find(name);
        if (known != before.end() && known->second == digest)
        {
            continue;
        }
        const bool isBundle = name.starts_with(BundlePlace);
        const std::string shortName = name.substr(isBundle ? BundlePlace.size() : ScriptPlace.size());
        archive.Add(isBundle ? Concat(workspace, "AssetBundles/", shortName) : "Lua/Lua/" + shortName,
                    Files::Read(packed / name).value_or(""));
        if (isBundle && shortName != ABUtility::MANIFEST_BUNDLE_NAME)
        {
            bundles.Append(Json::Object({{"BundleName", shortName}, {"Version", Engine::ToText(version)}}));
        }
    }
    // A patch can take nothing away: a script that is gone becomes an empty one.
    for (const auto& [name, digest] : before)
    {
        if (name.starts_with(ScriptPlace) && !now.contains(name))
        {
            archive.Add("Lua/Lua/" + name.substr(ScriptPlace.size()), "-- removed\n");
        }
    }
    if (bundles.Size() > 0)
    {
        const std::string manifest = Concat(BundlePlace, ABUtility::MANIFEST_BUNDLE_NAME);
        if (before.contains(manifest) && before.at(manifest) == now.at(manifest))
        {
            archive.Add(Concat(workspace, "AssetBundles/", ABUtility::MANIFEST_BUNDLE_NAME),
                        Files::Read(packed / manifest).value_or(""));
        }
        archive.Add(Concat(workspace, "maps/patch_", version),
                    Files::Read(packed / "AssetBundles/Android/main_map").value_or(""));
    }
    archive.Add(workspace + ABUtility::BUNDLE_VERSION, bundles.Write());
    return archive.Finish();
}

void ContentUpdates::AddTo(Json& answer)
{
    const std::lock_guard lock(mutex);
    const Path configs = packed / "Configs";
    if (packed.empty() || !std::filesystem::exists(packed / "files.json"))
    {
        return;
    }
    Publish();
    Json patches = Json::Array();
    for (const int version : versions)
    {
        patches.Append(PatchName(version));
    }
    const Json tables = ReadJson(configs / "version.json");
    Json sizes = Json::Object();
    const auto archive = Engine::ArchiveReader::Open(configs / "StaticConfigs.zip");
    for (const auto& entry : archive ? archive->GetEntries() : std::vector<Engine::ArchiveReader::Entry>())
    {
        const std::string name = Path(entry.name).stem().string();
        if (tables.Has(name))
        {
            sizes.Set(name, static_cast<int>(entry.size));
        }
    }
    answer.Set("assets_list", patches);
    answer.Set("locale_ver", ReadJson(configs / "locale.json")["locale_ver"]);
    answer.Set("configures", tables);
    answer.Set("configure_sizes", sizes);
}

ContentUpdates::Path ContentUpdates::FindFile(const std::string& path)
{
    const std::lock_guard lock(mutex);
    const Path name = Path(path).filename();
    const Path file = path.starts_with("get_locale/")       ? packed / "Configs" / name
                      : path.starts_with("packages/patch/") ? folder / "patch" / name
                                                            : Path();
    return std::filesystem::is_regular_file(file) ? file : Path();
}

std::optional<std::string> ContentUpdates::ReadTable(const std::string& path)
{
    const std::lock_guard lock(mutex);
    const Path name = Path(path).filename();
    if (!path.starts_with("get_configure/") || name.extension() != Ending)
    {
        return std::nullopt;
    }
    const auto archive = Engine::ArchiveReader::Open(packed / "Configs/StaticConfigs.zip");
    for (size_t i = 0; archive && i < archive->GetEntries().size(); ++i)
    {
        if (archive->GetEntries()[i].name == name.string())
        {
            return archive->Read(i);
        }
    }
    return std::nullopt;
}

} // namespace Tools
