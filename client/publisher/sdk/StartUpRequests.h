#pragma once

#include "engine/core/Json.h"
#include "engine/scene/Routine.h"

namespace GameOrvani
{

class OrvaniSDK;
class SDKFloatingMenu;
enum class MRP;

/// What the publisher's servers are asked as the game starts: who else is to hear of the player, the menu,
/// the banner, the language and its texts. Each routine is one request.
class StartUpRequests : public Engine::Object
{
public:
    explicit StartUpRequests(OrvaniSDK& sdk) : sdk(sdk) {}

    void Start();
    Engine::Routine CheckEnv(std::string gameCode, int version, std::function<void(bool)> answered);
    /// With the menu, the banner and the texts, once the language is known.
    void GoOn();
    /// Of a newer version of the game.
    void HandleUpdateNotify();

    bool IsOver() const { return isOver; }

private:
    using Json = Engine::Json;

    Engine::Routine GetPromoteInfoFromServer();
    Engine::Routine GetBannerAndMenuAndLangRes();
    /// What the floating menu or the banner shows; the name is for the log.
    Engine::Routine GetMenuPart(const char* name, MRP endpoint,
                                void (SDKFloatingMenu::*setUp)(const std::string&));
    void UsePromoteInfo(const Json& info);

    OrvaniSDK& sdk;
    bool isOver = false;
    bool menuEnable = false;
    bool bannerEnable = false;
};

} // namespace GameOrvani
