#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Label;
}

namespace Client
{

/// The time that is left, in seconds or with hundredths. It stands still while a story plays.
class CountDownLabel : public Engine::Component
{
public:
    enum class CountDownType
    {
        None,
        ShowSecondsType,
        ShowMilliSecondsType
    };

    Engine::Link<Engine::Label> LeftLabel;     // whole seconds, beside hundredths
    Engine::Link<Engine::Label> RightLabel;    // the hundredths, with their point
    Engine::Link<Engine::Label> LeftTimeLabel; // all of it, in seconds

    /// `showingInLast`: only the last second is shown.
    void StartCountDown(float duration, CountDownType type, bool showingInLast);
    void StopCountDown();

    /// As it is shown: seconds one by one, tenths in the last of them.
    static std::string FormatSeconds(float left);

private:
    void OnCreated() override { HideTimeLabel(); }
    void OnFrame() override;
    void RefreshText();
    void ShowTimeLabel() const;
    void HideTimeLabel() const;

    CountDownType showType{};
    float leftTime = 0;
    bool isCounting = false;
    bool showsLastSecond = false;
};

} // namespace Client
