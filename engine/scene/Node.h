#pragma once

#include "engine/core/Cast.h"
#include "engine/core/Math.h"
#include "engine/scene/Component.h"
#include "engine/scene/NodeList.h"

namespace Engine
{

class Class;
class Value;

/// Moves nodes so often that it waits until somebody asks where one of them is.
class LateMover
{
public:
    /// Sets the local place of each node that was left to it.
    virtual void Catch() = 0;

protected:
    ~LateMover() = default;
};

/// An object of the scene: a place, children and components, which it owns.
class Node final : public Object
{
public:
    /// In the running scene, active, without components. Build a node of several components inactive and
    /// switch it on when it is complete.
    static Node& Create(std::string name, Node* parent = nullptr, bool active = true);
    ~Node() override;

    // Among active nodes of all scenes: a plain name at any depth, "a/b" from any node named "a", "/a/b" from
    // the top.
    static Node* Find(std::string_view path);
    static Node* FindByTag(std::string_view tag);
    /// The first component of that type that is on an active node.
    template <class T> static T* FindComponent();
    template <class T> static std::vector<T*> FindComponents();

    /// Ends its life and its children's at once: no more hooks but "disabled" and "destroyed", off its
    /// parent, every Ref null. The memory goes at the end of the frame.
    void Destroy();
    void Destroy(float delay);
    /// It and its children survive scene changes.
    void KeepAcrossScenes();
    bool IsKept() const;

    const std::string& GetName() const { return name; }
    void SetName(std::string value) { name = std::move(value); }
    /// One text, "" for none.
    const std::string& GetTag() const { return tag; }
    void SetTag(std::string value) { tag = std::move(value); }
    int GetLayer() const { return layer; }
    void SetLayer(int value);
    void SetLayerOfAll(int value); // of the whole subtree

    /// Runs the hooks that this brings about before it returns.
    void SetActive(bool active);
    bool IsActiveSelf() const { return isActiveSelf; }
    /// In the hierarchy: no parent is switched off either.
    bool IsActive() const { return isActive; }

    Node* GetParent() const { return parent; }
    /// Keeps the place in the world, or the place relative to the parent.
    void SetParent(Node* newParent, bool keepWorldPlace = true);
    Node& GetRoot();
    bool IsInside(const Node& other) const; // or the same
    size_t GetChildCount() const { return children.All().size(); }
    Node* GetChild(size_t index) const
    {
        return index < GetChildCount() ? children.All()[index].get() : nullptr;
    }
    /// A snapshot: children may come and go while it is walked.
    std::vector<Node*> GetChildren() const;
    /// "a/b", inactive ones too; null when there is none.
    Node* FindChild(std::string_view path) const;
    /// At any depth, itself first, by plain name.
    Node* FindDeep(std::string_view name);

    Vector3 GetPosition() const;
    void SetPosition(Vector3 position);
    Quaternion GetRotation() const;
    void SetRotation(const Quaternion& rotation);
    Vector3 GetEuler() const { return ToEuler(GetRotation()); }
    void SetEuler(Vector3 degrees) { SetRotation(FromEuler(degrees)); }
    /// Of all parents together.
    Vector3 GetScale() const;
    Vector3 GetLocalPosition() const { return Settled().localPosition; }
    void SetLocalPosition(Vector3 position);
    Quaternion GetLocalRotation() const { return Settled().localRotation; }
    void SetLocalRotation(const Quaternion& rotation);
    Vector3 GetLocalEuler() const { return ToEuler(GetLocalRotation()); }
    void SetLocalEuler(Vector3 degrees) { SetLocalRotation(FromEuler(degrees)); }
    Vector3 GetLocalScale() const { return Settled().localScale; }
    void SetLocalScale(Vector3 scale);
    void SetLocalPlace(Vector3 position, const Quaternion& rotation, Vector3 scale);
    /// The first of those that lie below each other counts as moved, with all below it.
    void LeaveTo(LateMover& newMover, bool isFirst);
    Vector3 GetForward() const { return GetRotation() * Vector3(0, 0, 1); }
    Vector3 GetRight() const { return GetRotation() * Vector3(1, 0, 0); }
    Vector3 GetUp() const { return GetRotation() * Vector3(0, 1, 0); }
    Matrix4 GetMatrix() const; // from here to the world
    Vector3 ToWorld(Vector3 localPoint) const;
    Vector3 ToLocal(Vector3 worldPoint) const;
    void Translate(Vector3 way, bool alongOwnAxes = true);
    void Rotate(Vector3 degrees, bool aboutOwnAxes = true);
    void RotateAround(Vector3 point, Vector3 axis, float degrees);
    void LookAt(Vector3 point);
    /// Changes whenever the place in the world may have: cheaper to compare than the place.
    uint32_t GetPlaceVersion() const { return placeVersion; }

