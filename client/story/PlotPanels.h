#pragma once

#include "client/ui/panels/TemplatePanel.h"

namespace Engine
{
class Sprite;
}

namespace Client
{

// The panels of plots.

/// Holds the frames in which nobody in particular speaks: copies of them show the lines.
class DialogUI : public TavGameUI::TemplatePanel
{
public:
    Engine::Link<Engine::Sprite> NarrationAndIcon; // the icon is its child "FaceIcon"
    Engine::Link<Engine::Sprite> Narration;
    Engine::Link<Engine::Sprite> TalkPanel_Normal;
    Engine::Link<Engine::Sprite> TalkPanel_Thorn;
};

/// The screen turns black and clears up again: its child "Sprite" does that, and the panel goes with it.
class BlackScreenUI : public TavGameUI::TemplatePanel
{
public:
    bool IsPlaying = true;

    void OnShowCompleted(const Values& parameters) override;

private:
    void OnPlayed();
};

} // namespace Client
