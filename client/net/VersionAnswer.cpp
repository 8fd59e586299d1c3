/*
 * Takes the server's answer apart and judges whether this program is new enough for it. Read has
 * to set leastClient before it asks IsNewEnough, which compares that with the application's
 * version; ArrangeZones then rebuilds both zone maps.
 */
#include "client/net/VersionAnswer.h"
#include "client/base/Numbers.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"

namespace Client
{

void VersionAnswer::Read(const Json& data)
{
    addons = data["addon_list"];
    updates = data["assets_list"];
    tests = data["test_list"];
    patchAddress = data["patch_url"];
    // An answer without this key leaves the link of an earlier answer in place.
    if (data.Has("video_link"))
    {
        videoLink = data["video_link"];
    }
    leastClient = data["client_version"].ToText();
    groups = data["qq_group"];
    if (!IsNewEnough())
    {
        news = data["update_text"];
        pictures = data["update_pic_link"];
        clientAddress = data["client_url"];
    }
    announcement = data["announcement"];
    locale = data["locale_ver"].ToText();
    config = data["configure_version"].ToText();
    tables = data["configures"];
    tableSizes = data["configure_sizes"];
    ArrangeZones(data["zones"]);
}

std::vector<int> VersionAnswer::ParseClientVersion(const std::string& version)
{
    std::vector<int> numbers;
    for (const std::string& part : Engine::Split(version, '.'))
    {
        const auto number = Engine::ParseInt(part);
        if (!number)
        {
            Engine::Log::Warning("a client version that is none: " + version);
        }
        numbers.push_back(number.value_or(0));
    }
    return numbers;
}

/// Versions are compared as numbers, part by part. What the application's lacks counts as 0.
bool VersionAnswer::IsNewEnough() const
{
    const std::vector<int> wanted = ParseClientVersion(leastClient);
    std::vector<int> own = ParseClientVersion(Engine::Application::version);
    own.resize(wanted.size());
    return own >= wanted;
}

void VersionAnswer::ArrangeZones(const Json& list)
{
    // A negative count must become 0 first, or the cast would make it huge.
    const auto recommended = static_cast<size_t>(std::max(recommendedCount, 0));
    zones.clear();
    recommendedZones.clear();
    for (size_t i = 0; i < list.Size(); ++i)
    {
        Json zone = list.At(i);
        if (!zone.IsObject())
        {
            Engine::Log::Warning("a zone that is none: " + zone.Write());
            continue; // nobody could enter the game for it
        }
        // Added rather than subtracted, since the size minus a larger count would wrap around. Of
        // 5 zones with a count of 1, index 4 is recommended.
        const bool isRecommended = i + recommended >= list.Size();
        zone.Set("isRecommend", isRecommended ? 1 : 0);
        if (isRecommended)
        {
            recommendedZones[IntOf(zone["_id"])] = zone;
        }
        zones[IntOf(zone["region"])].push_back(zone);
    }
}

} // namespace Client
