/*
 * Reads the list of add-on packages from JSON, answers which are still to be installed, and writes
 * it back. Load has to succeed with a real list before Write touches the disk; callers change the
 * entries in between through Find or MarkServerAddons.
 */
#include "client/update/PackageManifest.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"

namespace Client
{

using AssetBundleManagement::DownloadFlag;
using AssetBundleManagement::StoreLocation;
using Engine::Json;

std::string PackageManifest::AddonInfo::ToText() const
{
    return Engine::Concat("[AddonInfo] name = ", name, ", isDownload = ", isDownloaded ? "True" : "False",
                          ", flag = ", flag == DownloadFlag::Immediately ? "Immediately" : "Deferred",
                          ", localtion = ", location == StoreLocation::Server ? "Server" : "App_Built_In");
}

bool PackageManifest::Load(const std::filesystem::path& file)
{
    // The old list goes first, so after a failed load this object is empty and Write leaves the
    // damaged file as it is.
    addons.clear();
    isLoaded = false;
    const auto text = Engine::Files::Read(file);
    if (!text || text->empty())
    {
        // This counts as success but not as loaded: a later Write creates no file.
        return true;
    }
    const auto list = Json::Parse(*text);
    // Entries gather here and replace the list only when all of them are good; one bad entry
    // rejects the file.
    std::vector<AddonInfo> read;
    for (const Json& entry : list ? list->Items() : std::vector<Json>())
    {
        const auto flag = Engine::ParseInt(entry["flag_"].ToText());
        const auto location = Engine::ParseInt(entry["location_"].ToText());
        const std::string name = entry["name_"].ToText();
        const bool isKnown = std::ranges::find(read, name, &AddonInfo::name) !=
                             read.end(); // every name stands for one archive
        if (!flag || !location || name.empty() || isKnown)
        {
            Engine::Log::Error(Engine::Concat(file.string(), " has a damaged entry: ", entry.Write()));
            return false;
        }
        // Letter case doesn't matter, so "True" counts like "true"; any other text means not
        // downloaded.
        read.push_back({name, Engine::ToLower(entry["hasDownloaded_"].ToText()) == "true",
                        static_cast<DownloadFlag>(*flag), static_cast<StoreLocation>(*location)});
    }
    // A text that could not be parsed, or that isn't an array, may pass the loop without a single
    // entry and is caught here.
    if (!list || !list->IsArray())
    {
        Engine::Log::Error(file.string() + " is no list of packages");
        return false;
    }
    addons = std::move(read);
    isLoaded = true;
    return true;
}

bool PackageManifest::Write(const std::filesystem::path& file) const
{
    if (!isLoaded)
    {
        return true;
    }
    Json list = Json::Array();
    for (const AddonInfo& addon : addons)
    {
        list.Append(Json::Object({{"name_", addon.name},
                                  {"flag_", static_cast<int>(addon.flag)},
                                  {"hasDownloaded_", addon.isDownloaded},
                                  {"location_", static_cast<int>(addon.location)}}));
    }
    return Engine::Files::Write(file, list.Write());
}

PackageManifest::AddonInfo* PackageManifest::Find(std::string_view name)
{
    const auto found = std::ranges::find(addons, name, &AddonInfo::name);
    // The pointer leads into the list itself, so changes made through it are what Write saves. The
    // next Load makes it invalid; null means that no package has the name.
    return found != addons.end() ? &*found : nullptr;
}

std::vector<std::string> PackageManifest::GetPending(StoreLocation location) const
{
    std::vector<std::string> names;
    for (const AddonInfo& addon : addons)
    {
        // Deferred packages are left out, whatever their location.
        if (!addon.isDownloaded && addon.flag == DownloadFlag::Immediately && addon.location == location)
        {
            names.push_back(addon.name);
        }
    }
    return names;
}

void PackageManifest::MarkServerAddons()
{
    for (AddonInfo& addon : addons)
    {
        // This only ever turns the mark on: built-in packages keep the one they have.
        addon.isDownloaded = addon.isDownloaded || addon.location == StoreLocation::Server;
    }
}

} // namespace Client
