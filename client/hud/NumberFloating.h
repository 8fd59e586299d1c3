#pragma once

#include "client/actors/ActorEnums.h"
#include "client/hud/ChatBubble.h"
#include "client/records/HeroEnums.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Widget;
}

namespace TavGamePlay
{
class Actor;
}

namespace TavNotification
{
class TavEventArgs;
}

namespace Client
{

class HUDText;

/// What floats over a fighter: damage and healing in coloured digits, words for what it shrugs off, names of
/// buffs, and what it says.
class NumberFloating : public Engine::Component
{
public:
    using DamageResultTypes = TavGamePlay::DamageResultTypes;

    Engine::Link<Engine::Widget> Widget;
    Engine::Link<HUDText> DodgeHud;
    Engine::Link<HUDText> NormalHud;
    Engine::Link<HUDText> CriticalHud;
    Engine::Link<HUDText> BuffHud;
    Engine::Link<HUDText> BlockHud;
    Engine::Link<Engine::Node> LeftChatBubble;
    Engine::Link<Engine::Sprite> LeftChatBubbleBg;
    Engine::Link<Engine::Label> LeftChatBubbleLabel;
    Engine::Link<Engine::Node> RightChatBubble;
    Engine::Link<Engine::Sprite> RightChatBubbleBg;
    Engine::Link<Engine::Label> RightChatBubbleLabel;

    void ConfigPositionInfo(TavGamePlay::Actor& actor, Engine::Node& place);

    /// Below 0 it heals. `side` is that of whoever was hit.
    void DamageShow(int value, BattleSide side, DamageResultTypes result);
    void BlockDamageShow(int value);
    void ShieldAbsorbDamageShow(int value);
    void ShowImmuneHint(TavGamePlay::ImmuneTextType type);
    void ShowInterruptHint();
    void ShowBuffHint(const std::string& name);

    void HideForDuration(float seconds);
    void ShowNumberFloating();

    void ShowChatBubble(int bodyPart, const std::string& text, bool restrictInScreen);
    void DisableChatBubble();

    /// In the letters of the digits' font; empty for what shows nothing.
    static std::string GetNumberText(int value, BattleSide side, DamageResultTypes result);
    static std::string GetDigits(int value, std::string_view color);

private:
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override { DisableChatBubble(); }
    void OnFightOver(Engine::Object*, TavNotification::TavEventArgs*) { DisableChatBubble(); }
    void UpdateChatBubble(bool isNew);
    ChatBubble GetBubble(bool isLeft) const;

    Engine::Ref<TavGamePlay::Actor> actor;
    float hiddenFor = 0;
    bool isChoosingTarget = false;
    Engine::Ref<Engine::Node> speaker;
    std::string chatText;
    bool isKeptInScreen = false;
    bool isTalking = false;
    bool isBubbleLeft = false;
};

} // namespace Client
