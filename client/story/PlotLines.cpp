/*
 * Shows the lines of plots in windows: speech over a talker's head, a teller's narration, lines in
 * the air, and faces. Each handler starts a routine that goes through the event's lines: it
 * creates a window, writes the text, waits in Read and removes the window, and after the last line
 * it calls Complete. Routines of one kind share a slot in windows; those whose lines wait for a
 * touch first wait until that slot is empty, so that one touch does not answer two windows. A slot
 * counts as empty as soon as its node is destroyed.
 */
#include "client/actors/Actor.h"
#include "client/assets/AssetLoader.h"
#include "client/base/Services.h"
#include "client/battle/Fighters.h"
#include "client/heroes/BattleTerms.h"
#include "client/hud/ChatBubble.h"
#include "client/render/camera/UIFollowTarget.h"
#include "client/story/DialogWindows.h"
#include "client/story/PlotPanels.h"
#include "client/story/PlotPartBehaviour.h"
#include "client/ui/panels/PanelTexts.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Log.h"
#include "engine/graphics/Camera.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/scene/Time.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Panel.h"
#include "engine/widgets/Sprite.h"
#include "engine/widgets/Typewriter.h"
#include <algorithm>
#include <array>

/// What is said in plots. Each event goes through its lines by itself; a kind has one window at a time that
/// waits for a touch, or a key.
namespace Client
{

using Engine::Node;
using Engine::Ref;
using Engine::Vector3;
using TavGamePlay::Actor;

namespace
{

constexpr float LettersPerSecond = 15;
constexpr float TellerLettersPerSecond = 25;
constexpr float BetweenLines = 0.2f;

/// What a list says of a line; for those that it leaves out, what it says of the last one.
template <class T> T GetOf(const std::vector<T>& list, size_t line, T otherwise)
{
    return list.empty() ? otherwise : list[std::min(line, list.size() - 1)];
}

void Remove(const Ref<Node>& node)
{
    if (node)
    {
        node->Destroy();
    }
}

/// Over the battle's own widgets, and gone with the scene.
Node* GetWindowRoot()
{
    constexpr const char* name = "PlotWindows";
    constexpr int depth = 7;
    if (!Services::scenePanels)
    {
        return nullptr;
    }
    // The root is found again by its name, so later windows share the one that the first of them
    // made.
    Node* root = Services::scenePanels->FindChild(name);
    if (root == nullptr)
    {
        root = &Node::Create(name, Services::scenePanels.Get());
        root->SetLayer(Services::scenePanels->GetLayer());
        root->Add<Engine::Panel>().SetDepth(depth);
    }
    return root;
}

/// What somebody says covers nothing that is read beside it, and its tail still points at him.
Vector3 FindRoomToSpeak(const Node& window, Vector3 place)
{
    const Node* const parent = window.GetParent();
    const auto& top = Services::uiCamera;
    const auto* const frame = window.Get<Engine::Sprite>();
    if (parent == nullptr || !top || !Services::uiRoot || frame == nullptr)
    {
        return place;
    }
    const Engine::Vector2 half = Engine::Vector2(frame->GetWidth(), frame->GetHeight()) / 2.0f;
    // The place goes from the parent's space through the world into the camera's, where FindRoom
    // looks for room; the result takes the same way back.
    const Engine::Vector2 free =
        ChatBubble::FindRoom({-half, half, false}, top->ToLocal(parent->ToWorld(place)));
    // Adding a half before the floor rounds to the nearest whole position: 10.6 becomes 11.
    const Vector3 found = glm::floor(parent->ToLocal(top->ToWorld({free, 0})) + 0.5f);
    if (Node* const tail = window.FindChild("Tail"))
    {
        constexpr float corner = 50;
        // The tail moves towards the talker but keeps 50 from the frame's edges. With a half width
        // of 150 it stays within -100 and 100, so a talker 160 to the right gets it at 100. The
        // frame has to be at least 100 wide, as clamp needs bounds in order.
        const float way = std::clamp(place.x - found.x, corner - half.x, half.x - corner);
        tail->SetLocalPosition({way, tail->GetLocalPosition().y, 0});
    }
    return found;
}

/// For a hero who has fallen another one of the team speaks: his place is empty by then, or far behind. In a
/// scene without a fight whoever falls does so as the tale wants it, and his last words are his own.
const Actor* FindSpeaker(const Actor* talker)
{
    if (talker == nullptr || !talker->IsDead() || talker->Side != BattleSide::Player ||
        BattleTerms::Get().type == TavGamePlay::BattleTypes::PLOT)
    {
        return talker;
    }
    const auto& team = TavGamePlay::Fighters::Of(talker->GetBattle()).players;
    const auto living = std::ranges::find_if(team, TavGamePlay::IsLiving);
    // The first living member speaks; if none is left, the fallen one keeps his line.
    return living != team.end() ? living->Get() : talker;
}

/// The teller's, for one line. It goes too when the plot is broken off in the middle.
struct TellersPanel
{
    TellersPanel() { UIManager::ShowUIPanel(PanelName::DialogUI); }
    TellersPanel(const TellersPanel&) = delete;
    ~TellersPanel()
    {
        // This runs at the end of each round in Narrate, when that routine leaves early, and when
        // it is destroyed while it waits; by then the manager may be gone.
        if (UIManager::Instance)
        {
            UIManager::CloseUIPanelByName("DialogUI", false, false);
        }
    }
};

} // namespace

Node* PlotPartBehaviour::CreateWindow(const std::string& path) const
{
    // An empty path is not handed to the loader and ends in the same error as a missing template.
    const auto source = path.empty() ? nullptr : AssetLoader::LoadAsset<Engine::Template>(path);
    if (!source)
    {
        Engine::Log::Error("plot: there is no window " + path);
        return nullptr;
    }
    Node& window = source->Instantiate(GetWindowRoot());
    window.SetLocalPosition(Vector3(0));
    window.SetLocalScale(Vector3(1));
    return &window;
}

/// 0: all of it at once.
void PlotPartBehaviour::Write(Node& window, const std::string& text, float lettersPerSecond)
{
    Node* const node = window.FindChild("Label");
    auto* const label = node != nullptr ? node->Get<Engine::Label>() : nullptr;
    if (label == nullptr)
    {
        Engine::Log::Error("plot: the window " + window.GetName() + " has no Label");
        return;
    }
    // The order counts: the text is set, then localized, and only then does the typewriter start,
    // so that it reveals what the label holds in the end.
    label->SetText(text);
    Localize(window);
    if (lettersPerSecond > 0)
    {
        // A typewriter that the template already has is used again, so that no two of them write
        // on one label.
        auto* const there = node->Get<Engine::Typewriter>();
        Engine::Typewriter& typewriter = there != nullptr ? *there : node->Add<Engine::Typewriter>();
        typewriter.charactersPerSecond = lettersPerSecond;
        typewriter.ResetToBeginning();
    }
}

Engine::Routine PlotPartBehaviour::Read(Ref<Node> window, float seconds)
{
    // Zero or more is a plain wait in game time. A negative value, which callers give as -1, waits
    // for the reader: first until the text is written out, then for a touch or a key.
    if (seconds >= 0)
    {
        co_await Engine::WaitSeconds(seconds);
        co_return;
    }
    const auto isThere = [&window]
    {
        // A window that is gone, or has no typewriter, counts as written out; otherwise the wait
        // would never end.
        const auto* const typewriter = window ? window->GetInChildren<Engine::Typewriter>() : nullptr;
        return typewriter == nullptr || !typewriter->IsRevealing();
    };
    co_await Engine::WaitUntil(isThere);
    if (Node* const arrow = window ? window->FindChild("Arrow") : nullptr)
    {
        arrow->SetActive(true); // he need not guess that it waits for him
    }
    // A line is covered while another window is open now or was at the check before. If Space
    // closes that window, the exchange still returns true at this check and the key is ignored;
    // from the next check on a key counts.
    auto isRead = [&window, wasCovered = false]() mutable
    {
        using enum Engine::KeyCode;
        // The key that closes a window is not meant for the line either.
        const bool isCovered = std::exchange(wasCovered, UIManager::IsWindowOpen()) || wasCovered;
        // A window that was removed meanwhile counts as read, so the routine that waits for it
        // goes on.
        return !window || (!isCovered && (Engine::Input::WentButtonDown(0) ||
                                          std::ranges::any_of(std::array{Return, KeypadEnter, Space},
                                                              Engine::Input::WentKeyDown)));
    };
    co_await Engine::WaitUntil(isRead);
}

void PlotPartBehaviour::Open(Window kind, Node* window)
{
    // The slot is set even with null, which leaves it free when no window could be made. A window
    // that was there before is not removed, only no longer tracked by the slot.
    windows[kind] = window;
    // Nodes that are gone are dropped first, so the list does not grow with each line spoken.
    std::erase_if(shown, [](const auto& one) { return !one; });
    if (window != nullptr)
    {
        shown.emplace_back(window);
    }
}

void PlotPartBehaviour::Close(Window kind)
{
    Remove(std::exchange(windows[kind], nullptr));
}

// Somebody speaks.

void PlotPartBehaviour::Dialogue(size_t event)
{
    // A negative lastDone is no index: there is no earlier event whose dialogs need hiding.
    if (lastDone >= 0)
    {
        const PlotEvent& before = PlotEventList[static_cast<size_t>(lastDone)];
        for (const auto& dialog : {before.TextAndImageDialog, before.ImageDialog})
        {
            if (dialog)
            {
                dialog->SetActive(false);
            }
        }
    }
    StartRoutine(PlotEventList[event].IsExpression ? ShowExpression(event) : Talk(event));
}

Engine::Routine PlotPartBehaviour::ShowExpression(size_t event)
{
    PlotEvent& talk = PlotEventList[event];
    const Ref<Node> bubble = CreateWindow("TavPrefabs/UI/Windows/ImageDialog.prefab");
    // Without a bubble there is nothing to wait for, and the event is completed at once.
    if (bubble)
    {
        shown.push_back(bubble);
        FollowTalker(talk, *bubble);
        // A picture is a single line, so only the first time counts, or one second if the list is
        // empty.
        co_await Engine::WaitSeconds(GetOf(talk.CloseTime, 0, 1.0f));
        Remove(bubble);
    }
    Complete(event);
}

Engine::Routine PlotPartBehaviour::Talk(size_t event)
{
    PlotEvent& talk = PlotEventList[event];
    for (size_t line = 0; line < talk.Text.size(); ++line)
    {
        const auto isFree = [this] { return !windows[Dialog]; };
        // Only lines that wait for a touch queue for the slot; timed ones open beside whatever is
        // there.
        if (talk.IsClickClose && !isFree())
        {
            co_await Engine::WaitUntil(isFree);
        }
        const Ref<Node> window = CreateDialogWindow(talk, line);
        Open(Dialog, window.Get());
        ShowDialogFace(talk, line);
        // Without a window Read would return at once for -1, so such a line falls back on its time
        // and the plot keeps its pace.
        const float seconds = talk.IsClickClose && window ? -1 : GetOf(talk.CloseTime, line, 1.0f);
        const Engine::RoutineHandle reading = StartRoutine(Read(window, seconds));
        co_await reading;
        Remove(window);
        // FollowTalker finds the field empty at the next line and makes a new ring.
        Remove(talk.CheckRing);
        Remove(line < talk.Dialog_Face.size() ? talk.Dialog_Face[line] : nullptr);
        if (!talk.IsClickClose)
        {
            co_await Engine::WaitSeconds(BetweenLines);
        }
    }
    Complete(event);
}

Node* PlotPartBehaviour::CreateDialogWindow(PlotEvent& event, size_t line)
{
    Node* const window = CreateWindow(event.DialogName);
    if (window == nullptr)
    {
        return nullptr;
    }
    // The text comes from the event's line, while FollowTalker below needs only the event: each
    // line gets a new window that has to follow anew.
    Write(*window, event.Text[line], event.IsTypeWriter ? LettersPerSecond : 0);
    FollowTalker(event, *window);
    if (event.DialogEffect == DialogEffectType::Shake)
    {
        window->Add<DialogEffect>().Type = DialogEffectType::Shake;
    }
    return window;
}

/// Without anybody to follow it stays in the middle of the screen.
void PlotPartBehaviour::FollowTalker(PlotEvent& event, Node& window)
{
    constexpr const char* ringPath = "TavPrefabs/Auxiliary/guangquan.prefab";
    const Vector3 overTheGround(0, 0.1f, 0);
    const Actor* const talker = FindSpeaker(FindActor(event.TalkerID, event.ActorTagType, event.Talker));
    Ref<Node> followed = event.FollowTarget;
    if (talker != nullptr)
    {
        // An authored target goes before the talker's head.
        followed = followed ? followed : &talker->GetActorPart(Actor::Locators::Head);
        if (!event.IsExpression)
        {
            // A ring that is already there is kept: nothing is loaded, and the next statement
            // gives the field its own value back. The same happens when the template cannot be
            // loaded.
            const auto ring = event.CheckRing ? nullptr : AssetLoader::LoadAsset<Engine::Template>(ringPath);
            event.CheckRing = ring ? &ring->Instantiate() : event.CheckRing.Get();
        }
        if (event.CheckRing)
        {
            Node& foot = talker->GetActorPart(Actor::Locators::Foot);
            event.CheckRing->SetParent(&foot);
            // The position is set after the parent, so the ring starts 0.1 above the foot and
            // moves with it from there.
            event.CheckRing->SetPosition(foot.GetPosition() + overTheGround);
            shown.push_back(event.CheckRing);
        }
    }
    // No actor was found, so the authored object itself is followed, if there is one.
    if (!followed)
    {
        followed = event.Talker;
    }
    if (!followed)
    {
        Engine::Log::Error("plot: nobody says " + (event.Text.empty() ? std::string() : event.Text.front()));
        return;
    }
    const auto* const frame = window.Get<Engine::Sprite>();
    auto& follower = window.Add<UIFollowTarget>();
    follower.gameCamera = GetGameCamera();
    follower.disableIfInvisible = false;
    // The reference to the window is kept in a component of that same window, so it does not
    // outlive it.
    follower.findRoom = [&window](Vector3 place) { return FindRoomToSpeak(window, place); };
    // Half the frame's height is passed along, 60 for a frame of 120, and 0 without a frame.
    follower.Follow(*followed, frame != nullptr ? static_cast<float>(frame->GetHeight()) / 2 : 0);
}

void PlotPartBehaviour::ShowDialogFace(const PlotEvent& event, size_t line)
{
    const Ref<Node> face = line < event.Dialog_Face.size() ? event.Dialog_Face[line] : nullptr;
    if (face)
    {
        // The line may be over, and its face destroyed, before the delay is; so the callback holds
        // a Ref and looks again.
        const auto show = [face]
        {
            if (face)
            {
                face->SetActive(true);
            }
        };
        CallLater(GetOf(event.Dialog_FaceShowTime, line, 0.0f), show);
    }
}

void PlotPartBehaviour::Face(size_t event)
{
    StartRoutine(ShowFace(event));
}

Engine::Routine PlotPartBehaviour::ShowFace(size_t event)
{
    const Ref<Node> face = PlotEventList[event].Face;
    if (!face)
    {
        Miss(event, "there is no face");
        co_return;
    }
    face->SetActive(true);
    co_await Engine::WaitSeconds(PlotEventList[event].CloseFaceTime);
    // The face is destroyed, not hidden, so the same object cannot be shown by a later event.
    Remove(face);
    Complete(event);
}

// Nobody speaks.

void PlotPartBehaviour::Narration(size_t event)
{
    StartRoutine(Narrate(event));
}

Engine::Routine PlotPartBehaviour::Narrate(size_t event)
{
    // Counted in unscaled seconds, so the wait for the panel also ends while game time is slowed
    // or stopped.
    constexpr double patience = 10;
    const PlotEvent& tale = PlotEventList[event];
    for (size_t line = 0; line < tale.NarrationText.size(); ++line)
    {
        const auto isFree = [this] { return !windows[Narrator]; };
        // Narration waits for the slot in any case, since each of its lines waits for a touch.
        if (!isFree())
        {
            co_await Engine::WaitUntil(isFree);
        }
        // This must come after the wait: another tale closes DialogUI by name at the end of its
        // round, and would take this one's panel with it.
        const TellersPanel shownPanel;
        const double end = Engine::Time::UnscaledNow() + patience;
        const auto isLoaded = [end]
        { return UIManager::GetUI(PanelName::DialogUI) != nullptr || Engine::Time::UnscaledNow() > end; };
        if (!isLoaded())
        {
            co_await Engine::WaitUntil(isLoaded);
        }
        const auto* const panel = dynamic_cast<const DialogUI*>(UIManager::GetUI(PanelName::DialogUI));
        const bool hasIcon = tale.FaceIconType != FaceIconType::None;
        const Engine::Sprite* const source =
            panel != nullptr ? (hasIcon ? panel->NarrationAndIcon : panel->Narration).Get() : nullptr;
        // Also reached when the panel did not load in time. Leaving here destroys shownPanel,
        // which closes the panel again.
        if (source == nullptr)
        {
            Miss(event, "the panel of the teller is missing");
            co_return;
        }
        // The panel's own frame serves as the pattern and stays as it is; each line gets a copy
        // under the panel.
        Node& frame = source->GetNode().Clone(&panel->GetNode());
        frame.SetLocalScale(Vector3(1));
        Node* const icon = hasIcon ? frame.FindChild("FaceIcon") : nullptr;
        if (auto* const picture = icon != nullptr ? icon->Get<Engine::Sprite>() : nullptr)
        {
            picture->SetSpriteName(tale.IconName);
        }
        Write(frame, tale.NarrationText[line], tale.Narration_IsTypeWriter ? TellerLettersPerSecond : 0);
        Open(Narrator, &frame);
        const Engine::RoutineHandle reading = StartRoutine(Read(frame, -1));
        co_await reading;
        // The copy goes first; shownPanel closes the panel after it, when the round ends.
        Close(Narrator);
    }
    Complete(event);
}

void PlotPartBehaviour::AirWindow(size_t event)
{
    StartRoutine(TalkInTheAir(event));
}

Engine::Routine PlotPartBehaviour::TalkInTheAir(size_t event)
{
    const PlotEvent& talk = PlotEventList[event];
    // The backdrop is shown once and stays behind all lines, while each line has its own window.
    if (talk.AirWindow)
    {
        talk.AirWindow->SetActive(true);
    }
    for (size_t line = 0; line < talk.Air_Text.size(); ++line)
    {
        const auto isFree = [this] { return !windows[Air]; };
        if (talk.Air_IsClickClose && !isFree())
        {
            co_await Engine::WaitUntil(isFree);
        }
        const Ref<Node> window = CreateWindow(talk.Air_DialogName);
        if (window)
        {
            window->SetLocalPosition({talk.Air_DialogPosition.x, talk.Air_DialogPosition.y, 0});
            Write(*window, talk.Air_Text[line], talk.Air_IsTypeWriter ? LettersPerSecond : 0);
        }
        // With a null window the slot stays free, and the line below is timed instead of waiting
        // for a touch.
        Open(Air, window.Get());
        const float seconds = talk.Air_IsClickClose && window ? -1 : GetOf(talk.Air_CloseTime, line, 1.0f);
        const Engine::RoutineHandle reading = StartRoutine(Read(window, seconds));
        co_await reading;
        Remove(window);
        // The backdrop goes together with the last window, not after the pause of 0.2 seconds that
        // follows timed lines.
        if (line + 1 == talk.Air_Text.size())
        {
            Remove(talk.AirWindow);
        }
        if (!talk.Air_IsClickClose)
        {
            co_await Engine::WaitSeconds(BetweenLines);
        }
    }
    Remove(talk.AirWindow); // without a line too
    Complete(event);
}

} // namespace Client
