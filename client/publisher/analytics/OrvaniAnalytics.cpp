#include "client/publisher/analytics/OrvaniAnalytics.h"
#include "client/publisher/phone/SDKSystemInfo.h"
#include "client/publisher/sdk/SDKData.h"
#include "engine/core/Guard.h"
#include "engine/core/Text.h"

namespace GameOrvani
{

std::optional<OrvaniAnalytics::Analysts> OrvaniAnalytics::activeAnalyst;

std::string NameOf(ProgressionStatus status)
{
    return status == ProgressionStatus::START      ? "START"
           : status == ProgressionStatus::COMPLETE ? "COMPLETE"
           : status == ProgressionStatus::FAIL     ? "FAIL"
                                                   : Engine::ToText(static_cast<int>(status));
}

/// One that fails keeps nothing from the others.
template <class Call> void OrvaniAnalytics::Each(const char* what, Call&& call)
{
    if (activeAnalyst)
    {
        for (const auto& analyst : *activeAnalyst)
        {
            Engine::Guard(what, [&] { call(*analyst); });
        }
    }
}

void OrvaniAnalytics::Initialize(const Json& info)
{
    if (!activeAnalyst)
    {
        activeAnalyst = CreateAnalyst(info);
        Each("analytics: start",
             [&info](AnalystInf& analyst) { analyst.Initialize(SDKData::Get().Setting, info); });
    }
}

void OrvaniAnalytics::Forget()
{
    activeAnalyst.reset();
}

OrvaniAnalytics::Analysts OrvaniAnalytics::CreateAnalyst(const Json& info)
{
    const auto isOn = [&info](const char* section, const char* flag = "enable")
    { return info[section][flag] == Json("true"); };
    Analysts analysts;
    const auto add = [&analysts](bool isWanted, auto make)
    {
        if (isWanted)
        {
            analysts.push_back(make());
        }
    };
    add(isOn("Facebook", "enableAnalytic"), &AnalystInf::MakeSocial);
    add(true, [&isOn] { return AnalystInf::MakeGoogle(isOn("GoogleAnalytics")); });
    add(isOn("GameAnalytics") && ConfirmAndroidVersion(), &AnalystInf::MakeGameAnalytics);
    add(isOn("AdWords"), &AnalystInf::MakeAdWords);
    add(isOn("AppsFlyer"), &AnalystInf::MakeAppsFlyer);
    add(isOn("Mirabay"), &AnalystInf::MakeMirabay);
    add(isOn("Firebase"), &AnalystInf::MakeFirebase);
    add(isOn("EngineAnalytics"), &AnalystInf::MakeEngine);
    return analysts;
}

bool OrvaniAnalytics::ConfirmAndroidVersion()
{
    return SDKSystemInfo::GetApiLevel().value_or(0) >= ANDROID_VER_4_4;
}

void OrvaniAnalytics::MRLoginFinish()
{
    Each("analytics: log-in", [](AnalystInf& analyst) { analyst.MRLoginFinish(); });
}

void OrvaniAnalytics::LoginWithServerId(const std::string& roleId, int serverId)
{
    SDKData::Get().ServerId = Engine::ToText(serverId);
    SDKData::Get().RoleId = roleId;
    Each("analytics: role", [&](AnalystInf& analyst) { analyst.LoginWithServerId(roleId, serverId); });
}

void OrvaniAnalytics::GetMoney(const std::string& currency, int amount, const std::string& srcItemType,
                               const std::string& srcItemName)
{
    Each("analytics: money",
         [&](AnalystInf& analyst) { analyst.GetMoney(currency, amount, srcItemType, srcItemName); });
}

void OrvaniAnalytics::BuyItem(const std::string& currency, int cost, const std::string& itemType,
                              const std::string& itemName)
{
    Each("analytics: purchase",
         [&](AnalystInf& analyst) { analyst.BuyItem(currency, cost, itemType, itemName); });
}

void OrvaniAnalytics::RankUp(int beforeLv, int afterLv)
{
    Each("analytics: rank", [&](AnalystInf& analyst) { analyst.RankUp(beforeLv, afterLv); });
}

void OrvaniAnalytics::GameProgress(ProgressionStatus status, const std::string& class1,
                                   const std::string& class2, const std::string& class3)
{
    Each("analytics: progress",
         [&](AnalystInf& analyst) { analyst.GameProgress(status, class1, class2, class3); });
}

void OrvaniAnalytics::FinishTutorial(const std::string& a_contentId)
{
    Each("analytics: tutorial", [&](AnalystInf& analyst) { analyst.FinishTutorial(a_contentId); });
}

void OrvaniAnalytics::CustomEvent(const std::string& type, int value)
{
    Each("analytics: custom event", [&](AnalystInf& analyst) { analyst.CustomEvent(type, value); });
}

void OrvaniAnalytics::CreateRole()
{
    Each("analytics: new role", [](AnalystInf& analyst) { analyst.CreateRole(); });
}

void OrvaniAnalytics::GoBackToApp()
{
    Each("analytics: return", [](AnalystInf& analyst) { analyst.GoBackToApp(); });
}

} // namespace GameOrvani
