#pragma once

#include "client/story/PlotEvent.h"
#include "engine/scene/Component.h"

namespace TavGamePlay
{
class Actor;
}

namespace TavNotification
{
class TavEventArgs;
}

namespace Client
{

class PlotBehaviour;
class PlotManagerBehaviour;

/// What starts a part by itself.
enum class PlotTriggerTypes
{
    None,
    MoveToTrigger,
    ClickTrigger,
    Activated,
    SystemTrigger
};

/// A part of a plot: events that begin together, each after a delay of its own. The part ends with the last
/// of them, whatever became of the objects that they are about, and switches the next part's object on.
///
/// PlotPartBehaviour.cpp has the part's course, and what events do goes by theme: PlotActors, PlotScenery,
/// PlotLines.
class PlotPartBehaviour : public Engine::Component
{
public:
    using Node = Engine::Node;
    template <class T> using Ref = Engine::Ref<T>;

    // For authors.
    bool EditFlag = false;
    bool ShowInInspector = true;
    std::string PartName;
    std::string PartDescription;
    Ref<Node> MoveToTrigger;

    std::vector<PlotEvent> PlotEventList;
    PlotTriggerTypes TriggerType{};
    Ref<Node> TriggerObject; // when set, nobody else sets off the volume that starts this part
    Ref<Node> ClickTrigger;  // when set, it must be hit
    Ref<Node> NextPlot;

    struct Kind // of events
    {
        EventTypes type;
        const char* name;
        void (PlotPartBehaviour::*act)(size_t event);
    };
    static const Kind Kinds[];

    /// Anew, if it runs already.
    void StartPlot();
    /// Leaves everything as it is, and shows nothing any more.
    void StopPlot();
    bool IsRunning() const { return isRunning; }
    /// It is its turn, and begins when somebody walks into its volume.
    bool AwaitsWalk() const;
    /// It plays, or will in a moment.
    bool IsUnderWay() const;
    PlotBehaviour* GetPlot() const;
    void EnablePlot() { SetEnabled(true); }

    // What the scene or scripts report.
    /// One of those whom an EnemyMove waits for has arrived.
    void OnEnemyMoveRelease();
    /// The move that a PlayerMove waits for is done.
    void OnPatrollingEnd();
    /// The fight that a StartBattle has begun is won.
    void OnStartBattle();

private:
    struct Progress // of an event
    {
        bool isUnderWay = false;
        bool isDone = false;
        int arrivals = 0;
    };
    static const Kind* FindKind(EventTypes type);
    enum Window
    {
        Dialog,
        Narrator,
        Air,
        WindowCount
    };

    void OnEnabled() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDestroyed() override;
    void OnPlotMoveRelease(Engine::Object* sender, TavNotification::TavEventArgs* arguments);

    PlotManagerBehaviour* GetManager() const;
    bool IsClicked() const;
    Engine::Routine ExecutePlotEvent(size_t event);
    void End();

    void Complete(size_t event);
    /// To be called at any time later; an earlier run's is passed over.
    std::function<void()> WhenDone(size_t event);
    /// Something is not there: the others go on without it.
    void Miss(size_t event, std::string_view what);
    size_t FindUnderWay(EventTypes type) const; // the number of events for none

    // Actors.
    TavGamePlay::Actor* FindActor(int id, ActorTagType tag, const Ref<Node>& authored) const;
    void Move(size_t event);
    void PlayerMove(size_t) {} // the move is somebody else's
    void EnemyMove(size_t event);
    void PlayAnimation(size_t event);
    void PerformSkill(const PlotEvent& event, TavGamePlay::Actor& actor) const;
    void StartBattle(size_t event);
    Engine::Routine Accompany(size_t event, Ref<TavGamePlay::Actor> walker, float patience);

    // Objects, camera and screen.
    void BeforeReplay(std::function<void()> undo) const;
    void ObjectAppear(size_t event);
    void ObjectDisappear(size_t event);
    void Effect(size_t event);
    void ShowObject(size_t event);
    void Rotation(size_t event);
    void PlayAudio(size_t event);
    void CameraLens(size_t event);
    void PlayCameraPath(size_t event) { Complete(event); }
    void CameraShake(size_t event);
    void BlackScreen(size_t event);
    Engine::Routine Turn(size_t event);
    Engine::Routine WaitForCamera(size_t event);
    Engine::Routine WaitForBlackScreen(size_t event);
    void OnCameraEnd() { ++cameraEnds; }
    Engine::Camera* GetGameCamera() const;

    // Lines.
    void Dialogue(size_t event);
    void Face(size_t event);
    void Narration(size_t event);
    void AirWindow(size_t event);
    Engine::Routine Talk(size_t event);
    Engine::Routine ShowExpression(size_t event);
    Engine::Routine ShowFace(size_t event);
    Engine::Routine Narrate(size_t event);
    Engine::Routine TalkInTheAir(size_t event);
    Node* CreateDialogWindow(PlotEvent& event, size_t line);
    void FollowTalker(PlotEvent& event, Node& window);
    void ShowDialogFace(const PlotEvent& event, size_t line);
    Node* CreateWindow(const std::string& path) const;
    static void Write(Node& window, const std::string& text, float lettersPerSecond);
    /// Until a line may go: after its time, or at a touch once all of it is there.
    static Engine::Routine Read(Ref<Node> window, float seconds);
    void Open(Window kind, Node* window);
    void Close(Window kind);

    std::vector<Progress> progress; // by event, of this run
    std::array<Ref<Node>, WindowCount> windows;
    std::vector<Ref<Node>> shown; // what lies on the screen for a while
    int run = 0;                  // counts them
    int cameraEnds = 0;
    int lastDone = -1;
    bool isRunning = false;
    bool isBegun = false;
    bool isClicked = false;
};

} // namespace Client
