#pragma once

#include "engine/scene/Component.h"

namespace GameOrvani
{

/// The plug-in's small button over the game, which opens pages of the publisher, and its banner before the
/// log-in.
class SDKFloatingMenu : public Engine::Component
{
public:
    bool bShowMenuAfterWebview = false;
    bool bUserHide = false; // by the player, in the plug-in: it stays away until the next log-in
    bool bIsShow = false;

    void ToggleMenu(bool isShow);
    void ShowBannerBeforeLogin();
    void SetUpBanner(const std::string& promoteBanner);
    void SetUpMenu(const std::string& promoteMenu);
    void SetUserNotHide() { bUserHide = false; }
    /// It was hidden for a page, and comes back now.
    void ReturnAfterWebview();

    // From the plug-in.
    void OnMenuUserHide(const std::string& res);
    void OnBannerResult(const std::string& res);
    void OnMenuResult(const std::string& res);

private:
    void OnCreated() override;
};

} // namespace GameOrvani
