#pragma once

#include "client/story/StoryCommand.h"
#include "client/ui/panels/TemplatePanel.h"

namespace Engine
{
class Label;
class Picture;
class Sprite;
} // namespace Engine

namespace Client
{

/// Shows the steps of a story: lines with their speaker, those of the storyteller and those aside.
class StoryPanel : public TavGameUI::TemplatePanel
{
public:
    template <class T> using Link = Engine::Link<T>;
    using Node = Engine::Node;

    Link<Engine::Label> StoryLabel;
    Link<Engine::Label> NameLabelRight;
    Link<Engine::Label> NameLabelLeft;
    Link<Engine::Sprite> Mask; // takes the taps
    Link<Engine::Sprite> Arrow;
    Link<Engine::Sprite> Arrow2;
    Link<Node> Panel1; // a speaker's box, the storyteller's, and the one aside
    Link<Node> Panel2;
    Link<Node> Panel3;
    Link<Engine::Label> GuideLabel;
    Link<Engine::Label> AsideLabel;
    Link<Node> SkipButton;
    Link<Node> NextButton;
    Link<Engine::Picture> NextButtonTexture;
    Link<Engine::Label> SkipLabel;
    Link<Engine::Label> ContinueLabel;
    Link<Engine::Label> Name;

    /// Does all that the step asks for, and shows it here.
    void OnStoryExecute(StoryCommand& command);
    void BeginStep();
    void ShowLine(const StoryCommand& command);
    void ShowGuideLine(const StoryCommand& command);
    void ShowAsideLine(const StoryCommand& command);
    void ShowNextButton(const StoryCommand& command);
    void HideDialog(const StoryCommand& command);
    void MovePortrait(const StoryCommand& command);
    void SetCanSkip(bool state);
    void DeleteLabelText();
    void SetArrow(bool state);
    /// A line has come to its end: content binds the typewriters to it.
    void OnFinished();
    void HideAll(); // boxes and buttons

    bool IsTyping() const;
    void FinishTyping();

private:
    void OnCreated() override;

    void ShowName(const StoryCommand& command);
    void Tell(const StoryCommand& command, const Link<Engine::Label>& label);
    void Type(const StoryCommand& command, const Link<Engine::Label>& label);
    void ShowAndHideOther(const StoryCommand& command);
    static void LeaveSpeakers();
};

} // namespace Client
