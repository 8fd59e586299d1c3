#pragma once

#include "client/publisher/outside/Outside.h"

namespace GameOrvani
{

/// Web pages over the game. A page speaks to the game by a link to an address of the message scheme.
class WebView
{
public:
    static constexpr std::string_view MessageScheme = "orvani";

    virtual ~WebView() = default;

    virtual void Load(const std::string& url) = 0;
    virtual void Post(const std::string& url, const std::string& body) = 0;
    virtual void Show() = 0;
    virtual void Hide() = 0;
    /// Of the page that is open, and that speaks.
    virtual std::string GetAddress() const = 0;
    /// Asks for the insets again.
    virtual void Arrange() = 0;
    virtual void SetUserAgent(const std::string& name) = 0;
    /// Whether the phone's back key leads to the last page.
    virtual void SetBackButton(bool isOn) = 0;

    struct Insets // pixels
    {
        int top = 0;
        int left = 0;
        int bottom = 0;
        int right = 0;
        friend bool operator==(const Insets&, const Insets&) = default;
    };
    /// Who hears of it, on the main thread.
    struct Listener
    {
        std::function<void(bool ok, const std::string& error)> loaded;
        std::function<void(const std::string& url)> message;
        std::function<void(const std::string& result)> scriptEnded;
        std::function<bool()> mayClose; // the player wants it gone
        std::function<Insets(int width, int height)> getInsets;
    };
    Listener listener;
};

template <> WebView& Outside<WebView>::GetStandIn();

} // namespace GameOrvani
