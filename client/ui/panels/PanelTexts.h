#pragma once

namespace Engine
{
class Node;
}

namespace Client
{

/// Labels of a template whose text is "#key" get the text of that key in the player's language. A key without
/// a text reads as itself, so that nobody misses the gap.
void Localize(const Engine::Node& panel);

} // namespace Client
