#pragma once

#include "client/story/StoryCommand.h"

namespace Client
{

/// What one kind of step does to the battle and its sounds, and how the story's panel shows it. Either can be
/// missing; a story that nobody sees does all the rest.
struct StoryStep
{
    StoryCommandType type;
    const char* name;
    void (*act)(const StoryCommand& command);
    void (StoryPanel::*show)(const StoryCommand& command) = nullptr;

    static void Run(const StoryCommand& command);
};

} // namespace Client