    template <class T> T& Add();
    Component* Add(const Class& type);
    template <class T> T* Get() const;
    template <class T> std::vector<T*> GetAll() const;
    /// On itself, then depth first; components of inactive nodes only if asked for.
    template <class T> T* GetInChildren(bool inactiveToo = false) const;
    template <class T> std::vector<T*> GetAllInChildren(bool inactiveToo = false) const;
    /// On itself or the nearest parent that has one.
    template <class T> T* GetInParents() const;
    Component* Get(const Class& type) const;
    /// In the order in which they were added.
    std::vector<Component*> GetComponents() const;
    /// The same behind what is in the list: for each frame, when its memory is kept.
    void AddComponentsTo(std::vector<Component*>& list) const;

    /// Calls the described method of that name on each of its components that has one and is on.
    void Send(std::string_view method, std::span<const Value> arguments = {});

    /// A copy of it, its children and components with their stored fields; references inside point inside the
    /// copy.
    Node& Clone(Node* newParent = nullptr, bool active = true) const;

    // For pools.
    /// Every Ref to it, its children and components reads null from now on; Links stay.
    void Retire();
    /// It is taken again: its components update after all that are there now.
    void Renew();

private:
    friend class Component;
    friend class Hooks;
    friend class NodeList;
    friend class Scenes;
    friend class StepMotion;
    friend class Template;
    friend class TemplateBuilder;
    friend class World;

    explicit Node(std::string name) : name(std::move(name)) {}
    void Attach(std::unique_ptr<Component> component);
    static Node& Own(std::unique_ptr<Node> node, Node* parent); // without any hook
    std::unique_ptr<Node> Release();
    void SetInScene(bool inScene);
    /// Runs the hooks that follow from a changed state of these subtrees: all "created" before any "enabled".
    static void UpdateActive(std::span<Node* const> tops);
    void CollectChanged(std::vector<Ref<Node>>& changed);
    void End();
    void PlaceChanged();
    void NoteMotion();
    /// Itself, where its mover has put it.
    const Node& Settled() const
    {
        if (mover != nullptr)
        {
            mover->Catch();
        }
        return *this;
    }
    static std::vector<Node*> Roots();
    template <class T> void AddTo(std::vector<T*>& all) const;
    template <class T> void CollectInChildren(std::vector<T*>& all, bool inactiveToo) const;

    std::string name;
    std::string tag;
    int layer = 0;
    bool isActiveSelf = true;
    bool isActive = false;
    bool isInScene = false; // the originals of templates are not
    bool isKept = false;
    bool isEnding = false;
    bool isInMotion = false; // since the last fixed step
    bool hearsStays = true;  // as long as one of its components may
    Node* parent = nullptr;
    NodeList children;
    size_t place = 0; // among its siblings
    std::vector<std::unique_ptr<Component>> components;

    Vector3 localPosition{0};
    Quaternion localRotation{1, 0, 0, 0};
    Vector3 localScale{1};
    uint32_t placeVersion = 1;
    LateMover* mover = nullptr; // until it has moved
};

template <class T> T& Node::Add()
{
    auto component = std::make_unique<T>();
    T& added = *component;
    Attach(std::move(component));
    return added;
}

template <class T> T* Node::Get() const
{
    for (const auto& component : components)
    {
        if (T* found = QuickCast<T>(component.get()); found != nullptr && component->IsAlive())
        {
            return found;
        }
    }
    return nullptr;
}

template <class T> void Node::AddTo(std::vector<T*>& all) const
{
    for (const auto& component : components)
    {
        if (T* found = QuickCast<T>(component.get()); found != nullptr && component->IsAlive())
        {
            all.push_back(found);
        }
    }
}

template <class T> std::vector<T*> Node::GetAll() const
{
    std::vector<T*> all;
    AddTo(all);
    return all;
}

template <class T> T* Node::GetInChildren(bool inactiveToo) const
{
    if (!inactiveToo && !isActive)
    {
        return nullptr;
    }
    T* found = Get<T>();
    for (size_t i = 0; found == nullptr && i < GetChildCount(); ++i)
    {
        found = GetChild(i)->GetInChildren<T>(inactiveToo);
    }
    return found;
}

template <class T> void Node::CollectInChildren(std::vector<T*>& all, bool inactiveToo) const
{
    if (!inactiveToo && !isActive)
    {
        return;
    }
    AddTo(all);
    for (const auto& child : children.All())
    {
        child->CollectInChildren(all, inactiveToo);
    }
}

template <class T> std::vector<T*> Node::GetAllInChildren(bool inactiveToo) const
{
    std::vector<T*> all;
    CollectInChildren(all, inactiveToo);
    return all;
}

template <class T> T* Node::GetInParents() const
{
    const Node* node = this;
    T* found = Get<T>();
    while (found == nullptr && node->parent != nullptr)
    {
        node = node->parent;
        found = node->Get<T>();
    }
    return found;
}

template <class T> T* Node::FindComponent()
{
    for (Node* root : Roots())
    {
        if (T* found = root->GetInChildren<T>())
        {
            return found;
        }
    }
    return nullptr;
}

template <class T> std::vector<T*> Node::FindComponents()
{
    std::vector<T*> all;
    for (const Node* root : Roots())
    {
        root->CollectInChildren(all, false);
    }
    return all;
}

template <class T> T* Component::Get() const
{
    return node->Get<T>();
}

} // namespace Engine
