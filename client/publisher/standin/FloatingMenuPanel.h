#pragma once

#include "engine/core/Json.h"
#include "engine/scene/Component.h"

namespace GameOrvani
{

/// The publisher's floating menu where there is no phone: a ball at the screen's edge, which opens a list.
class FloatingMenuPanel : public Engine::Component
{
public:
    /// `answer` is the method that hears of a choice, and the choice.
    using Answer = std::function<void(const char* method, const std::string& chosen)>;

    /// `entries` are objects with "name" and "target".
    static void Toggle(bool isOn, const Engine::Json& entries, Answer answer);

    Engine::Link<Engine::Node> Ball;
    Engine::Link<Engine::Node> List;
    Engine::Link<Engine::Node> Entry; // what the list's entries are copies of

private:
    void OnFrame() override;

    void Fill(const Engine::Json& entries);
    void AddEntry(const std::string& name, int place, std::function<void()> chosen);

    Answer answer;
};

} // namespace GameOrvani
