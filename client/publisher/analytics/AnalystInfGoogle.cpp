#include "client/base/Settings.h"
#include "client/publisher/analytics/AnalystInf.h"
#include "client/publisher/outside/GoogleTracker.h"
#include "client/publisher/sdk/SDKData.h"
#include "engine/core/Text.h"

namespace GameOrvani
{

using Engine::Concat;
using Engine::ToText;

namespace
{

/// Hits for Google Analytics. Switched off by the publisher, it still tells of tutorials and custom events,
/// under a tracking id of the game's own.
class AnalystInfGoogle : public AnalystInf
{
public:
    explicit AnalystInfGoogle(bool enable) : enable(enable) {}

private:
    void Initialize(const OrvaniSetting& setting, const Json& info) override
    {
        bAfterMRLogin = false;
        Outside<GoogleTracker>::Get().Start(
            {.trackingCode = enable ? info["GoogleAnalytics"]["TrackingCode"].ToText()
                                    : Client::Settings::GetText("publisher.googleTrackingId"),
             .productName = std::string(Engine::Trim(setting.productName)),
             .bundleIdentifier = setting.bundleIdentifier,
             .bundleVersion = setting.bundleVersion,
             .isEnabled = enable});
    }
    void MRLoginFinish() override { bAfterMRLogin = true; }

    void LoginWithServerId(const std::string&, int serverId) override
    {
        Tell("Login", "Complete", ToText(serverId), 1);
    }
    void GetMoney(const std::string& currency, int amount, const std::string& srcItemType,
                  const std::string& srcItemName) override
    {
        Tell("GetMoney", Concat(srcItemType, " : ", srcItemName), currency, amount);
    }
    void BuyItem(const std::string& currency, int cost, const std::string& itemType,
                 const std::string& itemName) override
    {
        Tell("BuyItem", Concat(itemType, " : ", itemName), currency, cost);
    }
    void RankUp(int beforeLv, int afterLv) override
    {
        const int64_t gained = int64_t(afterLv) - beforeLv;
        Tell("Player Rank", "Complete", ToText(beforeLv), gained);
        Tell("Player Rank", "Start", ToText(afterLv), gained);
    }
    void GameProgress(ProgressionStatus status, const std::string& class1, const std::string& class2,
                      const std::string& class3) override
    {
        Tell("Game Progress", NameOf(status), Concat(class1, " : ", class2, " : ", class3), 0);
    }
    void FinishTutorial(const std::string& contentId) override
    {
        TellAnyway("Finish Tutorial", "Complete", contentId, 0);
    }
    void CustomEvent(const std::string& type, int value) override { TellAnyway("custom", type, "", value); }
    void CreateRole() override { Tell("Create Role", "Complete", "", 0); }

    void Tell(const std::string& category, const std::string& action, const std::string& label, int64_t value)
    {
        if (enable)
        {
            TellAnyway(category, action, label, value);
        }
    }
    void TellAnyway(const std::string& category, const std::string& action, const std::string& label,
                    int64_t value)
    {
        const std::string user = bAfterMRLogin ? SDKData::Get().UserId : "";
        Outside<GoogleTracker>::Get().LogEvent({category, action, label, value, user});
    }

    bool enable;
    bool bAfterMRLogin = false;
};

} // namespace

std::unique_ptr<AnalystInf> AnalystInf::MakeGoogle(bool enable)
{
    return std::make_unique<AnalystInfGoogle>(enable);
}

} // namespace GameOrvani
