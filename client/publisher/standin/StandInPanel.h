#pragma once

#include "engine/core/Event.h"

namespace Engine
{
class Node;
}

namespace GameOrvani
{

/// What lies over the game on a phone lies in its interface here.
struct StandInPanel
{
    /// An inactive copy of a built-in template, over all screens and scenes. Null where there is no
    /// interface.
    static Engine::Node* Add(const char* name);
    /// In the player's language. A game that lacks the text shows its key.
    static std::string Say(const std::string& key, const std::string& part = {});
    /// The only one who hears it from now on.
    static void Listen(Engine::Event<Engine::Node&>& event, std::function<void()> call);
};

} // namespace GameOrvani
