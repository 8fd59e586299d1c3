/*
 * Turns the results of a fight into short strings for the HUDText channels, and drives one speech
 * bubble that has a left and a right form. ConfigPositionInfo has to come first, as it binds the
 * fighter without whom ShowChatBubble does nothing. Numbers pass from DamageShow through
 * GetNumberText and GetDigits to a channel, while hints go to theirs directly. OnFrame ends a
 * timed hiding, hides the node while a target is chosen and keeps a restricted bubble on screen.
 * Both kinds of hiding work through the node's scale.
 */
#include "client/hud/NumberFloating.h"
#include "client/actors/Actor.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/TargetChoice.h"
#include "client/hud/HudColors.h"
#include "client/hud/HudEffects.h"
#include "client/hud/HUDText.h"
#include "client/render/camera/UIFollowTarget.h"
#include "engine/core/Describe.h"
#include "engine/core/Numbers.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

using TavGamePlay::ImmuneTextType;
using TavGamePlay::TargetChoice;

namespace
{

constexpr int HealFontSize = 70;

const char* GetImmuneWord(ImmuneTextType type)
{
    // The order has to follow the numbers of ImmuneTextType, since the value itself is the index.
    // Anything beyond the last word gives an empty string, a negative value too once it is cast to
    // size_t. The literals outlive the local array, so a pointer to one may be returned.
    constexpr std::array words{"controlImmune", "physicsImmune", "magicImmune", "interImmune", "immune"};
    const auto index = static_cast<size_t>(type);
    return index < words.size() ? words[index] : "";
}

} // namespace

void NumberFloating::ConfigPositionInfo(TavGamePlay::Actor& newActor, Engine::Node& place)
{
    if (actor != &newActor) // the one before may have hidden them
    {
        Widget->SetAlpha(1);
        ShowNumberFloating();
    }
    actor = &newActor;
    GetNode().SetParent(Services::scenePanels.Get(), false);
    GetNode().SetLocalScale(Engine::Vector3(1));
    DisableChatBubble();
    if (auto* follower = Get<UIFollowTarget>())
    {
        // The follower gets its own offset back, so only the node it follows changes.
        follower->Follow(place, follower->Offset);
    }
}

std::string NumberFloating::GetDigits(int value, std::string_view color)
{
    std::string text;
    // Each digit carries its own colour prefix, so 305 with "b" becomes "b3b0b5". The sign is
    // dropped, and widening to 64 bits first keeps std::abs defined for the lowest int.
    for (char digit : Engine::ToText(std::abs(static_cast<int64_t>(value))))
    {
        text += color;
        text += digit;
    }
    return text;
}

std::string NumberFloating::GetNumberText(int value, BattleSide side, DamageResultTypes result)
{
    if (value < 0)
    {
        // Healing of 120 arrives as -120 and reads "hpg+g1g2g0".
        return "hpg+" + GetDigits(value, "g");
    }
    if (value == 0 && result == DamageResultTypes::Block)
    {
        return "";
    }
    const bool isMine = side == BattleSide::Player;
    const bool isCritical = result == DamageResultTypes::Critical;
    const char* color = isMine ? "r" : isCritical ? "y" : "gol";
    const char* word = !isCritical || value == 0 ? "" : isMine ? "rCritical" : "yCritical";
    // A hit of 0 that was not blocked still shows as 1, without the critical word. A critical 25
    // gives "rCriticalr2r5" on the player's side and "yCriticaly2y5" on the other, where a normal
    // 25 gives "gol2gol5".
    return word + GetDigits(std::max(value, 1), color);
}

void NumberFloating::DamageShow(int value, BattleSide side, DamageResultTypes result)
{
    switch (result)
    {
    case DamageResultTypes::Miss:
        DodgeHud->Add("Dodge", HudColors::White);
        return;
    case DamageResultTypes::Immune_Physical:
        DodgeHud->Add(GetImmuneWord(ImmuneTextType::Physical), HudColors::White);
        return;
    case DamageResultTypes::Immune_Spell:
        DodgeHud->Add(GetImmuneWord(ImmuneTextType::Spell), HudColors::White);
        return;
    default:
        break;
    }
    if (const std::string text = GetNumberText(value, side, result); !text.empty())
    {
        // A critical heal goes through CriticalHud too, but keeps the healing text and
        // HealFontSize.
        HUDText& channel = result == DamageResultTypes::Critical ? *CriticalHud : *NormalHud;
        channel.Add(text, HudColors::White, 0, value < 0 ? HealFontSize : 0);
    }
}

void NumberFloating::BlockDamageShow(int value)
{
    DodgeHud->Add("blockW" + GetDigits(value, "b"), HudColors::White);
}

void NumberFloating::ShieldAbsorbDamageShow(int value)
{
    DodgeHud->Add("absorb" + GetDigits(value, "b"), HudColors::White);
}

