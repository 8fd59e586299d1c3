/*
 * Turns the input of a frame into calls on the components of widget nodes. HandleInput passes each
 * happening to Handle, which looks up its pointer and goes on to Press, Move, Release or PressKey;
 * these find their node with FindTopmost or take the selected one, and reach its components
 * through Send. A single state holds the pointers, the hovered and selected nodes and the last
 * tap, and is made anew when a world starts. Called components may destroy nodes or change the
 * selection, so nodes are held as Ref across calls and asked for again afterwards.
 */
#include "engine/widgets/InterfaceCamera.h"
#include "engine/core/Describe.h"
#include "engine/core/Guard.h"
#include "engine/core/Text.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Display.h"
#include "engine/input/Input.h"
#include "engine/scene/Call.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"
#include "engine/scene/World.h"
#include "engine/widgets/InterfaceRoot.h"
#include "engine/widgets/KeyFocus.h"
#include "engine/widgets/PointerTarget.h"
#include "engine/widgets/ScrollView.h"
#include "engine/widgets/TouchBox.h"

#include <glm/geometric.hpp>

namespace Engine
{

namespace
{

using Pointer = InterfaceCamera::Pointer;

// Filled by OnEnabled and emptied by OnDisabled. The order matters: FindCamera takes the first
// that sees a layer.
std::vector<InterfaceCamera*> cameras; // that are on

struct State
{
    std::vector<Pointer> pointers;
    std::set<int> keysHeld;
    // Points into the vector above, so it is set for one happening at a time and cleared at the
    // end of Handle.
    Pointer* current = nullptr;
    Ref<Node> hovered;
    Ref<Node> selected;
    std::vector<Ref<Node>> selectedBefore; // each once, the latest at the end
    Ref<Node> lastClicked;
    // Far enough back that no click from time 0 on can pair with it.
    double lastClickTime = -1;
    struct Tap
    {
        Ref<Node> node;
        std::string name; // of that one, which may have gone; empty on the scene
        Vector2 place{0};
        // Starts beyond DoubleClickTime, so that the first press isn't taken for the rest of a
        // double click.
        float age = 1;      // in seconds that the player has seen
        Ref<Node> there;    // at that place by now
        float thereFor = 0; // likewise
    } tap;                  // by a pointer, the last one
};
State state;

constexpr float DoubleClickTime = 0.35f; // seconds

/// Tells each component of the node that is on: by the virtual method, or by the described one of that name.
/// True when there is such a described one.
template <class... Arguments>
bool Send(Node* node, void (PointerTarget::*method)(Arguments...), const char* name,
          std::type_identity_t<Arguments>... arguments)
{
    if (node == nullptr)
    {
        return false;
    }
    bool isDescribed = false;
    for (Component* component : node->GetComponents())
    {
        // A component called earlier in this loop may have destroyed this one.
        const Ref<Component> living = component;
        if (!living || !component->IsOn())
        {
            continue;
        }
        if (auto* target = dynamic_cast<PointerTarget*>(component))
        {
            Guard(name, [&] { (target->*method)(arguments...); });
            // Doesn't touch the result: a PointerTarget that was called still leaves it false,
            // which Release relies on for drops.
            continue;
        }
        const std::array<Value, sizeof...(Arguments)> values{ToValue(arguments)...};
        // Unlike ||, this calls the remaining components even after one has returned true.
        isDescribed |= Call::Perform(*component, name, values);
    }
    return isDescribed;
}

void Hover(Node* node)
{
    if (state.hovered == node)
    {
        return;
    }
    Node* before = state.hovered.Get();
    // Changed before the calls, so that a component asking for the hovered node gets the new one.
    // It is read again for the second call, as the first may have destroyed it.
    state.hovered = node;
    Send(before, &PointerTarget::OnHover, "OnHover", false);
    Send(state.hovered.Get(), &PointerTarget::OnHover, "OnHover", true);
}

/// In the time that a player has had to see it: a long frame, as windows take to open, shows him nothing.
void FollowTap()
{
    State::Tap& tap = state.tap;
    // A frame of half a second counts as 0.1.
    const float seen = std::min(Time::UnscaledDelta(), 0.1f);
    tap.age += seen;
    tap.thereFor += seen;
    // Searched for while the tap is recent; after that the last answer stays. Whenever something
    // else appears there, its time starts again at 0.
    Node* const there = tap.age < DoubleClickTime ? InterfaceCamera::FindTopmost(tap.place) : tap.there.Get();
    if (tap.there != there)
    {
        tap.there = there;
        tap.thereFor = 0;
    }
}

/// Each window has its way back, and whoever presses it twice means both. Entries of lists have only numbers.
bool IsWhatWasTapped(const Node* node)
{
    const std::string& name = state.tap.name;
    // A tap on the scene has an empty name and matches no node. Else the same node matches, or
    // another of the same name, such as "Close" in two windows; a node named "3" matches just
    // itself.
    return node == nullptr ? name.empty()
                           : state.tap.node == node || (name == node->GetName() && !ParseInt(name));
}

/// Else it has brought up nothing: what lies beside it was there before.
bool HasTapChangedItsPlace()
{
    const Node* const there = InterfaceCamera::FindTopmost(state.tap.place);
    // Something other than the tapped node lies there now, or nothing does although a widget was
    // tapped. A tap on the scene that still shows the scene has changed nothing.
    return there != nullptr ? state.tap.node != there : !state.tap.name.empty();
}

/// Whoever clicks twice means what the first click was for, not what that has brought up there, or left bare.
/// Whoever goes on clicking means what he sees.
bool IsRestOfDoubleClick(const Node* node, Vector2 place)
{
    // 45 pixels on a screen 1080 high.
    const float sameness = static_cast<float>(Display::GetHeight()) / 24; // no finger meets a place twice
    // The age starts again with each ignored click, but thereFor doesn't: once the same thing has
    // been seen there for 0.7 seconds, clicks get through however fast they follow each other.
    return !IsWhatWasTapped(node) && state.tap.age < DoubleClickTime &&
           state.tap.thereFor < 2 * DoubleClickTime && glm::distance(place, state.tap.place) < sameness &&
           HasTapChangedItsPlace();
}

void Press(const Input::Happening& happening)
{
    // Asked before this pointer is added below.
    const bool isAlone = state.pointers.empty();
    // One camera that forbids it is enough; without any cameras several fingers are allowed.
    const bool allowsMore =
        std::all_of(cameras.begin(), cameras.end(), [](auto* camera) { return camera->allowsMultiTouch; });
    Node* node = InterfaceCamera::FindTopmost(happening.position);
    const bool isRest = IsRestOfDoubleClick(node, happening.position);
    if (node != nullptr || isRest)
    {
        Input::Take(happening); // also one that is ignored: the scene must not get it
    }
    if (isRest)
    {
        state.tap.age = 0; // he may click three times
        return;
    }
    // The finger isn't recorded, so Handle finds no pointer for its later moves and its release
    // and skips them.
    if (!isAlone && !allowsMore)
    {
        return;
    }
    // The last value tells a press on the scene from one whose node has gone since; both leave
    // `pressed` empty.
    state.pointers.push_back(
        {happening.number, happening.position, happening.position, node, node == nullptr});
    state.current = &state.pointers.back();
    const Ref<Node> pressed = node;
    Hover(node);
    // A press beside all widgets selects nothing, and so takes the selection away.
    InterfaceCamera::Select(pressed.Get());
    Send(pressed.Get(), &PointerTarget::OnPress, "OnPress", true);
}

void Move(Pointer& pointer, Vector2 position)
{
    const Vector2 delta = position - pointer.position;
    // Stored also for a press on the scene, since HandleInput hovers at the place of the latest
    // pointer.
    pointer.position = position;
    if (!pointer.pressed || delta == Vector2(0))
    {
        return;
    }
    if (!pointer.isDragging)
    {
        // With a threshold of 10, a move of 6 sends nothing; another 6 the same way starts the
        // drag and sends 12 at once.
        if (glm::distance(position, pointer.start) < InterfaceCamera::GetDragThreshold())
        {
            return;
        }
        pointer.isDragging = true;
        Send(pointer.pressed.Get(), &PointerTarget::OnDragStart, "OnDragStart");
        // With the way that it went before it counted as a drag, or what is dragged lags behind the finger.
        Send(pointer.pressed.Get(), &PointerTarget::OnDrag, "OnDrag", position - pointer.start);
        // The way from the start includes this delta, which would otherwise be sent twice.
        return;
    }
    Send(pointer.pressed.Get(), &PointerTarget::OnDrag, "OnDrag", delta);
}

void Click(Node* node)
{
    const Ref<Node> clicked = node;
    // The hook hears of the click before the node does and may destroy it, so the Ref is asked
    // again below.
    if (clicked && InterfaceCamera::clicking)
    {
        Guard("click", [&] { InterfaceCamera::clicking(*clicked); });
    }
    Send(clicked.Get(), &PointerTarget::OnClick, "OnClick");
    const double now = Time::UnscaledNow();
    if (clicked && state.lastClicked == clicked.Get() && now - state.lastClickTime < DoubleClickTime)
    {
        // A third quick click begins a new pair instead of making a second double click. The
        // second click has already sent its own OnClick above.
        state.lastClickTime = -1;
        Send(clicked.Get(), &PointerTarget::OnDoubleClick, "OnDoubleClick");
        return;
    }
    state.lastClicked = clicked;
    state.lastClickTime = now;
}

void Release(Pointer& pointer, const Input::Happening& happening)
{
    // The last stretch may still turn the press into a drag.
    Move(pointer, happening.position);
    // Looked up before the node hears of the release, as its answer may move or close what lies
    // here.
    const Ref<Node> under = InterfaceCamera::FindTopmost(happening.position);
    Send(pointer.pressed.Get(), &PointerTarget::OnPress, "OnPress", false);
    if (pointer.isDragging)
    {
        Send(pointer.pressed.Get(), &PointerTarget::OnDragEnd, "OnDragEnd");
        // What follows the finger lies under it itself.
        Node* const target = happening.isCancelled || !pointer.pressed
                                 ? nullptr
                                 : InterfaceCamera::FindTopmost(happening.position, pointer.pressed.Get());
        // True just when a described OnDrop was there; a PointerTarget that takes the drop leaves
        // the click as it is.
        if (target != nullptr && Send<Node&>(target, &PointerTarget::OnDrop, "OnDrop", *pointer.pressed))
        {
            pointer.clicks = false; // an EventListener sees to that itself
        }
    }
    // A drag that ends on the node where it began is still a click, unless CancelClick or a
    // described drop has prevented it.
    if (pointer.pressed && under == pointer.pressed && pointer.clicks && !happening.isCancelled)
    {
        // Noted before the click, which may destroy the node or open something in its place; the
        // name is kept for that case.
        state.tap = {pointer.pressed, pointer.pressed->GetName(), happening.position, 0, pointer.pressed, 0};
        Click(pointer.pressed.Get());
    }
    else if (pointer.isOnScene && !under && !happening.isCancelled &&
             glm::distance(happening.position, pointer.start) < InterfaceCamera::GetDragThreshold())
    {
        state.tap = {{}, "", happening.position, 0, {}, 0}; // it may open something, as one on a hero does
    }
}

/// A window closes together with what was selected in it: keys go on where they were before it opened.
Node* FindSelectedBefore()
{
    // From the end, so the latest comes first; nodes that have gone or are no controls are passed
    // over.
    const auto before =
        std::find_if(state.selectedBefore.rbegin(), state.selectedBefore.rend(),
                     [](const Ref<Node>& node) { return node && KeyFocus::IsControl(*node); });
    return before != state.selectedBefore.rend() ? before->Get() : nullptr;
}

void PressKey(KeyCode key)
{
    // The steps below go on with this node even if its OnKey selects another one.
    const Ref<Node> selected = state.selected;
    Send(selected.Get(), &PointerTarget::OnKey, "OnKey", key);
    const bool isReturn = (key == KeyCode::Return || key == KeyCode::KeypadEnter) && Input::WentKeyDown(key);
    // A tap beside everything leaves nothing selected, and a dialog that went what nobody sees.
    const bool isNothingSelected = !selected || !selected->IsActive();
    // Return goes to the default button when nothing visible is selected or when the selected node
    // is covered; else `main` stays null and the cases below decide.
    Node* const main =
        isReturn && (isNothingSelected || KeyFocus::IsCovered(*selected)) ? KeyFocus::FindDefault() : nullptr;
    if (main != nullptr)
    {
        Click(main);
    }
    else if (key == KeyCode::Tab || (isReturn && isNothingSelected))
    {
        // Under this scheme HandleInput doesn't hover at the mouse's place.
        Input::SetScheme(Input::Scheme::Controller);
        const bool isBackwards =
            InterfaceCamera::IsKeyHeld(KeyCode::LeftShift) || InterfaceCamera::IsKeyHeld(KeyCode::RightShift);
        Node* const last = isNothingSelected ? FindSelectedBefore() : selected.Get();
        // Return comes back to the control that was selected last, Tab moves on from it. If there
        // was none, both take what FindNext gives.
        Node* const next = isReturn && last != nullptr ? last : KeyFocus::FindNext(last, isBackwards);
        InterfaceCamera::Select(next);
        // After Select, which removes the mark.
        KeyFocus::Mark(next);
    }
    else if (isReturn && selected &&
             KeyFocus::IsButton(*selected)) // one that stays down answers no question that it has brought up
    {
        Click(selected.Get());
    }
    else if (key == KeyCode::UpArrow || key == KeyCode::DownArrow)
    {
        Send(KeyFocus::FindList(selected.Get()), &PointerTarget::OnScroll, "OnScroll",
             key == KeyCode::UpArrow ? 1.0f : -1.0f);
    }
}

void Handle(const Input::Happening& happening)
{
    using Kind = Input::Happening::Kind;
    const auto pointer = std::find_if(state.pointers.begin(), state.pointers.end(),
                                      [&](const Pointer& other) { return other.finger == happening.number; });
    const bool isKnown = pointer != state.pointers.end();
    switch (happening.kind)
    {
    case Kind::TouchDown:
        // A second press with the same number, before its release, is ignored.
        if (!isKnown)
        {
            Press(happening);
        }
        break;
    case Kind::TouchMove:
        if (isKnown)
        {
            // Lets components reach this pointer through GetCurrent and CancelClick while they are
            // called.
            state.current = &*pointer;
            Move(*pointer, happening.position);
        }
        break;
    case Kind::TouchUp:
        if (isKnown)
        {
            state.current = &*pointer;
            Release(*pointer, happening);
            // After Release, whose calls still use the pointer.
            state.pointers.erase(pointer);
        }
        break;
    case Kind::Wheel:
        // To the node found at the end of the last HandleInput, or by a press earlier in this
        // frame.
        Send(state.hovered.Get(), &PointerTarget::OnScroll, "OnScroll", happening.amount);
        break;
    case Kind::KeyDown:
        // Before PressKey, so that IsKeyHeld already counts this key.
        state.keysHeld.insert(happening.number);
        PressKey(static_cast<KeyCode>(happening.number));
        break;
    case Kind::Text:
        Send<const std::string&>(state.selected.Get(), &PointerTarget::OnText, "OnText", happening.text);
        break;
    case Kind::Composition:
        Send<const std::string&>(state.selected.Get(), &PointerTarget::OnComposition, "OnComposition",
                                 happening.text);
        break;
    case Kind::KeyUp:
        state.keysHeld.erase(happening.number);
        break;
    // Presses come as touches here, and HandleInput asks for the mouse's place itself.
    case Kind::PointerMove:
    case Kind::ButtonDown:
    case Kind::ButtonUp:
        break;
    }
    state.current = nullptr;
}

void HandleInput(float)
{
    // First, so that presses of this frame are judged by the tap's present age.
    FollowTap();
    std::optional<Vector2> place;
    for (const Input::Happening& happening : Input::GetHappenings())
    {
        Handle(happening);
        if (happening.kind == Input::Happening::Kind::TouchUp)
        {
            place = happening.position; // whoever asks in this frame where it was still gets an answer
        }
    }
    // A finger still down goes first, the latest of them; then the mouse; then a finger lifted in
    // this frame. Without any of these nothing is hovered.
    if (!state.pointers.empty())
    {
        place = state.pointers.back().position;
    }
    else if (Input::GetScheme() == Input::Scheme::Mouse)
    {
        place = Input::GetPointerPosition();
    }
    Hover(place ? InterfaceCamera::FindTopmost(*place) : nullptr);
}

// Nodes, fingers and keys of the time before are forgotten.
const World::Start widgetInputStart([] { state = State(); });
const World::System widgetInputTurn(World::Turn::WidgetInput, "widget input", &HandleInput);

} // namespace

const InterfaceCamera::Pointer* InterfaceCamera::GetCurrent()
{
    // Null outside the handling of a touch, so also during clicks that come from keys.
    return state.current;
}

void InterfaceCamera::CancelClick()
{
    // Works while a pointer's happening is being handled; at other times it does nothing.
    if (state.current != nullptr)
    {
        state.current->clicks = false;
    }
}

const Camera* InterfaceCamera::FindCamera(const Node& node)
{
    for (const InterfaceCamera* each : cameras)
    {
        const auto* camera = each->Get<Camera>();
        // Tests the layer's bit in the mask: for layer 5, the mask is shifted right by 5 and its
        // lowest bit is looked at.
        if (camera != nullptr && (camera->cullingMask >> node.GetLayer() & 1) != 0)
        {
            return camera;
        }
    }
    return nullptr;
}

Node* InterfaceCamera::GetHovered()
{
    return state.hovered.Get();
}

Ray InterfaceCamera::GetRay(const Node& node, Vector2 screenPoint)
{
    if (const Camera* camera = FindCamera(node))
    {
        return camera->ScreenToRay({screenPoint, 0});
    }
    const InterfaceRoot* root = InterfaceRoot::Get();
    if (root == nullptr)
    {
        return {};
    }
    // From pixels, counted from a corner, to units from the root's middle: with a size of 1280 by
    // 720 and 1.5 pixels per unit, (960, 540) becomes (640, 360) and then (0, 0).
    const Vector2 place = screenPoint / root->GetPixelsPerUnit() - root->GetSize() * 0.5f;
    return {root->GetNode().ToWorld({place, 0}), root->GetNode().GetForward()};
}

Vector2 InterfaceCamera::ToLocal(const Node& node, Vector2 screenPoint)
{
    const Ray ray = GetRay(node, screenPoint);
    const Vector3 from = node.ToLocal(ray.origin);
    // The difference of two converted points, as ToLocal converts places and not directions.
    const Vector3 way = node.ToLocal(ray.origin + ray.direction) - from;
    // Where the ray meets the node's plane z = 0: from z = -10 with a way of 2 it takes 5 ways. A
    // ray along the plane never meets it, so its origin is used instead of dividing by 0.
    return Vector2(way.z != 0 ? from + way * (-from.z / way.z) : from);
}

Vector2 InterfaceCamera::ToScreen(const Node& node, Vector2 localPoint)
{
    const Vector3 place = node.ToWorld({localPoint, 0});
    if (const Camera* camera = FindCamera(node))
    {
        return Vector2(camera->WorldToScreen(place));
    }
    const InterfaceRoot* root = InterfaceRoot::Get();
    // The way back from GetRay: (0, 0) plus half of 1280 by 720, times 1.5, is (960, 540).
    return root == nullptr ? Vector2(0)
                           : (Vector2(root->GetNode().ToLocal(place)) + root->GetSize() * 0.5f) *
                                 root->GetPixelsPerUnit();
}

Node* InterfaceCamera::FindTopmost(Vector2 screenPoint, const Node* dragged)
{
    const TouchBox* top = nullptr;
    // No layer has this number, so the first box gets its ray.
    int rayLayer = -1;
    Ray ray;
    for (const TouchBox* box : TouchBox::GetAll())
    {
        const Node& node = box->GetNode();
        // What is dragged is left out together with the nodes inside it, or a drop would find
        // those.
        if (dragged != nullptr && node.IsInside(*dragged))
        {
            continue;
        }
        // GetRay depends on the node just by its layer, so neighbouring boxes of one layer share
        // the ray.
        if (std::exchange(rayLayer, node.GetLayer()) != node.GetLayer())
        {
            ray = GetRay(node, screenPoint);
        }
        if (box->Find(ray) && (top == nullptr || box->IsAbove(*top)))
        {
            top = box;
        }
    }
    return top != nullptr ? &top->GetNode() : nullptr;
}

float InterfaceCamera::GetDragThreshold()
{
    // 15 pixels on a screen 1080 high; up to a height of 720 it stays at 10.
    return std::max(10.0f, static_cast<float>(Display::GetHeight()) / 72);
}

Node* InterfaceCamera::GetSelected()
{
    return state.selected.Get();
}

void InterfaceCamera::Select(Node* node)
{
    if (state.selected == node)
    {
        return;
    }
    Node* before = state.selected.Get();
    // Both are taken out: `before` is added at the end again, which keeps it there once, and
    // `node` is now the selected one. Nodes that have gone are dropped too.
    std::erase_if(state.selectedBefore,
                  [&](const Ref<Node>& each) { return !each || each == node || each == before; });
    if (before != nullptr)
    {
        state.selectedBefore.emplace_back(before);
    }
    state.selected = node;
    // Whoever wants the new node marked has to do so after this call, as PressKey does.
    KeyFocus::Mark(nullptr);
    Send(before, &PointerTarget::OnSelect, "OnSelect", false);
    // Read again, as the call before may have destroyed the node or selected another.
    Send(state.selected.Get(), &PointerTarget::OnSelect, "OnSelect", true);
}

bool InterfaceCamera::IsKeyHeld(KeyCode key)
{
    return state.keysHeld.contains(static_cast<int>(key));
}

void InterfaceCamera::OnEnabled()
{
    cameras.push_back(this);
}

void InterfaceCamera::OnDisabled()
{
    std::erase(cameras, this);
}

} // namespace Engine

DESCRIBE(Engine::InterfaceCamera, Engine::Component)
{
    Field("allowsMultiTouch", &Self::allowsMultiTouch);
    Static("CancelClick", &Self::CancelClick);
    StaticProperty("hoveredObject", &Self::GetHovered);
    StaticProperty("selectedObject", &Self::GetSelected, &Self::Select);
    Static("IsOverWidget", &Self::IsOverWidget);
}
