#pragma once

#include "engine/scene/Component.h"
#include "engine/widgets/PointerTarget.h"

namespace Engine
{

class Label;

/// Shows the latest of many paragraphs in a label, from the end of the frame on; the wheel and fingers go
/// back through them.
class TextList : public Component, public PointerTarget
{
public:
    Link<Label> label; // none: that of its own node
    int paragraphLimit = 100;

    void AddText(std::string text);
    void Clear();
    /// Paragraphs that are left out below.
    int GetScroll() const { return scroll; }
    void SetScroll(int value);

    void OnScroll(float amount) override;
    void OnDrag(Vector2 delta) override;

private:
    void OnLateFrame() override;
    void Show();

    std::deque<std::string> paragraphs;
    int scroll = 0;
    bool isChanged = false;
    float dragged = 0;
};

} // namespace Engine
