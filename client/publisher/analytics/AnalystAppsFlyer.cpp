#include "client/publisher/analytics/AnalystInf.h"
#include "client/publisher/outside/Attribution.h"
#include "client/publisher/phone/LogPlugin.h"
#include "client/publisher/sdk/SDKData.h"
#include "engine/core/Text.h"

namespace GameOrvani
{

using Engine::ToText;

namespace
{

/// Rich events for the attribution service, all of whose values are texts.
class AnalystAppsFlyer : public AnalystInf
{
    static Attribution& Service() { return Outside<Attribution>::Get(); }

    void Initialize(const OrvaniSetting&, const Json& info) override
    {
        Service().Start({.key = info["AppsFlyer"]["AppsFlyerKey"].ToText(),
                         .appId = info["Shares"]["AppPackageName"].ToText(),
                         .isSandbox = SDKData::Get().TestMode});
        LogPlugin::log("AppFlyers init ok, AppsFlyerId = " + Service().GetDeviceId());
    }
    void MRLoginFinish() override { Service().SetCustomerUserId(SDKData::Get().UserId); }
    void LoginWithServerId(const std::string&, int serverId) override
    {
        Service().LogEvent("af_login", Json::Object({{"serverId", ToText(serverId)}}));
    }
    void FinishTutorial(const std::string& contentId) override
    {
        Service().LogEvent("finishTutorial", Json::Object({{"value", contentId}}));
    }
    void CustomEvent(const std::string& type, int value) override
    {
        Service().LogEvent(type, Json::Object({{"value", ToText(value)}}));
    }
    void CreateRole() override { Service().LogEvent("createRole", Json::Object()); }
};

} // namespace

std::unique_ptr<AnalystInf> AnalystInf::MakeAppsFlyer()
{
    return std::make_unique<AnalystAppsFlyer>();
}

} // namespace GameOrvani
