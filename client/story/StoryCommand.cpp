/*
 * Ties a story step to the code that runs it and to the names under which its data is described.
 * Execute passes the command itself, not a copy, to StoryStep::Run, so changes made there stay in
 * the command.
 */
#include "client/story/StoryCommand.h"
#include "client/story/StoryPanel.h"
#include "client/story/StorySteps.h"
#include "engine/audio/AudioClip.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Texture.h"

namespace Client
{

void StoryCommand::Execute()
{
    StoryStep::Run(*this);
}

} // namespace Client

DESCRIBE(Client::StoryCommand)
{
    // Panel has no line here, so code has to set it.
    Field("Type", &Self::Type);
    Field("IsCanChangePSR", &Self::IsCanChangePSR);
    Field("Dir", &Self::Dir);
    Field("Position", &Self::Position);
    Field("Scale", &Self::Scale);
    Field("Rotation", &Self::Rotation);
    Field("ID", &Self::ID);
    Field("Content", &Self::Content);
    Field("Animation", &Self::Animation);
    Field("Audio", &Self::Audio);
    Field("ItemIDs", &Self::ItemIDs);
    Field("NPCPositionOffsets", &Self::NPCPositionOffsets);
    Field("IsInScene", &Self::IsInScene);
    Field("CastPosition", &Self::CastPosition);
    Field("IsUseTypewriter", &Self::IsUseTypewriter);
    Field("ButtonTexture", &Self::ButtonTexture);
    Field("Delay", &Self::Delay);
    Field("IsAuto", &Self::IsAuto);
    Field("Duration", &Self::Duration);
    Field("ShowDetail", &Self::ShowDetail);
    Field("IsExcuted", &Self::IsExcuted);
}

// The names are the enumerators' own, so renaming one changes what content must say.
DESCRIBE_ENUM(Client::Direction, LEFT, RIGHT)
