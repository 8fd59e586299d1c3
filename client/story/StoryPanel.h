#pragma once

#include "client/story/StoryCommand.h"
#include "client/ui/panels/TemplatePanel.h"

namespace Engine
{
class Label;
class Picture;
class Sprite;
class Typewriter;
} // namespace Engine

namespace TavGamePlay
{
class Actor;
}

namespace Client
{

/// Shows the steps of a story: lines with their speaker, those of the storyteller and those aside, and does to
/// the battle what a step asks for.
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

    void OnStoryExecute(StoryCommand& command);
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

    void SetLabelPosition(const StoryCommand& command);
    void ShowName(const StoryCommand& command);
    void Tell(const StoryCommand& command, const Link<Engine::Label>& label);
    void Type(const StoryCommand& command, const Link<Engine::Label>& label);
    void ShowAndHideOther(const StoryCommand& command);
    void ShowNextButton(const StoryCommand& command);
    void Animate(const StoryCommand& command) const;
    static void HideActorsInScene(int monsterId);
    static Engine::Routine OnHideActor(Engine::Ref<TavGamePlay::Actor> actor);
};

} // namespace Client
