/*
 * Turns the difference between a packed folder and the content that clients were installed with
 * into numbered patch archives, and lists them for clients. Publish compares digests, lets
 * WritePatch store what differs, and records the new number in published.json. The watching thread
 * calls it when the list of files gets a new time, and AddTo calls it before it answers, so
 * whichever comes first does the work. Both hold the mutex meanwhile, as does Hear, which throws
 * the patches away when a client reports a higher number than the last one here.
 */
#include "tools/server/ContentUpdates.h"
#include "client/assets/ABUtility.h"
#include "client/base/DiskManager.h"
#include "client/config/ClientBuildingConfigs.h"
#include "engine/core/Guard.h"
#include "engine/core/Text.h"
#include "engine/io/ArchiveReader.h"
#include "engine/io/ArchiveWriter.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"

#include <condition_variable>
#include <cstdio>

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
constexpr const char* FileList = "files.json";
constexpr const char* BuiltInList = "built-in.json";
constexpr const char* PublishedList = "published.json";
constexpr const char* LeastClient = "client_version"; // of those that can run the content's scripts

// A file that is missing or can't be parsed counts as an empty object, so callers need no special
// case for a first run.
Json ReadJson(const std::filesystem::path& file)
{
    return Json::Parse(Files::Read(file).value_or("")).value_or(Json::Object());
}

bool IsPatched(const std::string& name)
{
    return name.starts_with(BundlePlace) || name.starts_with(ScriptPlace);
}

} // namespace

// `watching` is the last member of the class, so its thread starts when the others are ready, and
// is stopped and joined before they are destroyed. In the initialisers `delivered` is the
// parameter, a folder; the member of that name holds the text of its list.
ContentUpdates::ContentUpdates(Path packed, Path delivered, Path folder)
    : packed(std::move(packed)), delivered(Files::Read(delivered / FileList).value_or("")),
      builtIn(Files::Read(delivered / BuiltInList).value_or("")), folder(std::move(folder)),
      watching([this](const std::stop_token& stop) { Watch(stop); })
{
}

/// The list of files is the last that is written.
void ContentUpdates::Watch(const std::stop_token& stop)
{
    const auto getTime = [this]
    {
        // With an error code a missing file throws nothing and gets the time min(), which the loop
        // below takes for no list.
        std::error_code isMissing;
        return std::filesystem::last_write_time(packed / FileList, isMissing);
    };
    std::condition_variable_any sleep;
    std::mutex own;
    std::unique_lock lock(own);
    for (auto last = getTime(); !stop.stop_requested() && !packed.empty();)
    {
        // The predicate never holds, so this sleeps a tenth of a second, or less when a stop is
        // requested. `own` guards no data; the wait just needs a lock.
        sleep.wait_for(lock, stop, std::chrono::milliseconds(100), [] { return false; });
        // The time is remembered also when the list is gone, so its return counts as a change.
        if (const auto now = getTime();
            std::exchange(last, now) != now && now != std::filesystem::file_time_type::min())
        {
            const std::lock_guard publishing(mutex);
            Engine::Guard("patch for clients", [this] { Publish(); });
        }
    }
}

