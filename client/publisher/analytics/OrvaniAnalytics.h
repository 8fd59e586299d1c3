#pragma once

#include "client/publisher/analytics/AnalystInf.h"

namespace GameOrvani
{

/// Tells every analytics service that the publisher has switched on what a player has done. Before they are
/// known nothing is told.
class OrvaniAnalytics
{
public:
    using Json = Engine::Json;

    /// Once: by what the publisher has sent.
    static void Initialize(const Json& info);
    /// As before Initialize().
    static void Forget();

    static void MRLoginFinish();
    static void LoginWithServerId(const std::string& roleId, int serverId);
    static void GetMoney(const std::string& currency, int amount, const std::string& srcItemType,
                         const std::string& srcItemName);
    static void BuyItem(const std::string& currency, int cost, const std::string& itemType,
                        const std::string& itemName);
    static void RankUp(int beforeLv, int afterLv);
    static void GameProgress(ProgressionStatus status, const std::string& class1, const std::string& class2,
                             const std::string& class3);
    static void FinishTutorial(const std::string& a_contentId);
    static void CustomEvent(const std::string& type, int value);
    static void CreateRole();
    static void GoBackToApp();

    static bool ConfirmAndroidVersion();

private:
    static constexpr int ANDROID_VER_4_4 = 19;
    using Analysts = std::vector<std::unique_ptr<AnalystInf>>;
    static Analysts CreateAnalyst(const Json& info);
    template <class Call> static void Each(const char* what, Call&& call);

    static std::optional<Analysts> activeAnalyst;
};

} // namespace GameOrvani
