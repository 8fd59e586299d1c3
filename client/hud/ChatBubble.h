#pragma once

namespace Engine
{
class Label;
class Node;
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
    /// In units of the interface, from the middle of the screen; moved inwards until all of it is seen.
    void KeepInScreen() const;

    /// Which side of the point a bubble stands on: it changes sides only well beyond the middle.
    static bool IsLeft(float x, bool isInUse, bool wasLeft);

    static constexpr int MaxTextWidth = 325;
};

} // namespace Client
