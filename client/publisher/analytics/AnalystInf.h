#pragma once

#include "engine/core/Json.h"

namespace GameOrvani
{

struct OrvaniSetting;

enum class ProgressionStatus
{
    START = 1,
    COMPLETE = 2,
    FAIL = 3
};

/// "START"; the number of one without a name.
std::string NameOf(ProgressionStatus status);

/// Translates what a player has done into the words of one analytics service.
class AnalystInf
{
public:
    using Json = Engine::Json;

    virtual ~AnalystInf() = default;

    virtual void Initialize(const OrvaniSetting&, const Json& /*info*/) {}
    virtual void MRLoginFinish() {}
    virtual void LoginWithServerId(const std::string& /*character_name*/, int /*serverId*/) {}
    virtual void GetMoney(const std::string& /*currency*/, int /*amount*/, const std::string& /*srcItemType*/,
                          const std::string& /*srcItemName*/)
    {
    }
    virtual void BuyItem(const std::string& /*currency*/, int /*cost*/, const std::string& /*itemType*/,
                         const std::string& /*itemName*/)
    {
    }
    virtual void RankUp(int /*beforeLv*/, int /*afterLv*/) {}
    virtual void GameProgress(ProgressionStatus, const std::string& /*class1*/, const std::string& /*class2*/,
                              const std::string& /*class3*/)
    {
    }
    virtual void FinishTutorial(const std::string& /*contentId*/) {}
    virtual void CustomEvent(const std::string& /*type*/, int /*value*/) {}
    virtual void CreateRole() {}
    virtual void GoBackToApp() {}

    // Each stands in a source of its own.
    static std::unique_ptr<AnalystInf> MakeSocial();
    static std::unique_ptr<AnalystInf> MakeGoogle(bool enable);
    static std::unique_ptr<AnalystInf> MakeGameAnalytics();
    static std::unique_ptr<AnalystInf> MakeAdWords();
    static std::unique_ptr<AnalystInf> MakeAppsFlyer();
    static std::unique_ptr<AnalystInf> MakeMirabay();
    static std::unique_ptr<AnalystInf> MakeFirebase();
    static std::unique_ptr<AnalystInf> MakeEngine();
};

} // namespace GameOrvani