ContentUpdates::Digests ContentUpdates::ReadDigests(const std::string& list)
{
    Digests digests;
    for (const auto& [name, digest] : Json::Parse(list).value_or(Json::Object()).Members())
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

/// Installed clients can't draw what needs a new shader: the author hears of it before his players do.
void ContentUpdates::WarnOfBuiltIn()
{
    const std::string now = Files::Read(packed / BuiltInList).value_or("");
    // The list is remembered in any case, so the same one is reported once and not at each version
    // check.
    if (std::exchange(toldOf, now) == now || builtIn.empty())
    {
        return;
    }
    const Json known = Json::Parse(builtIn).value_or(Json::Object());
    for (const auto& [name, digest] : Json::Parse(now).value_or(Json::Object()).Members())
    {
        if (known[name] != digest && name != LeastClient) // whoever is older is told so himself
        {
            std::fprintf(stderr, "%s does not travel: installed clients %s, until they get a new program\n",
                         name.c_str(), known.Has(name) ? "keep their old one" : "go without it");
        }
    }
}

Json ContentUpdates::ReadPublished() const
{
    Json published = ReadJson(folder / PublishedList);
    // With no record at all, numbers go on from the program's own resource version, and the first
    // patch is that plus one. A record without "last" takes the newest of its versions.
    if (!published.Has("last"))
    {
        const std::vector<Json> versions = published["versions"].Items();
        published.Set("last", versions.empty() ? Json(Client::ClientBuildingConfigs::Resourceversion)
                                               : versions.back());
    }
    return published;
}

/// With no patches, whose numbers go on: those that clients have mean something else from now on.
bool ContentUpdates::StartOver(int lastVersion) const
{
    // The digest of the delivered list ties the record to one installed content; Publish starts
    // over when it differs.
    Files::Delete(folder);
    return Files::Write(folder / PublishedList, Json::Object({{"delivered", Engine::Md5(delivered)},
                                                              {"versions", Json::Array()},
                                                              {"last", lastVersion}})
                                                    .Write());
}

void ContentUpdates::Hear(int version)
{
    constexpr int most = 1'000'000; // no server has published as many, and the next ones need numbers, too
    const std::lock_guard lock(mutex);
    // If 12 is the last number here and a client reports 15, the record starts over at 15. The
    // next patch is then 16 and holds the whole difference from the installed content.
    if (!packed.empty() && version < most && version > ReadPublished()["last"].AsInt())
    {
        StartOver(version);
    }
}

/// A patch for what has changed since the last one. Clients that were installed with something else start
/// over.
void ContentUpdates::Publish()
{
    Json published = ReadPublished();
    if (published["delivered"] != Json(Engine::Md5(delivered)))
    {
        if (!StartOver(published["last"].AsInt()))
        {
            return;
        }
        published = ReadPublished();
    }
    versions.clear();
    for (const Json& version : published["versions"].Items())
    {
        versions.push_back(version.AsInt());
    }
    WarnOfBuiltIn();
    // The first patch is measured against the installed content, later ones against the list that
    // was copied along with the patch before.
    const Digests before =
        ReadDigests(versions.empty() ? delivered : Files::Read(folder / "last" / FileList).value_or(""));
    const Digests now = ReadDigests(Files::Read(packed / FileList).value_or(""));
    if (before == now)
    {
        return;
    }
    const int version = published["last"].AsInt() + 1;
    published["versions"].Append(version);
    published.Set("last", version);
    // The record comes last: when the archive can't be written, its number isn't announced, and
    // the next call tries the same one again.
    if (WritePatch(version, before, now) && Files::Copy(packed / FileList, folder / "last" / FileList) &&
        Files::Write(folder / PublishedList, published.Write()))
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
        // A script "scripts/ui/main.lua" is stored as "Lua/Lua/ui/main.lua"; a bundle goes below
        // the platform's folder.
        archive.Add(isBundle ? Concat(workspace, "AssetBundles/", shortName) : "Lua/Lua/" + shortName,
                    Files::Read(packed / name).value_or(""));
        // The manifest travels like a bundle but isn't listed as one.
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
        // Changed bundles take the manifest along even if it is the same as before. If it is new
        // or has changed, the loop above has added it already, and a second time would double the
        // entry.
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
    if (packed.empty() || !std::filesystem::exists(packed / FileList))
    {
        return;
    }
    // The folder may have been packed a moment ago, before the thread noticed. With equal digests
    // this makes no patch.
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
        // An entry "items.bbb" gives its size under "items", provided that version.json has that
        // table.
        const std::string name = Path(entry.name).stem().string();
        if (tables.Has(name))
        {
            sizes.Set(name, static_cast<int>(entry.size));
        }
    }
    // Read each time: what is offered may come from a newer program than this one.
    if (const Json least = ReadJson(packed / BuiltInList)[LeastClient]; least.IsText())
    {
        answer.Set(LeastClient, least);
    }
    answer.Set("assets_list", patches);
    answer.Set("locale_ver", ReadJson(configs / "locale.json")["locale_ver"]);
    answer.Set("configures", tables);
    answer.Set("configure_sizes", sizes);
}

ContentUpdates::Path ContentUpdates::FindFile(const std::string& path)
{
    const std::lock_guard lock(mutex);
    // Only the last part of the path counts. A request that ends in a slash leaves just the
    // folder, which is no regular file, and gets the empty path.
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
    if (!path.starts_with("get_configure/") || name.extension() != Client::DiskManager::BinaryEnding)
    {
        return std::nullopt;
    }
    const auto archive = Engine::ArchiveReader::Open(packed / "Configs/StaticConfigs.zip");
    // An archive that can't be opened gives no round at all, and so no table. Entries are counted
    // because Read takes their index.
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
