#pragma once

#include "tests/courses/Tally.h"

namespace Engine
{
class Node;
} // namespace Engine

namespace Testing
{

/// Active, and not where pools keep what nobody uses.
bool IsOnStage(const Engine::Node& node);

/// What stands on the stage beside described members: bones and other nodes, what trails and lines draw,
/// animators, colliders, and the values that shaders read.
void TellStage(StateLines& lines);

} // namespace Testing
