#pragma once

#include "client/render/camera/CameraViews.h"
#include "engine/core/Asset.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"

namespace Engine
{
class Camera;
class Node;
class Template;
} // namespace Engine

namespace Client
{

enum class EventTypes
{
    None,
    Move,
    PlayerMove,
    PlayAnimation,
    Dialogue,
    ObjectAppear,
    ObjectDisappear,
    CameraLens,
    PlayCameraPath,
    Effect,
    CameraShake,
    StartBattle,
    EnemyMove,
    ShowObject,
    Face,
    Narration,
    BlackScreen,
    AirWindow,
    Rotation,
    PlayAudio
};

/// Who an actor's number stands for in battles with fighters.
enum class ActorTagType
{
    Player,
    Npc,
    Enemy
};

enum class SkillTargetType
{
    Avatar,
    Item
};

enum class DialogStyleType
{
    Normal,
    Thorn
};

enum class DialogEffectType
{
    Normal,
    Shake
};

enum class FaceType
{
    None,
    Ice_Surprised
};

enum class FaceIconType
{
    None,
    Ice
};

enum class AirWindowType
{
    Boss
};

enum class PlayAudioType
{
    AudioId,
    Target
};

/// One thing that happens in a plot, as the scene's author has written it. Each kind reads its own fields.
/// Times are seconds of game time. What stands under "for authors" is kept for them and read by nobody else.
struct PlotEvent
{
    using Node = Engine::Node;
    template <class T> using Ref = Engine::Ref<T>;
    using Nodes = std::vector<Ref<Node>>;

    EventTypes EventType{};
    float EventTime = 0; // from the part's start
    Client::ActorTagType ActorTagType{};

    // Move: who, and by which places. EnemyMove: a place for each who is to arrive.
    int MoveObjectID = 0;
    Nodes WayPoints;
    Nodes EnemyMovePosition;

    // PlayAnimation, and with it a skill of the one who moves.
    Ref<Node> AniPlayer;
    int AniPlayerID = 0;
    std::string AnimationName; // a trigger
    bool IsPlayEffect = false;
    int EffectID = 0;
    Ref<Node> EffectTarget; // he turns to it
    Client::SkillTargetType SkillTargetType{};
    int EffectTargetID = 0;

    // Dialogue: lines in windows over somebody's head. What lists say less about lasts for the lines that
    // follow.
    std::vector<std::string> Text{""};
    std::vector<float> CloseTime{1};
    bool IsClickClose = false;
    bool IsTypeWriter = false;
    bool IsExpression = false; // a picture in place of the lines
    Ref<Node> Talker;
    int TalkerID = 0;
    Ref<Node> FollowTarget;
    Ref<Node> CheckRing;          // on the ground under him
    Ref<Node> TextAndImageDialog; // these two go when a later dialogue begins
    Ref<Node> ImageDialog;
    std::string DialogName; // of the window's template
    Client::DialogEffectType DialogEffect{};
    Nodes Dialog_Face{nullptr}; // by line
    std::vector<float> Dialog_FaceShowTime{0};

    // Objects.
    Ref<Node> AppearObject;
    Ref<Node> AppearPosition;
    Ref<Node> DisappearObject;
    Ref<Node> ShowObject;
    Ref<Node> RotationObject;
    float RotationValue = 0; // the yaw that it turns to
    Engine::Held<Engine::Template> RuntimeEffect;
    Engine::Vector3 EffectPosition{0};
    Engine::Vector3 EffectRotation{0};

    // CameraLens and CameraShake.
    Ref<Node> CameraPosition;
    TavRender::CameraViewType ViewType{};
    TavRender::CameraUpdateMode UpdateMode{};
    TavRender::CameraFollowingParameters Following;
    Ref<Node> Target;
    float FollowingSmoothFactor = 1;
    float ShakeTime = 0;
    float ShakeCD = 0.002f; // seconds between jolts
    float ShakeRange = 0.01f;

    // Face: a picture for a while.
    Ref<Node> Face;
    float CloseFaceTime = 1;

    // Narration: lines of nobody.
    Client::FaceIconType FaceIconType{};
    std::string IconName;
    std::vector<std::string> NarrationText{""};
    bool Narration_IsTypeWriter = false;

    // AirWindow: lines at a place of the screen, before a backdrop.
    Ref<Node> AirWindow;
    bool Air_IsClickClose = false;
    bool Air_IsTypeWriter = false;
    Engine::Vector2 Air_DialogPosition{0};
    std::string Air_DialogName;
    std::vector<std::string> Air_Text{""};
    std::vector<float> Air_CloseTime{1};

    Client::PlayAudioType PlayAudioType{};
    int AudioID = 0;
    Nodes AudioList;

    // For authors.
    bool ShowInInspector = true;
    std::string EventDiscription;
    std::string EventTypeStr;
    Ref<Node> MovePosition;
    float Height = 0;
    Client::DialogStyleType DialogStyle{};
    std::vector<Client::FaceType> Dialog_FaceType;
    std::vector<Engine::Vector2> Dialog_FacePosition{Engine::Vector2(0)};
    std::vector<std::string> Dialog_FaceState{"Hide"};
    Ref<Engine::Camera> CameraLen;
    float FollowDistance = 0;
    float FollowHeight = 0;
    float FollowUpOrDown = 0;
    float FollowRightOrLeft = 0;
    Ref<Node> CameraPath;
    Ref<Node> PreviewEffect;
    Ref<Node> ShakeCamera;
    int Face_PlayerID = 0;
    Ref<Node> Face_PlayerObject;
    Engine::Vector2 FacePosition{0};
    Client::FaceType FaceType{};
    std::string FaceState = "Hide";
    Client::AirWindowType AirWindowType{};
    Engine::Vector2 AirWindowPosition{0};
    std::string AirWindowState = "Hide";
    Ref<Node> Air_DialogWindow;
    Client::DialogStyleType Air_DialogStyle{};
    Client::DialogEffectType Air_DialogEffect{};
    int RotationObjectID = 0;
};

} // namespace Client
