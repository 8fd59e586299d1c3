#pragma once

#include "client/publisher/sdk/Account.h"
#include "engine/scene/Component.h"

namespace GameOrvani
{

/// Tries the publisher's layer without the game: buttons for what it can do, and what came of the last one.
/// Put it on a node of any scene.
class SDKTest : public Engine::Component
{
public:
    /// A line break after 50 characters, and then after every 50 that follow.
    static std::string InsertFormat(std::string text);

private:
    void OnStarted() override;
    void OnGui() override;

    void Init();
    void ReInit();
    void NextLanguage();
    void receiveMsg(const std::string& text) { recevMsg = text; }
    void OnLanguage(const std::string& code) { recevMsg = "change Language : " + code; }
    void OnTexts() { recevMsg = "resourceLanguage success:"; }
    void OnLogin(const Account::Texts& data);

    std::string recevMsg;
    std::string buildDate;
    int lang_index = 0;
    bool isTokenAwaited = false;
};

} // namespace GameOrvani
