#include "client/publisher/analytics/AnalystInf.h"
#include "client/publisher/outside/Attribution.h"
#include "client/publisher/phone/SDKSystemInfo.h"
#include "client/publisher/sdk/SDKData.h"
#include "client/publisher/wire/GameOrvaniString.h"
#include "client/publisher/wire/OrvaniNetwork.h"
#include "client/publisher/wire/Preferences.h"
#include "client/publisher/wire/Util.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace GameOrvani
{

using Engine::ToText;

namespace
{

int64_t Today()
{
    constexpr int64_t day = 86'400;
    return Util::getTimeStampSeconds() / day;
}

/// Signed records for the publisher himself.
class AnalystInfMirabay : public AnalystInf
{
    using Fields = OrvaniNetwork::Fields;
    using Handler = OrvaniNetwork::OrvaniNetworkHandler;

    void Initialize(const OrvaniSetting&, const Json&) override
    {
        last_login = Today();
        if (Preferences::ReadInt(GameOrvaniString::MR_HAS_LAUNCH) == 0)
        {
            const SDKData& data = SDKData::Get();
            const auto told = [](bool isTold, const std::string&)
            {
                if (isTold)
                {
                    Preferences::Write(GameOrvaniString::MR_HAS_LAUNCH, 1);
                }
            };
            Send(MRP::ANALYTICS_INSTALL,
                 {{"language", data.SystemLanguage}, {"country_code", data.SystemCountry}}, {}, told);
        }
    }
    void LoginWithServerId(const std::string& character_name, int serverId) override
    {
        const SDKData& data = SDKData::Get();
        last_login = Today();
        m_cha_name = character_name;
        m_serverId = serverId;
        Send(MRP::ANALYTICS_LOGIN, {{"character_name", character_name}, {"sid", ToText(serverId)}},
             {{"system_language", data.SystemLanguage}, {"resource_language", data.GetUserSelectLanguage()}});
    }
    void CustomEvent(const std::string& type, int value) override
    {
        Fields fields{{"character_name", m_cha_name}, {"sid", ToText(m_serverId)}};
        AddSource(fields);
        AddChannel(fields);
        fields.insert(fields.end(), {{"eventType", type}, {"eventValue", ToText(value)}});
        Post(MRP::ANALYTICS_CUSTOMEVENT, fields, {});
    }
    void GoBackToApp() override
    {
        if (last_login != Today() && !m_cha_name.empty())
        {
            Engine::Log::Info("Different Day, login again");
            LoginWithServerId(std::string(m_cha_name), m_serverId);
        }
    }

    static void AddSource(Fields& fields)
    {
        fields.insert(fields.end(),
                      {{"advid", SDKSystemInfo::RDID()}, {"af", Outside<Attribution>::Get().GetDeviceId()}});
    }
    static void AddChannel(Fields& fields)
    {
        fields.emplace_back("channel", SDKData::Get().IsThird ? "third" : "google");
    }
    /// What the record begins with, where the player came from, the rest, and who sold him the game.
    static void Send(MRP record, Fields fields, const Fields& rest, const Handler& callback = {})
    {
        AddSource(fields);
        fields.insert(fields.end(), rest.begin(), rest.end());
        AddChannel(fields);
        Post(record, fields, callback);
    }
    static void Post(MRP record, const Fields& fields, const Handler& callback)
    {
        if (OrvaniNetwork* network = OrvaniNetwork::Instance())
        {
            network->Post(SDKData::Get().GetURL(record), fields, true, callback);
        }
    }

    int m_serverId = 0;
    std::string m_cha_name;
    int64_t last_login = 0; // a day of the device's calendar
};

} // namespace

std::unique_ptr<AnalystInf> AnalystInf::MakeMirabay()
{
    return std::make_unique<AnalystInfMirabay>();
}

} // namespace GameOrvani
