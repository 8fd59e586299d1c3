/*
 * Keeps the portrait models of story speakers and the voice that plays. Models load
 * asynchronously, and a finished load decides by the wanted id whether its portrait goes before
 * the camera or out of sight. InitCharacters loads ahead, ShowCharacter names the wanted one and
 * loads it if need be, and DestroyCharacters raises the release number, so that loads from before
 * it are ignored when they arrive. Portraits are hidden by moving them away, which keeps them
 * ready for their next line.
 */
#include "client/story/StoryCharactersPool.h"
#include "client/assets/AssetLoader.h"
#include "client/base/LayersID.h"
#include "client/base/Services.h"
#include "client/records/HeroRecords.h"
#include "client/records/StaticConfigManager.h"
#include "client/render/looks/ParticleScaler.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "client/services/Audio.h"
#include "engine/animation/Animator.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/Describe.h"
#include "engine/core/Guard.h"
#include "engine/core/Text.h"
#include "engine/graphics/Texture.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/scene/Template.h"

namespace Client
{

using Engine::Ref;
using Engine::Vector3;

namespace
{

constexpr Vector3 HidePosition{-2000, -2000, -2000};

void SetParticleScale(Engine::Node& portrait, float scale)
{
    // A scaler that is there already is used again, so repeated calls do not pile up components.
    auto* const scaler = portrait.Get<ParticleScaler>();
    (scaler != nullptr ? *scaler : portrait.Add<ParticleScaler>()).SetParticleScale(scale);
}

} // namespace

Ref<Engine::AudioSource> StoryCharactersPool::lastAudioSource;

std::shared_ptr<const HeroCharacterItem> StoryCharactersPool::FindCharacter(int id)
{
    std::shared_ptr<const HeroCharacterItem> character;
    // A negative id, such as the -1 that a command starts with, means nobody and is not looked up.
    // If the lookup fails inside the Guard, the result stays null.
    if (id >= 0)
    {
        Engine::Guard(Engine::Concat("speaker ", id), [&]
                      { character = StaticConfigManager::GetInstance().GetHeroCharacterItemByItemID(id); });
    }
    return character;
}

void StoryCharactersPool::InitCharacters(const std::vector<StoryCommand>& commands)
{
    for (const StoryCommand& command : commands)
    {
        // Elsewhere the number names monsters of the scene.
        const bool hasPortrait = command.Type == StoryCommandType::Dialog ||
                                 (command.Type == StoryCommandType::Animation && !command.IsInScene);
        if (hasPortrait && FindKey(characters, command.ID) == nullptr)
        {
            LoadCharacter(command);
        }
    }
}

void StoryCharactersPool::LoadCharacter(const StoryCommand& command)
{
    // An id that is already loading is not requested twice. ShowCharacter can rely on that: it has
    // set wanted by then, and the load under way will present the portrait.
    const auto character =
        std::ranges::find(loading, command.ID) == loading.end() ? FindCharacter(command.ID) : nullptr;
    if (!character)
    {
        return;
    }
    // Noted before the request, since the answer might come within the call; its erase would then
    // find nothing, and the id would stay marked as loading for good.
    loading.push_back(command.ID);
    const auto arrived =
        [self = Ref(*this), command, number = release](const std::shared_ptr<Engine::Asset>& asset)
    {
        // A load asked for at release 0 that arrives after DestroyCharacters finds 1 and leaves
        // the lists alone, which may belong to a new story by now.
        if (!self || self->release != number)
        {
            return;
        }
        // Comes before the checks, so that an id whose model failed to load can be requested
        // again.
        std::erase(self->loading, command.ID);
        const auto* const source = dynamic_cast<const Engine::Template*>(asset.get());
        Node* const anchor = self->GetAnchor(command.Dir);
        if (source == nullptr || anchor == nullptr)
        {
            return;
        }
        Node& portrait = source->Instantiate(anchor);
        portrait.SetLayerOfAll(static_cast<int>(LayersID::OSD));
        if (command.IsCanChangePSR)
        {
            SetObjectPSR(portrait, command);
        }
        else
        {
            ResetObject(portrait);
        }
        self->characters.emplace_back(command.ID, portrait);
        if (self->wanted == command.ID)
        {
            // Takes wantedSide and not the side of the command that began the load: the speaker
            // may have been called to the other side meanwhile.
            self->Present(portrait, self->wantedSide);
        }
        else
        {
            portrait.SetLocalPosition(HidePosition);
        }
    };
    AssetLoader::LoadAssetAsync(character->ModelURL, arrived);
}

void StoryCharactersPool::ShowCharacter(const StoryCommand& command)
{
    // Has to come before wanted is set, because it resets wanted to -1.
    HideCharacters();
    wanted = command.ID;
    wantedSide = command.Dir;
    const auto* const portrait = FindKey(characters, command.ID);
    if (portrait != nullptr && *portrait)
    {
        ResetObject(**portrait);
        Present(**portrait, command.Dir);
        return;
    }
    // The entry may still be there with its node gone. Left in place, it would stand beside the
    // new one under the same id.
    std::erase_if(characters, [&](const auto& entry) { return entry.first == command.ID; });
    LoadCharacter(command);
}

void StoryCharactersPool::Present(Node& portrait, Direction side) const
{
    using Flags = TavRender::CameraSpaceLightingSetupFlags;
    portrait.SetParent(GetAnchor(side), false);
    // Zero is relative to the parent, so this comes after the change of anchor.
    portrait.SetLocalPosition(Vector3(0));
    TavRender::LumoplayRenderMasterControlAgent::ChangeCameraSpaceLightSetup(
        side == Direction::RIGHT ? Flags::OSDRight : Flags::OSDLeft);
}

void StoryCharactersPool::HideCharacters()
{
    // A portrait that is still loading is then put out of sight on arrival instead of appearing
    // late.
    wanted = -1;
    for (const auto& [id, portrait] : characters)
    {
        if (portrait)
        {
            portrait->SetLocalPosition(HidePosition);
        }
    }
}

void StoryCharactersPool::DestroyCharacters()
{
    ++release;
    wanted = -1;
    loading.clear();
    // The list is taken out first, so the member is already empty while the nodes are destroyed.
    for (const auto& [id, portrait] : std::exchange(characters, {}))
    {
        if (portrait)
        {
            portrait->Destroy();
        }
    }
}

void StoryCharactersPool::ResetObject(Node& portrait)
{
    constexpr float height = 2;
    portrait.SetLocalPosition(Vector3(0));
    portrait.SetLocalRotation({1, 0, 0, 0});
    if (const auto* const body = portrait.Get<Engine::CapsuleCollider>())
    {
        // Particles are scaled to a body height of 2: a capsule of height 4 gives 0.5, one of
        // height 1 gives 2. A height of zero or less gives 1, which avoids the division. Without a
        // capsule the scale is left as it is.
        SetParticleScale(portrait, body->height > 0 ? height / body->height : 1);
    }
}

void StoryCharactersPool::SetObjectPSR(Node& portrait, const StoryCommand& command)
{
    portrait.SetLocalPosition(command.Position);
    portrait.SetLocalEuler(command.Rotation);
    SetParticleScale(portrait, command.Scale.x);
}

Engine::Node* StoryCharactersPool::GetAnchor(Direction side) const
{
    // Whatever is not RIGHT counts as left. The result is null when the anchor is not set or gone.
    return (side == Direction::RIGHT ? Right : Left).Get();
}

void StoryCharactersPool::PlayerCharacterAnimation(const StoryCommand& command) const
{
    const auto* const portrait = FindKey(characters, command.ID);
    // If the portrait has not arrived or has no animator, the trigger is dropped, not kept for
    // later.
    auto* const animator = portrait != nullptr && *portrait ? (*portrait)->Get<Engine::Animator>() : nullptr;
    if (animator != nullptr)
    {
        animator->SetTrigger(command.Animation);
    }
}

void StoryCharactersPool::PlayStoryAudio(const StoryCommand& command)
{
    // A command without a clip lets the voice before it play on.
    if (!command.Audio || !Services::audio)
    {
        return;
    }
    // The source is static, so a voice started through one pool is also ended by the next line of
    // another.
    if (lastAudioSource)
    {
        lastAudioSource->Stop();
    }
    lastAudioSource = Services::audio->PlayActorDubByClip(command.Audio);
}

} // namespace Client

DESCRIBE(Client::StoryCharactersPool, Engine::Component)
{
    Field("Left", &Self::Left);
    Field("Right", &Self::Right);
}
