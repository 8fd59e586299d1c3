#pragma once

#include "engine/scene/Component.h"

namespace Engine
{
class Label;
}

namespace TavGameUI
{

/// There while a panel or an answer of the server is on its way, and seen after a second. Where the player
/// can do nothing before that it covers the screen. Whoever has waited for half a minute is given up; for a
/// request, which counts down meanwhile, the connection hears of it.
class PanelLoadingCircle : public Engine::Component
{
public:
    static constexpr float TIME_OUT_DURATION = 30;

    Engine::Link<Engine::Node> LoadingCircle;
    Engine::Link<Engine::Node> CountDownContainer;
    Engine::Link<Engine::Label> CountDownLabel;

    /// By a name of his own, once: who is waiting already goes on.
    void Begin(const std::string& who, bool isRequest, bool keepsFingersOff = true);
    void End(const std::string& who);
    bool IsWaiting(const std::string& who) const;

private:
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override { waits.clear(); }

    struct Wait
    {
        std::string who;
        bool isRequest = false;
        bool keepsFingersOff = true;
        float duration = 0;
    };

    void GiveUpLateOnes();
    void Cover() const;
    void RefreshCountDownLabel();

    std::vector<Wait> waits;
    float timer = 0; // since it was switched on
    bool isShowingCircle = false;
    bool isCountingDown = false; // whenever there is a request
};

} // namespace TavGameUI
