/*
 * Keeps the scene as a tree in which a node is owned by its parent or by the list of tops.
 * Creating, moving and switching a node end in UpdateActive(), which settles the flags of the
 * whole branch before it runs hooks, because hooks may change the tree. Destroying ends the branch
 * from the top down and hands it to the graveyard, so pointers in snapshots hold until that is
 * freed. Places are stored relative to the parent and composed when asked for, and a version
 * number rises throughout a branch whose place changes.
 */
#include "engine/scene/Node.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/Call.h"
#include "engine/scene/Graveyard.h"
#include "engine/scene/HookGuard.h"
#include "engine/scene/Routines.h"
#include "engine/scene/StepMotion.h"
#include "engine/scene/TemplateBuilder.h"
#include "engine/scene/Ticks.h"

namespace Engine
{

namespace
{

/// The tops of the scene, in order.
NodeList& Tops()
{
    static NodeList tops;
    return tops;
}

/// The first active node, depth first, that `fits`.
template <class Test> Node* FindActive(const std::vector<Node*>& nodes, Test&& fits)
{
    for (Node* node : nodes)
    {
        // An inactive node hides its whole branch, so nothing below it is looked at.
        if (!node->IsActive())
        {
            continue;
        }
        if (fits(*node))
        {
            return node;
        }
        if (Node* found = FindActive(node->GetChildren(), fits))
        {
            return found;
        }
    }
    return nullptr;
}

/// Names need not be unique: each child that fits the first step is tried in turn.
Node* FindBelow(const Node& node, std::string_view path, bool activeOnly)
{
    // For "Arm/Hand/Tip" this is "Arm", and "Hand/Tip" is left for the next level. Without a slash
    // it is the whole path, which is how the last step is recognized below.
    const std::string_view first = path.substr(0, path.find('/'));
    for (size_t i = 0; i < node.GetChildCount(); ++i)
    {
        Node* child = node.GetChild(i);
        if (child->GetName() != first || (activeOnly && !child->IsActive()))
        {
            continue;
        }
        Node* found = first.size() == path.size()
                          ? child
                          : FindBelow(*child, path.substr(first.size() + 1), activeOnly);
        if (found != nullptr)
        {
            return found;
        }
    }
    return nullptr;
}

} // namespace

Node& Node::Create(std::string name, Node* parent, bool active)
{
    std::unique_ptr<Node> made(new Node(std::move(name)));
    made->isActiveSelf = active;
    Node& node = Own(std::move(made), parent);
    UpdateActive(std::array{&node});
    return node;
}

Node::~Node() = default;

// Puts the node into its new list and passes on what depends on the parent: membership of the
// scene and the place. Activity is left alone, so Create() and SetParent() call UpdateActive()
// afterwards.
Node& Node::Own(std::unique_ptr<Node> node, Node* parent)
{
    Node& owned = *node;
    owned.parent = parent;
    // A top is always in the scene; a child is only if its parent is, as the parent may belong to
    // a branch kept outside.
    owned.SetInScene(parent == nullptr || parent->isInScene);
    (parent != nullptr ? parent->children : Tops()).Add(std::move(node));
    owned.PlaceChanged();
    return owned;
}

void Node::SetInScene(bool inScene)
{
    isInScene = inScene;
    for (const auto& child : children.All())
    {
        child->SetInScene(inScene);
    }
}

// Takes the node out of its list. The caller holds the only ownership then and must pass it on, or
// the node is freed at once.
std::unique_ptr<Node> Node::Release()
{
    auto self = (parent != nullptr ? parent->children : Tops()).Take(*this);
    parent = nullptr;
    return self;
}

std::vector<Node*> Node::Roots()
{
    std::vector<Node*> roots;
    for (const auto& top : Tops().All())
    {
        roots.push_back(top.get());
    }
    return roots;
}

// With a leading slash the first step must be a top; without one it may be an active node at any
// depth. Every step has to be active.
Node* Node::Find(std::string_view path)
{
    const bool isFromTop = path.starts_with('/');
    path.remove_prefix(isFromTop ? 1 : 0);
    const std::string_view first = path.substr(0, path.find('/'));
    Node* found = nullptr;
    // True only when the whole path is found, so a node with the right name but without the right
    // children does not stop the search.
    const auto fits = [&](Node& node)
    {
        if (node.name == first)
        {
            found =
                first.size() == path.size() ? &node : FindBelow(node, path.substr(first.size() + 1), true);
        }
        return found != nullptr;
    };
    const auto roots = Roots();
    if (isFromTop)
    {
        (void)std::ranges::any_of(roots, [&](Node* root) { return root->isActive && fits(*root); });
    }
    else
    {
        // The returned node is that of the first step, so it is ignored: `found` has the end of
        // the path.
        FindActive(roots, fits);
    }
    return found;
}

Node* Node::FindByTag(std::string_view tag)
{
    return FindActive(Roots(), [tag](const Node& node) { return node.tag == tag; });
}

// Ends the components of this node before its children. The nodes stay in their lists, as only the
// top of the branch is released, by Destroy().
void Node::End()
{
    if (std::exchange(isEnding, true))
    {
        return;
    }
    // Off before the hooks run, so the components can start no routines while they end.
    isActive = false;
    // Over a copy, since hooks may destroy siblings. Those lie in the graveyard, and a second
    // End() returns at once.
    for (const auto& component : GetComponents())
    {
        component->End();
    }
    for (Node* child : GetChildren())
    {
        child->End();
    }
    Settled(); // its mover may go before its memory does
    EndLife();
}

void Node::Destroy()
{
    // A child that is destroyed by a hook while its parent ends stays in place and goes to the
    // graveyard with the parent.
    if (!IsAlive() || isEnding)
    {
        return;
    }
    End();
    Graveyard::Bury(Release());
}

void Node::Destroy(float delay)
{
    Graveyard::DestroyLater(*this, delay);
}

void Node::KeepAcrossScenes()
{
    // The mark is on the top, so it holds for the whole tree. IsKept() asks the top as well, so a
    // node moved to another tree takes on that tree's answer.
    GetRoot().isKept = true;
}

bool Node::IsKept() const
{
    return const_cast<Node*>(this)->GetRoot().isKept;
}

void Node::SetLayer(int value)
{
    layer = std::clamp(value, 0, 31); // cameras and rays keep a bit for each
}

void Node::SetLayerOfAll(int value)
{
    SetLayer(value);
    for (const auto& child : children.All())
    {
        child->SetLayerOfAll(value);
    }
}

void Node::SetActive(bool active)
{
    isActiveSelf = active;
    UpdateActive(std::array{this});
}

// Sets the flags of a branch and lists the nodes whose activity changed, parents first, because a
// child reads its parent's new flag. No hook runs from here.
void Node::CollectChanged(std::vector<Ref<Node>>& changed)
{
    const bool active = isInScene && isActiveSelf && !isEnding && (parent == nullptr || parent->isActive);
    // What is below depends on this flag, so if it stays, nothing further down can change and the
    // walk stops.
    if (active == isActive)
    {
        return;
    }
    isActive = active;
    StepMotion::Jump(*this);
    changed.emplace_back(*this);
    for (const auto& child : children.All())
    {
        child->CollectChanged(changed);
    }
}

// Hooks run only after all flags are settled, and in rounds over the whole branch, so an enabled
// hook finds the components that came on with it already created.
void Node::UpdateActive(std::span<Node* const> tops)
{
    std::vector<Ref<Node>> changed;
    for (Node* top : tops)
    {
        top->CollectChanged(changed);
    }
    const auto forEach = [&changed](auto&& call)
    {
        for (const Ref<Node>& node : changed)
        {
            // A hook of an earlier node may have destroyed this one.
            if (node)
            {
                // A fresh copy in each round, so components that hooks have added are met too.
                // Attach() has already run their hooks, and doing it again has no effect.
                for (Component* component : node->GetComponents())
                {
                    call(*component);
                }
            }
        }
    };
    forEach([](Component& component) { component.RunCreated(); });
    forEach([](Component& component) { component.Refresh(); });
    forEach(
        [](Component& component)
        {
            // Asked only now, as a hook may have switched the node back on. Routines end with the
            // node's activity; switching off just the component leaves them running.
            if (!component.GetNode().isActive)
            {
                Routines::StopAll(component);
            }
        });
}

void Node::SetParent(Node* newParent, bool keepWorldPlace)
{
    // With the same parent nothing happens, not even a change of order among the siblings.
    if (newParent == parent || isEnding)
    {
        return;
    }
    // Otherwise the branch would own itself and hang from no top. IsInside() counts the node
    // itself, so this also catches a node given as its own parent.
    if (newParent != nullptr && newParent->IsInside(*this))
    {
        Log::Error(Concat("node ", name, " cannot be moved into itself"));
        return;
    }
    // Read while the old parent is still there, since all three are composed through it.
    const Vector3 position = GetPosition();
    const Quaternion rotation = GetRotation();
    const Vector3 scale = GetScale();
    Own(Release(), newParent);
    if (keepWorldPlace)
    {
        Settled();
        const Vector3 around = newParent != nullptr ? newParent->GetScale() : Vector3(1);
        for (int i = 0; i < 3; ++i)
        {
            // A world scale of 6 under a parent of 3 becomes 2. Where the parent's scale is 0 no
            // factor can restore it, so the local one stays.
            localScale[i] = around[i] != 0 ? scale[i] / around[i] : localScale[i];
        }
        SetRotation(rotation);
        SetPosition(position);
    }
    StepMotion::Jump(*this);
    // Last, so that hooks see the node in its new place.
    UpdateActive(std::array{this});
}

Node& Node::GetRoot()
{
    Node* root = this;
    while (root->parent != nullptr)
    {
        root = root->parent;
    }
    return *root;
}

bool Node::IsInside(const Node& other) const
{
    const Node* node = this;
    while (node != nullptr && node != &other)
    {
        node = node->parent;
    }
    return node != nullptr;
}

// A copy, so that a caller can run hooks that add or remove children while it walks.
std::vector<Node*> Node::GetChildren() const
{
    std::vector<Node*> snapshot;
    snapshot.reserve(GetChildCount());
    for (const auto& child : children.All())
    {
        snapshot.push_back(child.get());
    }
    return snapshot;
}

Node* Node::FindChild(std::string_view path) const
{
    // Unlike Find(), this also finds inactive nodes, and the path starts at the children.
    return FindBelow(*this, path, false);
}

// Counts this node as well, and goes depth first through inactive nodes too.
Node* Node::FindDeep(std::string_view wanted)
{
    if (name == wanted)
    {
        return this;
    }
    for (const auto& child : children.All())
    {
        if (Node* found = child->FindDeep(wanted))
        {
            return found;
        }
    }
    return nullptr;
}

// A place is composed part by part, without shear: a turned child of an unevenly scaled parent keeps its
// shape.
Vector3 Node::GetPosition() const
{
    return parent != nullptr ? parent->ToWorld(GetLocalPosition()) : GetLocalPosition();
}

void Node::SetPosition(Vector3 position)
{
    // On an axis where the parent's scale is 0, ToLocal() gives 0, so the position asked for is
    // not reached there.
    SetLocalPosition(parent != nullptr ? parent->ToLocal(position) : position);
}

Quaternion Node::GetRotation() const
{
    return parent != nullptr ? parent->GetRotation() * GetLocalRotation() : GetLocalRotation();
}

void Node::SetRotation(const Quaternion& rotation)
{
    // The conjugate is the inverse only for a rotation of unit length, which the setters keep by
    // normalizing.
    SetLocalRotation(parent != nullptr ? glm::conjugate(parent->GetRotation()) * rotation : rotation);
}

Vector3 Node::GetScale() const
{
    // Multiplied axis by axis, whatever the rotation: (2, 1, 1) over (3, 3, 3) gives (6, 3, 3).
    return parent != nullptr ? parent->GetScale() * GetLocalScale() : GetLocalScale();
}

void Node::SetLocalPosition(Vector3 position)
{
    // An unchanged position raises no version and spares the walk over the branch.
    if (position != GetLocalPosition())
    {
        // Before the write, while the fields still hold the old place.
        NoteMotion();
        localPosition = position;
        PlaceChanged();
    }
}

void Node::SetLocalRotation(const Quaternion& rotation)
{
    Settled();
    NoteMotion();
    // Products of rotations drift from unit length, so this is done before comparing as well as
    // before storing.
    const Quaternion straight = glm::normalize(rotation);
    if (straight != localRotation)
    {
        localRotation = straight;
        PlaceChanged();
    }
}

void Node::SetLocalScale(Vector3 scale)
{
    // Other than position and rotation, a change of scale is not noted as motion.
    if (scale != GetLocalScale())
    {
        localScale = scale;
        PlaceChanged();
    }
}

void Node::SetLocalPlace(Vector3 position, const Quaternion& rotation, Vector3 scale)
{
    localPosition = position;
    localRotation = glm::normalize(rotation);
    localScale = scale;
    // Also takes the mover off. LeaveTo() raised the version when the mover announced its first
    // move, so the branch need not be walked a second time when the place arrives.
    if (std::exchange(mover, nullptr) == nullptr) // else it counts as moved already
    {
        PlaceChanged();
    }
}

void Node::LeaveTo(LateMover& newMover, bool isFirst)
{
    if (mover != &newMover)
    {
        // The former mover's place must be settled before another takes over, or it would be lost.
        Settled();
        mover = &newMover;
    }
    if (isFirst)
    {
        PlaceChanged();
    }
}

void Node::NoteMotion()
{
    if (StepMotion::IsInStep() && !isInMotion)
    {
        StepMotion::Note(*this);
    }
}

void Node::PlaceChanged()
{
    // The world place of each node below depends on this one, so their versions rise too, though
    // their local places stay.
    ++placeVersion;
    for (const auto& child : children.All())
    {
        child->PlaceChanged();
    }
}

Matrix4 Node::GetMatrix() const
{
    return Compose(GetPosition(), GetRotation(), GetScale());
}

Vector3 Node::ToWorld(Vector3 localPoint) const
{
    Settled();
    // Scaled, then turned, then shifted. With scale 2, a quarter turn about z and position (5, 0,
    // 0), the point (1, 0, 0) becomes (2, 0, 0), (0, 2, 0) and finally (5, 2, 0). The parents then
    // do the same outwards.
    const Vector3 point = localPosition + localRotation * (localScale * localPoint);
    return parent != nullptr ? parent->ToWorld(point) : point;
}

Vector3 Node::ToLocal(Vector3 worldPoint) const
{
    // Undoes ToWorld() in reverse: the outermost parent first, and within a node the shift, the
    // turn and the scale.
    const Vector3 outside = parent != nullptr ? parent->ToLocal(worldPoint) : worldPoint;
    Settled();
    const Vector3 turned = glm::conjugate(localRotation) * (outside - localPosition);
    // An axis scaled to 0 has lost its coordinate, so 0 is given instead of dividing by it.
    return {localScale.x != 0 ? turned.x / localScale.x : 0, localScale.y != 0 ? turned.y / localScale.y : 0,
            localScale.z != 0 ? turned.z / localScale.z : 0};
}

void Node::Translate(Vector3 way, bool alongOwnAxes)
{
    // The way is turned at most, never scaled: its length is in units of the world.
    SetPosition(GetPosition() + (alongOwnAxes ? GetRotation() * way : way));
}

void Node::Rotate(Vector3 degrees, bool aboutOwnAxes)
{
    // A factor on the right turns about the node's own axes, one on the left about the world's.
    SetRotation(aboutOwnAxes ? GetRotation() * FromEuler(degrees) : FromEuler(degrees) * GetRotation());
}

void Node::RotateAround(Vector3 point, Vector3 axis, float degrees)
{
    const Quaternion turn = AngleAxis(degrees, axis);
    // Half a turn about y around (1, 0, 0) takes a node from (3, 0, 0) to (-1, 0, 0). The rotation
    // below then turns the node itself by the same amount.
    SetPosition(point + turn * (GetPosition() - point));
    SetRotation(turn * GetRotation());
}

void Node::LookAt(Vector3 point)
{
    // From its own position there is no direction to look in, so the rotation stays.
    if (point != GetPosition())
    {
        SetRotation(LookRotation(point - GetPosition()));
    }
}

// The node is set and the component listed before its first hook, which may already ask for its
// siblings. On an inactive node neither hook runs; UpdateActive() makes up for it when the node
// comes on. The new component may listen to lasting contacts, so the node has to hear them again.
void Node::Attach(std::unique_ptr<Component> component)
{
    Component& added = *component;
    added.node = this;
    components.push_back(std::move(component));
    hearsStays = true;
    Ticks::Enlist(added);
    added.RunCreated();
    added.Refresh();
}

Component* Node::Add(const Class& type)
{
    std::unique_ptr<Object> made(type.Create());
    // `made` keeps the object until the cast has succeeded, so one that is no component is freed
    // on the way out.
    auto* component = dynamic_cast<Component*>(made.get());
    if (component == nullptr)
    {
        Log::Error(Concat("node ", name, ": ", type.GetName(), " is no component that can be added"));
        return nullptr;
    }
    made.release();
    Attach(std::unique_ptr<Component>(component));
    return component;
}

Component* Node::Get(const Class& type) const
{
    for (const auto& component : components)
    {
        const Class* own = FindClass(typeid(*component));
        // Derived classes count. A component that has ended may still be in the list while its
        // siblings end, so it is passed over.
        if (own != nullptr && own->IsA(&type) && component->IsAlive())
        {
            return component.get();
        }
    }
    return nullptr;
}

std::vector<Component*> Node::GetComponents() const
{
    std::vector<Component*> snapshot;
    snapshot.reserve(components.size());
    AddComponentsTo(snapshot);
    return snapshot;
}

// Adds to the end without clearing, which the stacked snapshots in Hooks rely on. Components that
// are off are included.
void Node::AddComponentsTo(std::vector<Component*>& list) const
{
    for (const auto& component : components)
    {
        list.push_back(component.get());
    }
}

// Reaches every component that is on and has the method, where Call::Run() stops at the first.
// That none has it is not logged.
void Node::Send(std::string_view method, std::span<const Value> arguments)
{
    for (Component* component : GetComponents())
    {
        if (component->IsOn())
        {
            Call::Perform(*component, method, arguments);
        }
    }
}

Node& Node::Clone(Node* newParent, bool active) const
{
    std::vector<std::unique_ptr<Node>> nodes;
    nodes.push_back(TemplateBuilder::Clone(*this));
    Node& node = *nodes.front();
    // Set before the copy enters the scene. The reference outlasts the move of the list, which
    // moves the pointer and not the node.
    node.isActiveSelf = active;
    TemplateBuilder::Enter(std::move(nodes), newParent);
    return node;
}

// Goes through the whole branch but, unlike Destroy(), takes nothing out of its lists.
void Node::Retire()
{
    EndUse();
    for (const auto& component : components)
    {
        component->EndUse();
    }
    for (const auto& child : children.All())
    {
        child->Retire();
    }
}

// Enlists the components of the whole branch again, as Attach() does for a new one, but calls
// neither RunCreated() nor Refresh().
void Node::Renew()
{
    for (const auto& component : components)
    {
        Ticks::Enlist(*component);
    }
    for (const auto& child : children.All())
    {
        child->Renew();
    }
}

} // namespace Engine

