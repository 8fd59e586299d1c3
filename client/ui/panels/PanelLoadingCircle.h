#pragma once

#include "engine/scene/Component.h"

namespace Engine
{
class Label;
}

namespace TavGameUI
{

/// Covers the screen while somebody waits for a panel or for the server, and says so after a second. Its node
/// is on as long as anybody waits. Whoever has waited for half a minute is given up; for a request, which
/// counts down meanwhile, the connection hears of it.
class PanelLoadingCircle : public Engine::Component
{
public:
    static constexpr float TIME_OUT_DURATION = 30;

    Engine::Link<Engine::Node> LoadingCircle;
    Engine::Link<Engine::Node> CountDownContainer;
    Engine::Link<Engine::Label> CountDownLabel;

    /// By a name of his own, once: who is waiting already goes on.
    void Begin(const std::string& who, bool isRequest);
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
        float duration = 0;
    };

    void GiveUpLateOnes();
    void RefreshCountDownLabel();

    std::vector<Wait> waits;
    float timer = 0; // since it was switched on
    bool isShowingCircle = false;
    bool isCountingDown = false; // whenever there is a request
};

} // namespace TavGameUI
