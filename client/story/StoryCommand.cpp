#include "client/story/StoryCommand.h"
#include "client/story/StoryPanel.h"
#include "engine/audio/AudioClip.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Texture.h"

namespace Client
{

void StoryCommand::Execute()
{
    if (Panel)
    {
        Panel->OnStoryExecute(*this);
    }
}

} // namespace Client

DESCRIBE(Client::StoryCommand)
{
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

DESCRIBE_ENUM(Client::StoryCommandType, {"Dialog", Self::Dialog}, {"PlaySound", Self::PlaySound},
              {"Animation", Self::Animation}, {"Create", Self::Create}, {"Movement", Self::Movement},
              {"SplashScreen", Self::SplashScreen}, {"FlashToNextBattle", Self::FlashToNextBattle},
              {"StartNextBattleSection", Self::StartNextBattleSection},
              {"StartCheckPointBattle", Self::StartCheckPointBattle},
              {"HideStroyDialog", Self::HideStroyDialog}, {"GuideDialog", Self::GuideDialog},
              {"AsideDialog", Self::AsideDialog}, {"ShowNextButton", Self::ShowNextButton},
              {"HideCharacterInScene", Self::HideCharacterInScene}, {"PauseBGM", Self::PauseBGM},
              {"PlayBGM", Self::PlayBGM})

DESCRIBE_ENUM(Client::Direction, {"LEFT", Self::LEFT}, {"RIGHT", Self::RIGHT})
