/*
 * Replaces the analytics services with objects that write a line of text to ServiceNotes for what
 * they are told, so that the calls can be read back instead of being sent. A line begins with the
 * service's name, followed by the event and its values. The GetStandIn specialisations at the end
 * tie each service's interface to its replacement, and One keeps a single object of each kind.
 */
#include "client/publisher/outside/Attribution.h"
#include "client/publisher/outside/EngineAnalytics.h"
#include "client/publisher/outside/Firebase.h"
#include "client/publisher/outside/GameAnalytics.h"
#include "client/publisher/outside/GoogleTracker.h"
#include "client/publisher/standin/ServiceNotes.h"
#include "engine/core/Text.h"

namespace GameOrvani
{

using Engine::Concat;
using Engine::Json;

namespace
{

class GoogleStandIn : public GoogleTracker
{
    void Start(const Setup& setup) override
    {
        ServiceNotes::Add(Concat("Google start ", setup.trackingCode, " ", setup.productName, " ",
                                 setup.bundleIdentifier, " ", setup.bundleVersion, " ", setup.isEnabled));
    }
    void LogEvent(const Hit& hit) override
    {
        ServiceNotes::Add(Concat("Google ", hit.category, "/", hit.action, "/", hit.label, "/", hit.value,
                                 hit.userId.empty() ? "" : " by " + hit.userId));
    }
};

class GameAnalyticsStandIn : public GameAnalytics
{
    void Start(const Setup& setup) override
    {
        ServiceNotes::Add(Concat("GameAnalytics start ", setup.build));
    }
    void LogProgression(Status status, const std::vector<std::string>& parts,
                        std::optional<int> score) override
    {
        // The status is used as an index, so these names must stand in the order of the Status
        // values; one beyond the third makes `at` throw.
        constexpr std::array names{"start", "complete", "fail"};
        std::string line = Concat("GameAnalytics ", names.at(static_cast<size_t>(status)));
        std::ranges::for_each(parts, [&line](const std::string& part) { line += "/" + part; });
        // A score of 0 is still written, as only an absent one is left out. Status 1 with the
        // parts "world" and "3" and a score of 50 gives "GameAnalytics complete/world/3 50".
        ServiceNotes::Add(line + (score ? Concat(" ", *score) : ""));
    }
    void LogResource(Flow flow, const std::string& currency, int amount, const std::string& itemType,
                     const std::string& itemId) override
    {
        // A flow other than Source is written as a sink.
        ServiceNotes::Add(Concat("GameAnalytics ", flow == Flow::Source ? "source " : "sink ", amount, " ",
                                 currency, " ", itemType, "/", itemId));
    }
};

class AttributionStandIn : public Attribution
{
    void Start(const Setup& setup) override
    {
        // GetDeviceId gives empty text until Start has run.
        deviceId = "device";
        ServiceNotes::Add(Concat("AppsFlyer start ", setup.appId, setup.isSandbox ? " sandbox" : ""));
    }
    void SetCustomerUserId(const std::string& id) override { ServiceNotes::Add("AppsFlyer user " + id); }
    void LogEvent(const std::string& name, const Json& texts) override
    {
        ServiceNotes::Add(Concat("AppsFlyer ", name, " ", texts.Write()));
    }
    std::string GetDeviceId() const override { return deviceId; }

    std::string deviceId;
};

class FirebaseStandIn : public Firebase
{
    // The answer comes at once, so `done` runs before this call returns, and the caller must be
    // ready for that.
    void CheckDependencies(std::function<void(const std::string&)> done) override { done(""); }
    void EnableCollection() override { ServiceNotes::Add("Firebase on"); }
    void LogEvent(const std::string& name, const Json& parameters) override
    {
        ServiceNotes::Add(Concat("Firebase ", name, " ", parameters.Write()));
    }
    void SetUserId(const std::string& id) override { ServiceNotes::Add("Firebase user " + id); }
    void SetUserProperty(const std::string& name, const std::string& value) override
    {
        ServiceNotes::Add(Concat("Firebase property ", name, "=", value));
    }
};

class EngineAnalyticsStandIn : public EngineAnalytics
{
    void CustomEvent(const std::string& name, const Json& parameters) override
    {
        ServiceNotes::Add(Concat("Engine ", name, " ", parameters.Write()));
    }
};

// The object is made at the first call and lives until the program ends, one for each type. What
// it holds, such as the device id, is therefore still there at the next call.
template <class StandIn> StandIn& One()
{
    static StandIn service;
    return service;
}

} // namespace

template <> GoogleTracker& Outside<GoogleTracker>::GetStandIn()
{
    return One<GoogleStandIn>();
}

template <> GameAnalytics& Outside<GameAnalytics>::GetStandIn()
{
    return One<GameAnalyticsStandIn>();
}

template <> Attribution& Outside<Attribution>::GetStandIn()
{
    return One<AttributionStandIn>();
}

template <> Firebase& Outside<Firebase>::GetStandIn()
{
    return One<FirebaseStandIn>();
}

template <> EngineAnalytics& Outside<EngineAnalytics>::GetStandIn()
{
    return One<EngineAnalyticsStandIn>();
}

} // namespace GameOrvani
