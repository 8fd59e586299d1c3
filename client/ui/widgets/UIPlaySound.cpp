/*
 * Plays a control's sound when the event named by its trigger arrives, and gives clickable nodes
 * without this component a usual sound through a hook in the interface camera. Init picks the clip
 * from the table of sounds by id and needs the tables loaded; Play is silent while there is no
 * clip. Hover and press reports share mIsOver, which weeds out repeats, and a selection is treated
 * as hovering.
 */
#include "client/ui/widgets/UIPlaySound.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/PoolManager.h"
#include "client/base/Services.h"
#include "client/net/NetWorkConnection.h"
#include "client/records/LevelRecords.h"
#include "client/records/StaticConfigManager.h"
#include "client/services/Audio.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/Describe.h"
#include "engine/input/Input.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/Toggle.h"

namespace Client
{

void UIPlaySound::Init()
{
    if (!Services::netWorkConnection || !Services::netWorkConnection->StaticConfigLoaded)
    {
        return;
    }
    // With both ids at their defaults, 0 becomes 2000, and audioID keeps that value from then on.
    audioID = audioID == 0 ? defaultAudioID : audioID;
    const auto sound = StaticConfigManager::GetInstance().GetAudioItemByItemID(audioID);
    audioClip = AssetLoader::LoadAsset<Engine::AudioClip>(sound->Path);
}

bool UIPlaySound::CanPlay() const
{
    const auto* button = Get<Engine::Button>();
    return IsEnabled() && (button == nullptr || button->IsEnabled());
}

void UIPlaySound::Play()
{
    if (audioClip)
    {
        Engine::AudioSource::PlayOnce(audioClip, volume, pitch);
    }
}

void UIPlaySound::OnClick()
{
    if (!CanPlay() || trigger != Trigger::OnClick || !Services::audio || !Services::audio->IsSoundOn())
    {
        return;
    }
    // The tables may not have been there when the control was created, so a click tries again.
    if (!audioClip)
    {
        Init();
    }
    Play();
}

bool UIPlaySound::Notice(bool isOver)
{
    // Stores the new value and compares it with the old: from false, being told true twice returns
    // true and then false.
    return std::exchange(mIsOver, isOver) != isOver;
}

void UIPlaySound::OnHover(bool isOver)
{
    // Tracked just for the OnMouseOver trigger: a second report of entering without a leave
    // between them is dropped.
    if (trigger == Trigger::OnMouseOver && !Notice(isOver))
    {
        return;
    }
    if (CanPlay() && trigger == (isOver ? Trigger::OnMouseOver : Trigger::OnMouseOut))
    {
        Play();
    }
}

void UIPlaySound::OnPress(bool isPressed)
{
    if (trigger == Trigger::OnPress && !Notice(isPressed))
    {
        return;
    }
    if (CanPlay() && trigger == (isPressed ? Trigger::OnPress : Trigger::OnRelease))
    {
        Play();
    }
}

void UIPlaySound::OnSelect(bool isSelected)
{
    // Gaining the selection counts as hovering only with a controller, but losing it passes under
    // any scheme, so mIsOver can fall back to false.
    if (CanPlay() && (!isSelected || Engine::Input::GetScheme() == Engine::Input::Scheme::Controller))
    {
        OnHover(isSelected);
    }
}

void UIPlaySound::OnEnabled()
{
    if (trigger == Trigger::WhenEnabled)
    {
        Play();
    }
}

void UIPlaySound::OnDisabled()
{
    if (trigger == Trigger::WhenDisabled)
    {
        Play();
    }
}

namespace
{

/// Whatever can be pressed is heard, without a word of its template.
void PlayClick(Engine::Node& node)
{
    const bool isButton = node.Get<Engine::ButtonColor>() != nullptr || node.Get<Engine::Toggle>() != nullptr;
    // A node with its own UIPlaySound is left out, or a click could sound twice.
    if (isButton && node.Get<UIPlaySound>() == nullptr && Services::audio && Services::audio->IsSoundOn() &&
        Services::netWorkConnection && Services::netWorkConnection->StaticConfigLoaded)
    {
        PoolManager::GetInstance().LoadAudioClipById(UIPlaySound::UsualSound, [](const Audio::Clip& clip)
                                                     { Engine::AudioSource::PlayOnce(clip); });
    }
}

// Exists for its initialiser, which installs the hook during static initialisation, with no call
// from elsewhere.
const bool isHeard = []
{
    Engine::InterfaceCamera::clicking = &PlayClick;
    return true;
}();

} // namespace

} // namespace Client

DESCRIBE(Client::UIPlaySound, Engine::Component)
{
    Enum<Self::Trigger>("Trigger", {{"OnClick", Self::Trigger::OnClick},
                                    {"OnMouseOver", Self::Trigger::OnMouseOver},
                                    {"OnMouseOut", Self::Trigger::OnMouseOut},
                                    {"OnPress", Self::Trigger::OnPress},
                                    {"OnRelease", Self::Trigger::OnRelease},
                                    {"Custom", Self::Trigger::Custom},
                                    {"WhenEnabled", Self::Trigger::WhenEnabled},
                                    {"WhenDisabled", Self::Trigger::WhenDisabled}});
    Field("audioClip", &Self::audioClip);
    Field("trigger", &Self::trigger);
    Field("volume", &Self::volume);
    Field("pitch", &Self::pitch);
    Field("audioID", &Self::audioID);
    Field("defaultAudioID", &Self::defaultAudioID);
    Property("canPlay", &Self::CanPlay);
    Method("Init", &Self::Init);
    Method("Play", &Self::Play);
}