DESCRIBE(Engine::Node, Engine::Object)
{
    Property("name", &Self::GetName, &Self::SetName);
    Property("tag", &Self::GetTag, &Self::SetTag);
    Property(
        "layer", &Self::GetLayer,
        +[](Self& self, int layer)
        { self.SetLayer(std::clamp(layer, 0, 31)); }); // cameras have 32 bits for them
    Property("activeSelf", &Self::IsActiveSelf);
    Property("activeInHierarchy", &Self::IsActive);
    Method("SetActive", &Self::SetActive);
    // The lambdas here leave out arguments that have defaults, which a pointer to the method would
    // demand.
    Property(
        "parent", &Self::GetParent, +[](Self& self, Self* parent) { self.SetParent(parent); });
    Property(
        "childCount", +[](Self& self) { return static_cast<int>(self.GetChildCount()); });
    // A negative index would turn into a huge unsigned one, so it is answered with null first.
    Method(
        "GetChild", +[](Self& self, int index)
                    { return index < 0 ? nullptr : self.GetChild(static_cast<size_t>(index)); });
    Method("Find", &Self::FindChild);
    Static("FindActive", &Self::Find); // by name or path, in all scenes
    Static("FindWithTag", &Self::FindByTag);
    Static(
        "Create", +[](const std::string& name) { return &Self::Create(name); });
    Method(
        "Clone", +[](Self& self) { return &self.Clone(self.GetParent()); });
    Method(
        "Clone", +[](Self& self, Self* parent) { return &self.Clone(parent); });
    // The signature picks one of the two overloads.
    Method<void()>("Destroy", &Self::Destroy);
    Method<void(float)>("Destroy", &Self::Destroy);
    Property("position", &Self::GetPosition, &Self::SetPosition);
    Property("localPosition", &Self::GetLocalPosition, &Self::SetLocalPosition);
    Property("rotation", &Self::GetRotation, &Self::SetRotation);
    Property("localRotation", &Self::GetLocalRotation, &Self::SetLocalRotation);
    Property("eulerAngles", &Self::GetEuler, &Self::SetEuler);
    Property("localEulerAngles", &Self::GetLocalEuler, &Self::SetLocalEuler);
    Property("localScale", &Self::GetLocalScale, &Self::SetLocalScale);
    // A missing component gives null, while a null class throws.
    Method(
        "GetComponent",
        +[](Self& self, const Engine::Class* type) -> Engine::Component*
        {
            return type != nullptr ? self.Get(*type)
                                   : throw std::invalid_argument("there is no such class of components");
        });
    // Throws for a null class and also for one that Add() refuses, so the caller never gets null.
    Method(
        "AddComponent",
        +[](Self& self, const Engine::Class* type) -> Engine::Component*
        {
            Engine::Component* added = type != nullptr ? self.Add(*type) : nullptr;
            return added != nullptr ? added
                                    : throw std::invalid_argument("there is no such class of components");
        });
}
