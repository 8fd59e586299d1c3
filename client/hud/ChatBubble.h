#pragma once

#include "engine/widgets/Widget.h"

namespace Engine
{
class Label;
class Sprite;
} // namespace Engine

namespace Client
{

/// A text in a frame that grows with it.
struct ChatBubble
{
    Engine::Node* node = nullptr;
    Engine::Sprite* background = nullptr;
    Engine::Label* label = nullptr;

    void SetText(const std::string& text) const;
    void Show(bool isShown) const;
    void KeepInScreen() const;
    /// The nearest place to that one where all of a bubble is seen, and covers nothing that the battle's
    /// panel says at the edge: the goals of the stars, the time. In units of the interface, from the middle
    /// of the screen.
    static Engine::Vector2 FindRoom(const Engine::Widget::Bounds& bubble, Engine::Vector2 place);

    /// Which side of the point a bubble stands on: it changes sides only well beyond the middle.
    static bool IsLeft(float x, bool isInUse, bool wasLeft);

    static constexpr int MaxTextWidth = 325;
};

} // namespace Client
