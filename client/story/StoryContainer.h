#pragma once

#include "client/story/StoryCommand.h"
#include "engine/scene/Component.h"

namespace Client
{

/// On the top of a story's template: its steps in order.
class StoryContainer : public Engine::Component
{
public:
    std::vector<StoryCommand> StoryCommandList;
    bool IsAsideStory = false; // told while the fight goes on
};

} // namespace Client
