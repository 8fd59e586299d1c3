/*
 * Names the enums and fields of PlotEvent for the engine's descriptions, so the names here and the
 * members in PlotEvent.h have to change together. One struct holds the fields of all kinds of
 * events, and the handlers in PlotActors.cpp and PlotLines.cpp each read the few that concern
 * them.
 */
#include "client/story/PlotEvent.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"

DESCRIBE_ENUM(Client::ActorTagType, Player, Npc, Enemy)
DESCRIBE_ENUM(Client::SkillTargetType, Avatar, Item)
DESCRIBE_ENUM(Client::DialogStyleType, Normal, Thorn)
DESCRIBE_ENUM(Client::DialogEffectType, Normal, Shake)
DESCRIBE_ENUM(Client::FaceType, None, Ice_Surprised)
DESCRIBE_ENUM(Client::FaceIconType, None, Ice)
DESCRIBE_ENUM(Client::AirWindowType, Boss)
DESCRIBE_ENUM(Client::PlayAudioType, AudioId, Target)

DESCRIBE(Client::PlotEvent)
{
    Field("EventType", &Self::EventType);
    Field("EventTime", &Self::EventTime);
    // One tag serves the walker, the animated actor, the skill's target and the talker, since each
    // of these lookups passes it to FindActor.
    Field("ActorTagType", &Self::ActorTagType);
    Field("MoveObjectID", &Self::MoveObjectID);
    // Empty entries are left out of the walk; the last entry is where a walker who is late gets
    // put.
    Field("WayPoints", &Self::WayPoints);
    // Its length is the number of releases that complete the event.
    Field("EnemyMovePosition", &Self::EnemyMovePosition);
    Field("AniPlayer", &Self::AniPlayer);
    Field("AniPlayerID", &Self::AniPlayerID);
    Field("AnimationName", &Self::AnimationName);
    Field("IsPlayEffect", &Self::IsPlayEffect);
    // A key into the Skills of the actor's hero; for an unknown one an error is logged, and the
    // animation plays without a skill.
    Field("EffectID", &Self::EffectID);
    Field("EffectTarget", &Self::EffectTarget);
    // Item takes the actor on EffectTarget; Avatar looks up EffectTargetID instead.
    Field("SkillTargetType", &Self::SkillTargetType);
    Field("EffectTargetID", &Self::EffectTargetID);
    // Talk makes one round per entry, so the default single empty string still counts as a line.
    Field("Text", &Self::Text);
    Field("CloseTime", &Self::CloseTime);
    // Where there is a window to touch, this leaves the line's CloseTime unused.
    Field("IsClickClose", &Self::IsClickClose);
    Field("IsTypeWriter", &Self::IsTypeWriter);
    Field("IsExpression", &Self::IsExpression);
    Field("Talker", &Self::Talker);
    Field("TalkerID", &Self::TalkerID);
    Field("FollowTarget", &Self::FollowTarget);
    // FollowTalker fills it in when it is empty and the talker is an actor; Talk destroys it after
    // each line.
    Field("CheckRing", &Self::CheckRing);
    Field("TextAndImageDialog", &Self::TextAndImageDialog);
    Field("ImageDialog", &Self::ImageDialog);
    Field("DialogName", &Self::DialogName);
    Field("DialogEffect", &Self::DialogEffect);
    // Unlike the times, faces do not carry over: a line beyond the end of the list has none.
    Field("Dialog_Face", &Self::Dialog_Face);
    // Seconds from the line's start until its face is shown.
    Field("Dialog_FaceShowTime", &Self::Dialog_FaceShowTime);
    Field("AppearObject", &Self::AppearObject);
    Field("AppearPosition", &Self::AppearPosition);
    Field("DisappearObject", &Self::DisappearObject);
    Field("ShowObject", &Self::ShowObject);
    Field("RotationObject", &Self::RotationObject);
    Field("RotationValue", &Self::RotationValue);
    Field("RuntimeEffect", &Self::RuntimeEffect);
    Field("EffectPosition", &Self::EffectPosition);
    Field("EffectRotation", &Self::EffectRotation);
    Field("CameraPosition", &Self::CameraPosition);
    Field("ViewType", &Self::ViewType);
    Field("UpdateMode", &Self::UpdateMode);
    Field("Following", &Self::Following);
    Field("Target", &Self::Target);
    Field("FollowingSmoothFactor", &Self::FollowingSmoothFactor);
    Field("ShakeTime", &Self::ShakeTime);
    Field("ShakeCD", &Self::ShakeCD);
    Field("ShakeRange", &Self::ShakeRange);
    Field("Face", &Self::Face);
    Field("CloseFaceTime", &Self::CloseFaceTime);
    // Any value but None picks the teller's frame with an icon, and IconName is then the sprite
    // set in it.
    Field("FaceIconType", &Self::FaceIconType);
    Field("IconName", &Self::IconName);
    Field("NarrationText", &Self::NarrationText);
    Field("Narration_IsTypeWriter", &Self::Narration_IsTypeWriter);
    Field("AirWindow", &Self::AirWindow);
    Field("Air_IsClickClose", &Self::Air_IsClickClose);
    Field("Air_IsTypeWriter", &Self::Air_IsTypeWriter);
    Field("Air_DialogPosition", &Self::Air_DialogPosition);
    Field("Air_DialogName", &Self::Air_DialogName);
    // Also decides when the backdrop goes: with the window of the last entry, or right away if
    // there are no entries.
    Field("Air_Text", &Self::Air_Text);
    Field("Air_CloseTime", &Self::Air_CloseTime);
    Field("PlayAudioType", &Self::PlayAudioType);
    Field("AudioID", &Self::AudioID);
    Field("AudioList", &Self::AudioList);
    Field("ShowInInspector", &Self::ShowInInspector);
    Field("EventDiscription", &Self::EventDiscription);
    Field("EventTypeStr", &Self::EventTypeStr);
    Field("MovePosition", &Self::MovePosition);
    Field("Height", &Self::Height);
    Field("DialogStyle", &Self::DialogStyle);
    Field("Dialog_FaceType", &Self::Dialog_FaceType);
    Field("Dialog_FacePosition", &Self::Dialog_FacePosition);
    Field("Dialog_FaceState", &Self::Dialog_FaceState);
    Field("CameraLen", &Self::CameraLen);
    Field("FollowDistance", &Self::FollowDistance);
    Field("FollowHeight", &Self::FollowHeight);
    Field("FollowUpOrDown", &Self::FollowUpOrDown);
    Field("FollowRightOrLeft", &Self::FollowRightOrLeft);
    Field("CameraPath", &Self::CameraPath);
    Field("PreviewEffect", &Self::PreviewEffect);
    Field("ShakeCamera", &Self::ShakeCamera);
    Field("Face_PlayerID", &Self::Face_PlayerID);
    Field("Face_PlayerObject", &Self::Face_PlayerObject);
    Field("FacePosition", &Self::FacePosition);
    Field("FaceType", &Self::FaceType);
    Field("FaceState", &Self::FaceState);
    Field("AirWindowType", &Self::AirWindowType);
    Field("AirWindowPosition", &Self::AirWindowPosition);
    Field("AirWindowState", &Self::AirWindowState);
    Field("Air_DialogWindow", &Self::Air_DialogWindow);
    Field("Air_DialogStyle", &Self::Air_DialogStyle);
    Field("Air_DialogEffect", &Self::Air_DialogEffect);
    Field("RotationObjectID", &Self::RotationObjectID);
}
