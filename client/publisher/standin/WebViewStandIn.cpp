#include "client/publisher/standin/WebViewStandIn.h"
#include "client/publisher/standin/StandInPanel.h"
#include "client/publisher/standin/WebPagePanel.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/graphics/Display.h"
#include "engine/net/Http.h"

namespace GameOrvani
{

using Engine::Url;

template <> WebView& Outside<WebView>::GetStandIn()
{
    static WebViewStandIn view;
    return view;
}

void WebViewStandIn::Load(const std::string& url)
{
    Fetch({.url = url});
}

void WebViewStandIn::Post(const std::string& url, const std::string& body)
{
    Fetch({.url = url, .method = "POST", .body = body});
}

void WebViewStandIn::Fetch(Engine::HttpRequest request, int redirections)
{
    request.headers.emplace_back("User-Agent", userAgent);
    std::string known;
    for (const auto& [name, value] : cookies[Url::GetOrigin(request.url)])
    {
        known += Engine::Concat(known.empty() ? "" : "; ", name, "=", value);
    }
    if (!known.empty())
    {
        request.headers.emplace_back("Cookie", known);
    }
    request.isRedirected = false; // a page may lead back into the game
    const std::string url = request.url;
    isLoading = true;
    if (page.items.empty())
    {
        Arrange();
    }
    Engine::Http::Send(std::move(request),
                       [this, url, redirections, wanted = ++number](const Engine::HttpReply& reply)
                       {
                           if (wanted == number)
                           {
                               isLoading = false;
                               KeepCookies(url, reply);
                               OnReply(url, reply, redirections);
                           }
                       });
}

void WebViewStandIn::KeepCookies(const std::string& url, const Engine::HttpReply& reply)
{
    for (const auto& [header, text] : reply.headers)
    {
        const std::string pair = text.substr(0, text.find(';'));
        const size_t equals = pair.find('=');
        if (header != "set-cookie" || equals == std::string::npos)
        {
            continue;
        }
        auto& own = cookies[Url::GetOrigin(url)];
        const std::string name(Engine::Trim(pair.substr(0, equals)));
        const std::string value = pair.substr(equals + 1);
        const bool isTakenBack =
            value.empty() || Engine::ToLower(text).find("max-age=0") != std::string::npos;
        if (isTakenBack)
        {
            own.erase(name);
        }
        else
        {
            own[name] = value;
        }
    }
}

void WebViewStandIn::OnReply(const std::string& url, const Engine::HttpReply& reply, int redirections)
{
    constexpr int limit = 10;
    const std::string location(reply.GetHeader("location"));
    if (reply.status >= 300 && reply.status < 400 && !location.empty() && redirections < limit)
    {
        address = url;
        const std::string target = Url::Resolve(url, location);
        if (Url::GetScheme(target) == MessageScheme)
        {
            Follow(target);
        }
        else
        {
            Fetch({.url = target}, redirections + 1);
        }
        return;
    }
    address = url;
    if (reply.IsOk())
    {
        page = WebPage::Read(reply.body);
    }
    else
    {
        Engine::Log::Warning(Engine::Concat("a page of ", Url::GetOrigin(url), ": ", reply.Describe()));
        page = {.items = {{.text = StandInPanel::Say("phone_pageFailed")}}};
    }
    Arrange();
    if (listener.loaded)
    {
        listener.loaded(reply.IsOk(), reply.IsOk() ? "" : reply.Describe());
    }
}

void WebViewStandIn::Follow(const std::string& link)
{
    const std::string target = Url::Resolve(address, link);
    if (Url::GetScheme(target) != MessageScheme)
    {
        Load(target);
    }
    else if (listener.message)
    {
        listener.message(target);
    }
}

void WebViewStandIn::Submit(size_t form, const Url::Fields& fields)
{
    const WebPage::Form& sent = page.forms.at(form);
    Url::Fields all = sent.hidden;
    all.insert(all.end(), fields.begin(), fields.end());
    const std::string target = Url::Resolve(address, sent.action);
    const std::string text = Url::WriteForm(all);
    // What its address asks for makes room for the fields.
    if (sent.isPost)
    {
        Post(target, text);
    }
    else
    {
        Load(target.substr(0, target.find_first_of("?#")) + "?" + text);
    }
}

void WebViewStandIn::PressClose()
{
    if (!listener.mayClose || listener.mayClose())
    {
        Hide();
    }
}

void WebViewStandIn::Show()
{
    isShown = true;
    if (!panel)
    {
        Engine::Node* const made = StandInPanel::Add("UI/WebPage");
        panel = made != nullptr ? made->Get<WebPagePanel>() : nullptr;
    }
    if (panel)
    {
        panel->closed = [this] { PressClose(); };
        panel->followed = [this](const std::string& target) { Follow(target); };
        panel->submitted = [this](size_t form, const Url::Fields& fields) { Submit(form, fields); };
        panel->GetNode().SetActive(true);
        Arrange();
    }
}

void WebViewStandIn::Hide()
{
    isShown = false;
    isLoading = false;
    ++number; // nobody waits for what is on its way
    page = {};
    address.clear();
    if (panel)
    {
        panel->GetNode().SetActive(false);
    }
}

void WebViewStandIn::Arrange()
{
    if (panel && isShown && listener.getInsets)
    {
        panel->SetInsets(listener.getInsets(Engine::Display::GetWidth(), Engine::Display::GetHeight()));
        const WebPage waiting{.items = {{.text = "…"}}}; // an empty page would look broken
        panel->Show(address, isLoading && page.items.empty() ? waiting : page);
    }
}

} // namespace GameOrvani
