#include "client/publisher/analytics/AnalystInf.h"
#include "client/publisher/outside/GameAnalytics.h"
#include "client/publisher/sdk/SDKData.h"
#include "engine/core/Text.h"

namespace GameOrvani
{

using Engine::Concat;
using Flow = GameAnalytics::Flow;
using Status = GameAnalytics::Status;

namespace
{

/// Progressions and resources for GameAnalytics.
class AnalystInfGA : public AnalystInf
{
    static GameAnalytics& Service() { return Outside<GameAnalytics>::Get(); }

    void Initialize(const OrvaniSetting& setting, const Json& info) override
    {
        const Json own = info["GameAnalytics"];
        Service().Start({setting.bundleVersion, own["GameKey"].ToText(), own["SecretKey"].ToText(),
                         setting.gameCurreny, setting.itemType});
    }
    void GetMoney(const std::string& currency, int amount, const std::string& srcItemType,
                  const std::string& srcItemName) override
    {
        Service().LogResource(Flow::Source, currency, amount, srcItemType, srcItemName);
    }
    void BuyItem(const std::string& currency, int cost, const std::string& itemType,
                 const std::string& itemName) override
    {
        Service().LogResource(Flow::Sink, currency, cost, itemType, itemName);
    }
    void RankUp(int beforeLv, int afterLv) override
    {
        Service().LogProgression(Status::Complete, {Concat("Rank ", beforeLv)}, afterLv - beforeLv);
        Service().LogProgression(Status::Start, {Concat("Rank ", afterLv)}, std::nullopt);
    }
    void GameProgress(ProgressionStatus status, const std::string& class1, const std::string& class2,
                      const std::string& class3) override
    {
        std::vector<std::string> parts{class1};
        for (const std::string& part : {class2, class3})
        {
            if (part.empty())
            {
                break;
            }
            parts.push_back(part);
        }
        Service().LogProgression(status == ProgressionStatus::COMPLETE ? Status::Complete
                                 : status == ProgressionStatus::FAIL   ? Status::Fail
                                                                       : Status::Start,
                                 parts, std::nullopt);
    }
    void CreateRole() override { Service().LogProgression(Status::Complete, {"Create Role"}, std::nullopt); }
};

} // namespace

std::unique_ptr<AnalystInf> AnalystInf::MakeGameAnalytics()
{
    return std::make_unique<AnalystInfGA>();
}

} // namespace GameOrvani
