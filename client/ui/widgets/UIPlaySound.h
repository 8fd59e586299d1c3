#pragma once

#include "engine/core/Asset.h"
#include "engine/scene/Component.h"
#include "engine/widgets/PointerTarget.h"

namespace Engine
{
class AudioClip;
}

namespace Client
{

/// The sound of a control, from the table of sounds.
class UIPlaySound : public Engine::Component, public Engine::PointerTarget
{
public:
    enum class Trigger
    {
        OnClick,
        OnMouseOver,
        OnMouseOut,
        OnPress,
        OnRelease,
        Custom, // others play it
        WhenEnabled,
        WhenDisabled
    };

    static constexpr int UsualSound = 2000; // also of buttons without this component

    Engine::Held<Engine::AudioClip> audioClip;
    Trigger trigger = Trigger::OnClick;
    float volume = 1;
    float pitch = 1;
    int audioID = 0;
    int defaultAudioID = UsualSound; // in place of 0

    /// Loads the sound, once the tables are there.
    void Init();
    void Play();
    /// A control that is switched off makes no sound.
    bool CanPlay() const;

    void OnClick() override;
    void OnHover(bool isOver) override;
    void OnPress(bool isPressed) override;
    void OnSelect(bool isSelected) override;

private:
    void OnCreated() override { Init(); }
    void OnEnabled() override;
    void OnDisabled() override;

    /// False: it was told so before.
    bool Notice(bool isOver);

    bool mIsOver = false;
};

} // namespace Client
