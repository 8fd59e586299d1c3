#pragma once

#include "client/publisher/outside/WebView.h"
#include "client/publisher/standin/WebPage.h"
#include "engine/core/Ref.h"
#include "engine/net/HttpRequest.h"

namespace GameOrvani
{

class WebPagePanel;

/// Fetches pages and shows their address, texts, links and forms in the game's own interface. It follows
/// redirections and links, also those by which pages speak to the game, and runs no scripts.
class WebViewStandIn : public WebView
{
public:
    void Load(const std::string& url) override;
    void Post(const std::string& url, const std::string& body) override;
    void Show() override;
    void Hide() override;
    std::string GetAddress() const override { return address; }
    void Arrange() override;
    void SetUserAgent(const std::string& name) override { userAgent = name; }
    void SetBackButton(bool) override {} // there is none

    // What a player can do with it.
    void Follow(const std::string& link);
    /// `fields` are those that he has filled in.
    void Submit(size_t form, const Engine::Url::Fields& fields);
    void PressClose();

    const WebPage& GetPage() const { return page; }
    bool IsShown() const { return isShown; }
    bool IsLoading() const { return isLoading; }

private:
    void Fetch(Engine::HttpRequest request, int redirections = 0);
    void KeepCookies(const std::string& url, const Engine::HttpReply& reply);
    void OnReply(const std::string& url, const Engine::HttpReply& reply, int redirections);

    std::string userAgent;
    std::map<std::string, std::map<std::string, std::string>> cookies; // by site, while the program runs
    std::string address;
    WebPage page;
    bool isShown = false;
    bool isLoading = false;
    int number = 0; // of the page: what comes for an earlier one is passed over
    Engine::Ref<WebPagePanel> panel;
};

} // namespace GameOrvani