void NumberFloating::ShowImmuneHint(ImmuneTextType type)
{
    DodgeHud->Add(GetImmuneWord(type), HudColors::Yellow);
}

void NumberFloating::ShowInterruptHint()
{
    BlockHud->Add("interrupt", HudColors::Yellow);
}

void NumberFloating::ShowBuffHint(const std::string& name)
{
    BuffHud->Add(name, HudColors::Yellow);
}

void NumberFloating::HideForDuration(float seconds)
{
    // The node is scaled to nothing rather than switched off, since OnFrame has to go on counting
    // down. A new call replaces the time that was left. With 0 no countdown runs, so it stays
    // hidden until something else sets the scale again.
    hiddenFor = seconds;
    GetNode().SetLocalScale(Engine::Vector3(0));
}

void NumberFloating::ShowNumberFloating()
{
    hiddenFor = 0;
    GetNode().SetLocalScale(Engine::Vector3(1));
}

/// A buff that outlives the fight goes on talking, and panels cover the field by then.
void NumberFloating::OnEnabled()
{
    TavNotification::NotificationCenter::GetInstance().AddWhileOn<&NumberFloating::OnFightOver>(
        TavNotification::Events::BATTLE_IS_END, *this);
}

void NumberFloating::OnFrame()
{
    if (hiddenFor > 0)
    {
        hiddenFor -= Engine::Time::Delta();
        if (hiddenFor <= 0)
        {
            ShowNumberFloating();
        }
    }
    const bool isChoosing = actor && TargetChoice::Of(actor->GetBattle()).isOn;
    // Only a change of state touches the scale; set in every frame, it would undo the zero of
    // HideForDuration at once.
    if (isChoosing != isChoosingTarget)
    {
        isChoosingTarget = isChoosing;
        GetNode().SetLocalScale(Engine::Vector3(isChoosing ? 0.0f : 1.0f));
    }
    if (isKeptInScreen)
    {
        UpdateChatBubble(false);
    }
}

void NumberFloating::ShowChatBubble(int bodyPart, const std::string& text, bool restrictInScreen)
{
    if (actor)
    {
        speaker = &actor->GetActorPartByIndex(bodyPart);
        chatText = text;
        isKeptInScreen = restrictInScreen;
        UpdateChatBubble(true);
    }
}

void NumberFloating::DisableChatBubble()
{
    GetBubble(true).Show(false);
    GetBubble(false).Show(false);
    isTalking = false;
    speaker = nullptr;
    chatText.clear();
    isKeptInScreen = false;
}

ChatBubble NumberFloating::GetBubble(bool isLeft) const
{
    return isLeft ? ChatBubble{LeftChatBubble.Get(), LeftChatBubbleBg.Get(), LeftChatBubbleLabel.Get()}
                  : ChatBubble{RightChatBubble.Get(), RightChatBubbleBg.Get(), RightChatBubbleLabel.Get()};
}

void NumberFloating::UpdateChatBubble(bool isNew)
{
    if (!speaker || !Services::uiCamera)
    {
        return;
    }
    const Engine::Vector3 place = HudEffects::ToInterface(speaker->GetPosition());
    const bool isLeft = ChatBubble::IsLeft(Services::uiCamera->ToLocal(place).x, isTalking, isBubbleLeft);
    const ChatBubble bubble = GetBubble(isLeft);
    // Text and place are set for new words or a change of side only. In the frames between, a
    // restricted bubble is just pushed back into the screen, and a free one stays where it first
    // appeared.
    if (isNew || !isTalking || isLeft != isBubbleLeft)
    {
        isTalking = true;
        isBubbleLeft = isLeft;
        GetBubble(!isLeft).Show(false);
        bubble.SetText(chatText);
        bubble.node->SetPosition(place);
        bubble.Show(true);
    }
    if (isKeptInScreen)
    {
        bubble.KeepInScreen();
    }
}

} // namespace Client

DESCRIBE(Client::NumberFloating, Engine::Component)
{
    Field("Widget", &Self::Widget);
    Field("DodgeHud", &Self::DodgeHud);
    Field("NormalHud", &Self::NormalHud);
    Field("CriticalHud", &Self::CriticalHud);
    Field("BuffHud", &Self::BuffHud);
    Field("BlockHud", &Self::BlockHud);
    Field("LeftChatBubble", &Self::LeftChatBubble);
    Field("LeftChatBubbleBg", &Self::LeftChatBubbleBg);
    Field("LeftChatBubbleLabel", &Self::LeftChatBubbleLabel);
    Field("RightChatBubble", &Self::RightChatBubble);
    Field("RightChatBubbleBg", &Self::RightChatBubbleBg);
    Field("RightChatBubbleLabel", &Self::RightChatBubbleLabel);
}
