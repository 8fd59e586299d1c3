#include "client/base/Settings.h"
#include "client/publisher/analytics/AnalystInf.h"
#include "client/publisher/phone/LogPlugin.h"
#include "client/publisher/phone/SDKSystemInfo.h"
#include "client/publisher/sdk/SDKData.h"
#include "client/publisher/wire/GameOrvaniString.h"
#include "client/publisher/wire/OrvaniNetwork.h"
#include "client/publisher/wire/Preferences.h"
#include "engine/core/Clock.h"
#include "engine/core/Text.h"
#include "engine/device/AndroidBridge.h"

namespace GameOrvani
{

using Engine::Concat;

namespace
{

/// Tells an advertising service that its advertisement has brought a player.
class AnalystInfAdWords : public AnalystInf
{
    using Handler = OrvaniNetwork::OrvaniNetworkHandler;

    void Initialize(const OrvaniSetting& setting, const Json& info) override
    {
        adWords = info["AdWords"].Clone();
        bundleIdentifier = setting.bundleIdentifier;
        bundleVersion = setting.bundleVersion;
        const auto told = [](bool isTold, const std::string&)
        {
            if (isTold)
            {
                Preferences::Write(GameOrvaniString::MR_ADWORD_FIRST, 1);
            }
        };
        Send("", "", told);
        if (Preferences::ReadInt(GameOrvaniString::MR_ADWORD_FIRST) == 0)
        {
            LogPlugin::log("Adword First");
            Send(adWords["First"].ToText(), "0.00", {});
        }
    }
    void CreateRole() override
    {
        LogPlugin::log("call trackingCreateRole");
        Send(adWords["New"].ToText(), "0.00", {});
    }

    void Send(const std::string& label, const std::string& value, const Handler& callback)
    {
        if (osVer.empty())
        {
            osVer = ReadVersion();
        }
        OrvaniNetwork::Fields fields{{"bundleid", bundleIdentifier},
                                     {"lat", "0"},
                                     {"appversion", bundleVersion},
                                     {"sdkversion", SDKData::Version},
                                     {"usage_tracking_enabled", "1"},
                                     {"gms", "1"},
                                     {"auto", "1"},
                                     {"timestamp", Engine::ToText(Engine::Clock::Wall())},
                                     {"osversion", osVer},
                                     {"rdid", SDKSystemInfo::RDID()},
                                     {"idtype", "advertisingid"}};
        for (const auto& [name, text] : {std::pair("label", label), std::pair("value", value)})
        {
            if (!text.empty())
            {
                fields.emplace_back(name, text);
            }
        }
        if (OrvaniNetwork* network = OrvaniNetwork::Instance())
        {
            network->Get(Concat(Client::Settings::GetText("publisher.conversions"), "/pagead/conversion/",
                                adWords["trackingID"].ToText(), "/"),
                         fields, false, callback);
        }
    }

    static std::string ReadVersion()
    {
        LogPlugin::log("ToGet OS");
        try
        {
            const std::string version =
                Engine::AndroidBridge::Get().ReadStatic("android/os/Build$VERSION", "RELEASE").AsText();
            LogPlugin::log("Get ConfirmAndroidVersion : " + version);
            return version;
        }
        catch (const std::exception& error)
        {
            LogPlugin::log(Concat("ConfirmAndroidVersion : ", error.what()));
            return "0";
        }
    }

    Json adWords;
    std::string bundleIdentifier;
    std::string bundleVersion;
    std::string osVer;
};

} // namespace

std::unique_ptr<AnalystInf> AnalystInf::MakeAdWords()
{
    return std::make_unique<AnalystInfAdWords>();
}

} // namespace GameOrvani
