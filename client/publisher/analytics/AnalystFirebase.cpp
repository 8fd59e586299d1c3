#include "client/publisher/analytics/AnalystInf.h"
#include "client/publisher/outside/Firebase.h"
#include "client/publisher/sdk/SDKData.h"
#include "engine/core/Log.h"

#include <atomic>

namespace GameOrvani
{

using Engine::Log;

namespace
{

/// Events for Firebase, from the moment when the phone is known to have what it needs.
class AnalystFirebase : public AnalystInf
{
    static Firebase& Service() { return Outside<Firebase>::Get(); }

    void Initialize(const OrvaniSetting&, const Json&) override
    {
        const auto checked = [isAvailable = dependencyStatus](const std::string& problem)
        {
            if (!problem.empty())
            {
                Log::Error("Could not resolve all Firebase dependencies: " + problem);
                return;
            }
            Log::Info("Enabling data collection.");
            Service().EnableCollection();
            Service().LogEvent("app_open", Json::Object());
            *isAvailable = true;
        };
        Service().CheckDependencies(checked);
    }
    void MRLoginFinish() override
    {
        if (*dependencyStatus)
        {
            Service().SetUserProperty("mrID", "Google");
            Service().SetUserId(SDKData::Get().UserId);
        }
    }
    void LoginWithServerId(const std::string&, int serverId) override
    {
        Tell("login", Json::Object({{"server_id", serverId}}));
    }
    void GetMoney(const std::string& currency, int amount, const std::string& srcItemType,
                  const std::string& srcItemName) override
    {
        Trade("get_money", currency, amount, srcItemType, srcItemName);
    }
    void BuyItem(const std::string& currency, int cost, const std::string& itemType,
                 const std::string& itemName) override
    {
        Trade("buy_item", currency, cost, itemType, itemName);
    }
    void RankUp(int beforeLv, int afterLv) override
    {
        Tell("level_up", Json::Object({{"before", beforeLv}, {"after", afterLv}}));
    }
    void GameProgress(ProgressionStatus status, const std::string& class1, const std::string& class2,
                      const std::string& class3) override
    {
        Tell("GameProgress",
             Json::Object(
                 {{"status", NameOf(status)}, {"class1", class1}, {"class2", class2}, {"class3", class3}}));
    }
    void FinishTutorial(const std::string& contentId) override
    {
        Tell("tutorial_complete", Json::Object({{"contentId", contentId}}));
    }
    void CustomEvent(const std::string& type, int value) override
    {
        Tell(type, Json::Object({{"value", value}}));
    }
    void CreateRole() override { Tell("create_role", Json::Object()); }

    void Trade(const std::string& event, const std::string& currency, int price, const std::string& itemType,
               const std::string& itemName)
    {
        Tell(event, Json::Object({{"item_category", itemType},
                                  {"item_name", itemName},
                                  {"price", price},
                                  {"currency", currency}}));
    }
    void Tell(const std::string& event, const Json& parameters)
    {
        if (*dependencyStatus)
        {
            Service().LogEvent(event, parameters);
        }
    }

    // The check may end after this has.
    std::shared_ptr<std::atomic<bool>> dependencyStatus = std::make_shared<std::atomic<bool>>(false);
};

} // namespace

std::unique_ptr<AnalystInf> AnalystInf::MakeFirebase()
{
    return std::make_unique<AnalystFirebase>();
}

} // namespace GameOrvani
