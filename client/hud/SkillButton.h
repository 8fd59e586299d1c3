#pragma once

#include "client/hud/CastButton.h"

namespace Engine
{
class Label;
class RotationTween;
class Table;
class Texture;
} // namespace Engine

namespace Client
{

enum class SkillReleaseTypes;

/// Casts one skill of one hero. The button of a fallen hero's big skill brings him back.
class SkillButton : public CastButton
{
public:
    enum class SkillStatus
    {
        None,
        Ready,
        InInitCD,
        WaitingToCD, // cast, but the server has not said so yet
        InCD,
        InChargeCD, // charges are left: half a second
        InTrigger,  // a second tap sets it off
        Disable,
        WaitingToRevive
    };

    Engine::Link<Engine::Sprite> ReviveBtn;
    Engine::Link<Engine::Table> ReviveTable;
    Engine::Link<Engine::Picture> ReviveCostCoin;
    Engine::Link<Engine::Picture> ReviveCostDiamond;
    Engine::Link<Engine::Label> ReviveCostLabel;
    Engine::Link<Engine::Node> AutoReviveObj;
    Engine::Link<Engine::RotationTween> AutoReviveTweenRotation;
    Engine::Link<Engine::Label> AutoReviveLeftTime;
    Engine::Link<Engine::Node> ChargeUI;
    Engine::Link<Engine::Label> ReleaseCount;
    Engine::Link<Engine::Sprite> ChargeCDCircle;
    Engine::Link<Engine::Sprite> ChargeCDCover;

    void InitSkillData(Skill& newSkill);
    SkillStatus GetStatus() const { return status; }
    void SetStatus(SkillStatus value);
    void SetSkillButtonToReady();
    void DisableSkillButton();

    void OnClick() override;
    void OnClickReviveBtn(Engine::Node& node);
    void Revive();
    int GetRevivePrice(bool isReviveCoin) const;

private:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;

    void OnSkillReady() override;
    void OnSkillInCD(float seconds, bool isFirst) override;
    void OnTriggerEnd() override;
    bool CanShowHint() const override { return status == SkillStatus::Ready; }
    void OnSilence(Engine::Object* sender, Arguments* arguments);
    void OnSilenceEnd(Engine::Object* sender, Arguments* arguments);
    void OnActorIsDead(Engine::Object* sender, Arguments* arguments);
    void OnActorIsBirth(Engine::Object* sender, Arguments* arguments);

    void ReleaseSkill();
    void ShowFace(bool isHero);
    void ShowJob();
    void ShowCharges();
    void ShowCoolDown();
    void PlayReadyEffect();
    void ShowReviveDisplay();
    void ShowHeart();
    bool IsHeartMeant() const;
    void OnHeartPressed(Engine::Node& heart, bool isPressed);
    void OnHeartClicked(Engine::Node& heart);
    void ShowAutoRevive();
    bool CanRevive() const;
    bool IsOwnerDead() const;
    bool IsBigSkill() const;

    SkillStatus status{};
    SkillReleaseTypes releaseType{};
    Engine::Held<Engine::Texture> skillTexture;
    Engine::Held<Engine::Texture> heroTexture;
    bool isHeroShown = false;
    bool isInGuide = false;
    bool hasCharges = false;
    bool hasHeart = false; // from his fall until he is back, where revivals are sold
    double heartSince = 0; // that it can be pressed
    float statusTime = 0;  // in WaitingToCD, InChargeCD or WaitingToRevive
};

} // namespace Client
