#pragma once

#include "engine/core/Json.h"

namespace Client
{

/// What the version check has told: the content that the server has, whom it lets in, and its zones.
struct VersionAnswer
{
    using Json = Engine::Json;

    void Read(const Json& data);
    /// Whether the server takes this version of the program.
    bool IsNewEnough() const;
    /// "1.10.0" as numbers. What is no number counts as 0.
    static std::vector<int> ParseClientVersion(const std::string& version);
    void ArrangeZones(const Json& zones);

    std::string leastClient;
    // Of a newer client, for those who need it.
    Json news;
    Json pictures;
    Json clientAddress;

    Json addons;
    Json updates;
    Json tests; // packages that testers choose from
    Json patchAddress;
    std::string locale;
    std::string config;
    Json tables;
    Json tableSizes;

    Json announcement;
    Json videoLink;
    Json groups;
    int recommendedCount = 1;               // the newest zones, which stand last
    std::map<int, std::vector<Json>> zones; // by region
    std::map<int, Json> recommendedZones;   // by id
};

} // namespace Client
