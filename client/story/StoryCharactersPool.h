#pragma once

#include "client/story/StoryCommand.h"
#include "engine/scene/Component.h"

namespace Engine
{
class AudioSource;
}

namespace Client
{

struct HeroCharacterItem;

/// The speakers of stories: their models before the camera, one of them in sight at a time, and their voices.
class StoryCharactersPool : public Engine::Component
{
public:
    using Node = Engine::Node;

    Engine::Ref<Node> Left;
    Engine::Ref<Node> Right;

    /// Loads whoever will speak.
    void InitCharacters(const std::vector<StoryCommand>& commands);
    /// Him alone; as soon as he is there, if he is still wanted then.
    void ShowCharacter(const StoryCommand& command);
    void HideCharacters();
    void DestroyCharacters();
    void PlayerCharacterAnimation(const StoryCommand& command) const;

    /// Ends the voice before it.
    static void PlayStoryAudio(const StoryCommand& command);
    /// Null for nobody, and with the reason logged for one whom no table has.
    static std::shared_ptr<const HeroCharacterItem> FindCharacter(int id);

private:
    void LoadCharacter(const StoryCommand& command);
    void Present(Node& portrait, Direction side) const;
    static void ResetObject(Node& portrait);
    static void SetObjectPSR(Node& portrait, const StoryCommand& command);
    Node* GetAnchor(Direction side) const;

    std::vector<std::pair<int, Engine::Ref<Node>>> characters; // by character id
    std::vector<int> loading;
    int wanted = -1; // who speaks
    Direction wantedSide{};
    int release = 0; // counts them: whoever comes late is not taken in
    static Engine::Ref<Engine::AudioSource> lastAudioSource;
};

} // namespace Client
