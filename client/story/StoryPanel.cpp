/*
 * Puts a story's lines, names and buttons on the screen and tells whether a line is still being
 * typed. StoryStep::Run calls BeginStep and then the show method for the command's type; lines end
 * up in Type, which fills the label, opens the matching box and starts the typewriter. Portraits
 * and the scene panel are reached through StoryCommandManager, which in turn polls IsTyping,
 * completes lines on a tap and clears the panel when a story ends.
 */
#include "client/story/StoryPanel.h"
#include "client/config/DescriptionFormatter.h"
#include "client/records/HeroRecords.h"
#include "client/story/StoryCharactersPool.h"
#include "client/story/StoryCommandManager.h"
#include "client/ui/labels/UIEmotionLabel.h"
#include "engine/core/Describe.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Picture.h"
#include "engine/widgets/Sprite.h"
#include "engine/widgets/Typewriter.h"

namespace Client
{

namespace
{

std::string Say(const std::string& key)
{
    return DescriptionFormatter::GetInstance().DescFormat(key);
}

Engine::Typewriter* FindTypewriter(const Engine::Link<Engine::Label>& label)
{
    return label ? label->Get<Engine::Typewriter>() : nullptr;
}

template <class Widget> void SetText(const Engine::Link<Widget>& label, const std::string& text)
{
    if (label)
    {
        label->SetText(text);
    }
}

void Switch(const Engine::Link<Engine::Node>& node, bool on)
{
    if (node)
    {
        node->SetActive(on);
    }
}

void MoveTo(Engine::Node& node, float x)
{
    node.SetLocalPosition({x, node.GetLocalPosition().y, 0});
}

// Needs a manager whose OnCreated has run, for that sets Instance.
StoryCommandManager& Stories()
{
    return *StoryCommandManager::Instance;
}

StoryCharactersPool* Characters()
{
    return Stories().GetCharacters();
}

} // namespace

void StoryPanel::OnCreated()
{
    SetText(SkipLabel, Say("ui_story_skip"));
    SetText(ContinueLabel, Say("ui_story_continue"));
    SetText(Name, Say("ui_story_name"));
}

void StoryPanel::OnStoryExecute(StoryCommand& command)
{
    command.Panel = this;
    command.Execute();
}

// Runs before the show method, so that ShowAsideLine and ShowNextButton can turn the mask off
// again for their own step, and a next button vanishes with the step after it.
void StoryPanel::BeginStep()
{
    Mask->GetNode().SetActive(true);
    Switch(NextButton, false);
}

// Lines.

void StoryPanel::ShowLine(const StoryCommand& command)
{
    const bool isRight = command.Dir == Direction::RIGHT;
    if (StoryCharactersPool* const characters = Characters())
    {
        characters->ShowCharacter(command);
    }
    ShowName(command);
    // With the speaker on the right the text stands at -650 rather than -275 and the arrow at 260
    // rather than 640, so they move 375 and 380 to the left.
    MoveTo(StoryLabel->GetNode(), isRight ? -650 : -275);
    MoveTo(Arrow->GetNode(), isRight ? 260 : 640);
    Stories().ShowStoryDialog();
    Type(command, StoryLabel);
}

void StoryPanel::ShowName(const StoryCommand& command)
{
    constexpr std::array friends = {1, 4}; // role classes
    const bool isRight = command.Dir == Direction::RIGHT;
    NameLabelRight->GetNode().SetActive(isRight);
    NameLabelLeft->GetNode().SetActive(!isRight);
    std::string name;
    // A RoleClass of 1 or 4 takes the friend's text, 2 the enemy's. An unknown ID leaves name
    // empty, which wipes the last speaker's name.
    if (const auto character = StoryCharactersPool::FindCharacter(command.ID))
    {
        const bool isFriend = std::ranges::find(friends, character->RoleClass) != friends.end();
        name = DescriptionFormatter::GetInstance().DescFormat(isFriend ? "ui_story_friendName"
                                                                       : "ui_story_enemyName",
                                                              character->Name, character->CharacterName);
    }
    (isRight ? NameLabelRight : NameLabelLeft)->SetText(name);
}

void StoryPanel::ShowGuideLine(const StoryCommand& command)
{
    Tell(command, GuideLabel);
}

void StoryPanel::ShowAsideLine(const StoryCommand& command)
{
    Mask->GetNode().SetActive(false); // taps reach the battle
    Tell(command, AsideLabel);
}

// The button takes the taps in place of the mask, as InitStoryContainer binds both to ClickScreen.
void StoryPanel::ShowNextButton(const StoryCommand& command)
{
    Mask->GetNode().SetActive(false);
    LeaveSpeakers();
    ShowAndHideOther(command);
    if (NextButtonTexture)
    {
        NextButtonTexture->SetTexture(command.ButtonTexture);
    }
}

void StoryPanel::HideDialog(const StoryCommand&)
{
    Stories().HideStoryDialog();
}

void StoryPanel::MovePortrait(const StoryCommand& command)
{
    StoryCharactersPool* const characters = Characters();
    // Animations in the scene are left to MoveFighter. The portrait is shown first, so that there
    // is one to animate.
    if (!command.IsInScene && characters != nullptr)
    {
        characters->ShowCharacter(command);
        characters->PlayerCharacterAnimation(command);
    }
}

void StoryPanel::LeaveSpeakers()
{
    if (StoryCharactersPool* const characters = Characters())
    {
        characters->HideCharacters();
    }
    Stories().HideScenePanel();
}

/// Without a portrait.
void StoryPanel::Tell(const StoryCommand& command, const Link<Engine::Label>& label)
{
    LeaveSpeakers();
    Type(command, label);
}

void StoryPanel::Type(const StoryCommand& command, const Link<Engine::Label>& label)
{
    // The arrow is switched off after this, since a typewriter that ends may call OnFinished,
    // which shows it.
    FinishTyping();
    SetArrow(false);
    SetText(label, Say(command.Content));
    ShowAndHideOther(command);
    // Pictures in the text move its letters: they come first, and are seen once the line is.
    if (auto* const pictures = label->Get<UIEmotionLabel>())
    {
        pictures->ShowEmotionLabel(false);
    }
    if (auto* const typewriter = FindTypewriter(label))
    {
        typewriter->ResetToBeginning();
        // Resetting and finishing at once shows the whole line in one go.
        if (!command.IsUseTypewriter)
        {
            typewriter->Finish();
        }
    }
}

void StoryPanel::ShowAndHideOther(const StoryCommand& command)
{
    // A GuideDialog, for one, switches Panel2 on and Panel1, Panel3 and NextButton off, so no two
    // of them are left on together.
    const std::pair<StoryCommandType, const Link<Node>&> shown[] = {
        {StoryCommandType::Dialog, Panel1},
        {StoryCommandType::GuideDialog, Panel2},
        {StoryCommandType::AsideDialog, Panel3},
        {StoryCommandType::ShowNextButton, NextButton}};
    for (const auto& [type, part] : shown)
    {
        Switch(part, type == command.Type);
    }
}

bool StoryPanel::IsTyping() const
{
    // While this is true OnFrame stands still and a tap only completes the line, so a typewriter
    // that is off must not count.
    return std::ranges::any_of(std::array{&StoryLabel, &GuideLabel, &AsideLabel},
                               [](const auto* label)
                               {
                                   const auto* const typewriter = FindTypewriter(*label);
                                   return typewriter != nullptr && typewriter->IsOn() &&
                                          typewriter->IsRevealing();
                               });
}

void StoryPanel::FinishTyping()
{
    // All three, as the panel does not keep which label typed last.
    for (const auto* label : {&StoryLabel, &GuideLabel, &AsideLabel})
    {
        if (auto* const typewriter = FindTypewriter(*label))
        {
            typewriter->Finish();
        }
    }
}

// Undoes what Type did at the start of the line, to arrow and pictures, on all three labels alike.
void StoryPanel::OnFinished()
{
    SetArrow(true);
    for (const auto* label : {&StoryLabel, &GuideLabel, &AsideLabel})
    {
        if (auto* const pictures = *label ? (*label)->Get<UIEmotionLabel>() : nullptr)
        {
            pictures->ShowPictureAll();
        }
    }
}

void StoryPanel::SetArrow(bool state)
{
    for (const auto& arrow : {Arrow, Arrow2})
    {
        if (arrow)
        {
            arrow->SetAlpha(state ? 1.0f : 0.0f);
        }
    }
}

void StoryPanel::DeleteLabelText()
{
    // Comes first, because ending a typewriter may show the arrow that SetArrow hides below.
    // SkipLabel, ContinueLabel and Name keep their text, which is set only in OnCreated.
    FinishTyping();
    for (const auto& label : {GuideLabel, StoryLabel, AsideLabel, NameLabelRight, NameLabelLeft})
    {
        SetText(label, "");
    }
    SetArrow(false);
    for (const auto& box : {Panel1, Panel2, Panel3})
    {
        Switch(box, false);
    }
}

// ExcuteCommand calls this before each command it runs, which also brings the button back after
// HideAll.
void StoryPanel::SetCanSkip(bool state)
{
    Switch(SkipButton, state);
}

// Leaves Mask alone, so a tap can still carry the story on while nothing is shown.
void StoryPanel::HideAll()
{
    for (const auto& part : {SkipButton, Panel1, Panel2, Panel3, NextButton})
    {
        Switch(part, false);
    }
}

} // namespace Client

DESCRIBE(Client::StoryPanel, TavGameUI::TemplatePanel)
{
    Field("StoryLabel", &Self::StoryLabel);
    Field("NameLabelRight", &Self::NameLabelRight);
    Field("NameLabelLeft", &Self::NameLabelLeft);
    Field("Mask", &Self::Mask);
    Field("Arrow", &Self::Arrow);
    Field("Arrow2", &Self::Arrow2);
    Field("Panel1", &Self::Panel1);
    Field("Panel2", &Self::Panel2);
    Field("Panel3", &Self::Panel3);
    Field("GuideLabel", &Self::GuideLabel);
    Field("AsideLabel", &Self::AsideLabel);
    Field("SkipButton", &Self::SkipButton);
    Field("NextButton", &Self::NextButton);
    Field("NextButtonTexture", &Self::NextButtonTexture);
    Field("SkipLabel", &Self::SkipLabel);
    Field("ContinueLabel", &Self::ContinueLabel);
    Field("Name", &Self::Name);
    Method("OnFinished", &Self::OnFinished);
}
