#pragma once

#include "client/publisher/outside/WebView.h"
#include "client/publisher/standin/WebPage.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Label;
class Widget;
} // namespace Engine

namespace GameOrvani
{

/// Shows a page's title or address, its texts and its links, one below the other.
class WebPagePanel : public Engine::Component
{
public:
    Engine::Link<Engine::Widget> Frame;
    Engine::Link<Engine::Label> Address;
    Engine::Link<Engine::Node> Close;
    Engine::Link<Engine::Node> View; // scrolls
    // What the lines of a page are copies of.
    Engine::Link<Engine::Node> Heading;
    Engine::Link<Engine::Node> Text;
    Engine::Link<Engine::Node> Link;
    Engine::Link<Engine::Node> Field;
    Engine::Link<Engine::Node> Button;

    std::function<void()> closed;
    std::function<void(const std::string& target)> followed;
    std::function<void(size_t form, const Engine::Url::Fields& fields)> submitted;

    void Show(const std::string& address, const WebPage& page);
    /// Pixels of the screen around the page.
    void SetInsets(const WebView::Insets& insets);

private:
    void OnFrame() override; // the back key closes it
    void SelectFirst(const WebPage& page);
    Engine::Node& AddItem(const WebPage::Item& item);
    Engine::Url::Fields ReadFields(size_t form) const;

    void AddTick(const WebPage::Item& item, Engine::Node& line);
    void AddChoice(const WebPage::Item& item, Engine::Node& line);

    struct Input
    {
        size_t form;
        std::string name;
        /// Nothing for a box that isn't ticked.
        std::function<std::optional<std::string>()> read;
    };
    std::vector<Input> inputs;
    std::vector<std::function<void()>> ticks; // shows each as it is
    /// Which input is ticked, by the form and the name that it shares with others.
    std::map<std::pair<size_t, std::string>, std::shared_ptr<std::optional<size_t>>> alternatives;
    std::vector<Engine::Link<Engine::Node>> lines;
};

} // namespace GameOrvani
