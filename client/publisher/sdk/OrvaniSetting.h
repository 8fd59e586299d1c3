#pragma once

namespace GameOrvani
{

/// What the publisher gives a game: "OrvaniSDK/Setting" among the built-in resources, and the keys, which
/// stand under "publisher" in the settings file.
struct OrvaniSetting
{
    std::string AES_KEY;
    std::string AES_IV;
    std::string MD5_KEY;
    bool USE_MR_LANGUAGE = true; // the publisher decides the language, not the game
    std::string productName;
    std::string icon; // of its window: a picture
    std::string bundleIdentifier;
    std::string bundleVersion;
    std::string packageVersion = "0"; // a decimal number
    std::vector<std::string> gameCurreny;
    std::vector<std::string> itemType;

    /// Without the resource its fields stay as they are here, and the log says so.
    static OrvaniSetting Load();
};

} // namespace GameOrvani
