#include "client/publisher/analytics/AnalystInf.h"
#include "client/publisher/outside/SocialNetwork.h"
#include "client/publisher/sdk/SDKData.h"

namespace GameOrvani
{

namespace
{

/// The social network's app events.
class AnalystInfFB : public AnalystInf
{
    static void Tell(const std::string& name, const Json& parameters)
    {
        Outside<SocialNetwork>::Get().LogEvent(name, parameters);
    }
    static std::string User() { return SDKData::Get().UserId; }

    void LoginWithServerId(const std::string& character_name, int serverId) override
    {
        Tell("login",
             Json::Object({{"userId", User()}, {"character_name", character_name}, {"serverId", serverId}}));
    }
    void RankUp(int, int afterLv) override
    {
        Tell("fb_mobile_level_achieved", Json::Object({{"fb_level", afterLv}}));
    }
    void GameProgress(ProgressionStatus status, const std::string& class1, const std::string& class2,
                      const std::string& class3) override
    {
        Tell("gameProgress", Json::Object({{"userId", User()},
                                           {"status", static_cast<int>(status)},
                                           {"class1", class1},
                                           {"class2", class2},
                                           {"class3", class3}}));
    }
    void FinishTutorial(const std::string& contentId) override
    {
        Tell("fb_mobile_tutorial_completion",
             Json::Object({{"fb_content_id", contentId}, {"fb_success", 1}}));
    }
    void CustomEvent(const std::string& type, int value) override
    {
        Tell(type, Json::Object({{"userId", User()}, {"value", value}}));
    }
    void CreateRole() override { Tell("createRole", Json::Object({{"userId", User()}})); }
};

} // namespace

std::unique_ptr<AnalystInf> AnalystInf::MakeSocial()
{
    return std::make_unique<AnalystInfFB>();
}

} // namespace GameOrvani
