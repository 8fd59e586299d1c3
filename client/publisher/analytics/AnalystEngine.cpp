#include "client/publisher/analytics/AnalystInf.h"
#include "client/publisher/outside/EngineAnalytics.h"
#include "client/publisher/sdk/SDKData.h"

namespace GameOrvani
{

namespace
{

/// Custom events for the engine's own service.
class AnalystEngine : public AnalystInf
{
    static void Tell(const std::string& event, const Json& parameters)
    {
        Outside<EngineAnalytics>::Get().CustomEvent(event, parameters);
    }
    static std::string User() { return SDKData::Get().UserId; }

    void LoginWithServerId(const std::string& character_name, int serverId) override
    {
        userIdParams.Set("userId", User());
        Tell("login",
             Json::Object({{"userId", User()}, {"character_name", character_name}, {"serverId", serverId}}));
    }
    void GetMoney(const std::string& currency, int amount, const std::string& srcItemType,
                  const std::string& srcItemName) override
    {
        Tell("get_money", Json::Object({{"userId", User()},
                                        {"srcItemType", srcItemType},
                                        {"srcItemName", srcItemName},
                                        {"amount", amount},
                                        {"currency", currency}}));
    }
    void BuyItem(const std::string& currency, int cost, const std::string& itemType,
                 const std::string& itemName) override
    {
        Tell("buy_item", Json::Object({{"userId", User()},
                                       {"itemType", itemType},
                                       {"itemName", itemName},
                                       {"cost", cost},
                                       {"currency", currency}}));
    }
    void RankUp(int beforeLv, int afterLv) override
    {
        Tell("rank_up", Json::Object({{"userId", User()}, {"beforeLv", beforeLv}, {"afterLv", afterLv}}));
    }
    void GameProgress(ProgressionStatus status, const std::string& class1, const std::string& class2,
                      const std::string& class3) override
    {
        Tell("game_progress", Json::Object({{"userId", User()},
                                            {"status", NameOf(status)},
                                            {"class1", class1},
                                            {"class2", class2},
                                            {"class3", class3}}));
    }
    void FinishTutorial(const std::string& contentId) override
    {
        Tell("finish_tutorial", Json::Object({{"userId", User()}, {"contentId", contentId}}));
    }
    void CustomEvent(const std::string& type, int value) override
    {
        Tell(type, Json::Object({{"value", value}}));
    }
    void CreateRole() override { Tell("create_role", userIdParams.Clone()); }

    Json userIdParams = Json::Object(); // nothing before the first log-in
};

} // namespace

std::unique_ptr<AnalystInf> AnalystInf::MakeEngine()
{
    return std::make_unique<AnalystEngine>();
}

} // namespace GameOrvani
