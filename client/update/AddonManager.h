#pragma once

namespace TavDaemon
{

/// One package of content that is installed once: the file "addon.jpg" of the data folder, where somebody has
/// put it, or else the one at "update.addonUrl" of the settings.
class AddonManager
{
public:
    static AddonManager& GetInstance();
    static std::filesystem::path GetAddonFilePath();

    void CheckAddonInfo();

private:
    static void UnzipAddonFile();

    bool isOnItsWay = false;
};

} // namespace TavDaemon
