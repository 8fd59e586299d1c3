/*
 * A cast button with a status of its own, which the notices from the base class and the disable
 * event change through SetStatus and which OnClick reads.
 */
#pragma once

#include "client/hud/CastButton.h"

namespace Client
{

/// Casts one skill of the whole team. An artifact's is spent after one cast.
class ArtifactSkillButton : public CastButton
{
public:
    // The two cool-down states move the circle; only Ready and InTrigger accept a click.
    enum class SkillStatus
    {
        None,
        Ready,
        InInitCD,
        InCD,
        InTrigger,
        Disable
    };

    void InitSkillData(Skill& newSkill);
    SkillStatus GetStatus() const { return status; }
    void SetStatus(SkillStatus value);
    void RefreshActor() override;

    void OnClick() override;

private:
    void OnEnabled() override;
    void OnFixedStep() override;

    void OnSkillReady() override { SetStatus(SkillStatus::Ready); }
    void OnSkillInCD(float seconds, bool isFirst) override;
    void OnTriggerEnd() override;
    bool CanShowHint() const override { return status == SkillStatus::Ready; }
    void OnSkillDisable(Engine::Object* sender, Arguments* arguments);

    // Starts as None, the enumerator with the value 0.
    SkillStatus status{};
};

} // namespace Client
