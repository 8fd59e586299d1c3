#pragma once

#include "client/publisher/outside/WebView.h"
#include "engine/core/Math.h"
#include "engine/core/Object.h"

namespace GameOrvani
{

class OrvaniSDK;
struct WebMessage;
enum class MRP;

/// The one page of the publisher's that lies over the game, and what it says.
class OpenPage : public Engine::Object
{
public:
    using Texts = std::vector<std::pair<std::string, std::string>>; // in order

    explicit OpenPage(OrvaniSDK& sdk) : sdk(sdk) {}

    void SetUp();
    void open(MRP protocol, bool viewNeedChanged, bool needParams, Texts httpParams, bool isGet);
    void open(const std::string& url, bool viewNeedChanged, bool needParams, const Texts& httpParams,
              bool isGet);
    /// With a packet that tells who the player is.
    void innerServiceWithServerId(const std::string& sid, const std::string& targetUrl);
    void CloseWindow();
    bool IsOpen() const { return viewChanged; }

private:
    void OnLoadComplete(bool ok, const std::string& error);
    void OnReceivedMessage(const std::string& url);
    bool OnWebViewShouldCloseDefault();
    WebView::Insets InsetsForScreenOreitationDefault(int width, int height) const;
    void CloseView();
    /// Nothing comes of what the player began with a page.
    void GiveUp();
    void OnLoginMessage(const WebMessage& message);
    void OnServiceMessage(const WebMessage& message);
    void OnOpenMessage(const WebMessage& message);
    void OnNotifySizeMessage(const WebMessage& message);
    void CaptureNewAccount(const WebMessage& message);

    OrvaniSDK& sdk;
    bool viewChanged = false;
    Engine::Vector2 currentWebviewSize{100, 100}; // percent of the screen
};

} // namespace GameOrvani
