/*
 * Registers the step list and the aside flag of a story's container by name.
 */
#include "client/story/StoryContainer.h"
#include "engine/audio/AudioClip.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Texture.h"

DESCRIBE(Client::StoryContainer, Engine::Component)
{
    Field("StoryCommandList", &Self::StoryCommandList);
    Field("IsAsideStory", &Self::IsAsideStory);
}
