#pragma once

#include "engine/core/Asset.h"
#include "engine/core/Json.h"
#include "engine/core/Math.h"

namespace Engine
{

class Node;

/// A tree of nodes to make copies of, from a text of this form; a scene is the same with "nodes" at its top.
///
///     { "name": "Wolf", "tag": "Enemy", "layer": 12, "active": true,
///       "position": [0, 0, 0], "rotation": [0, 90, 0], "scale": [1, 1, 1],
///       "components": [ { "type": "TavGamePlay.Actor", "enabled": true, "ActorID": 3, "Target": "../Tower" }
///       ], "children": [ { "template": "TavPrefabs/Effects/Smoke", "name": "smoke" } ] }
///
/// Fields are those that the component's description stores. Enumerations are written by name, vectors and
/// colours as arrays, structs as objects. A reference to a node or to a component of it is a path from the
/// component's own node
/// ("." itself, "..", "a/b", "/" for the top of the file), a reference to an asset is its path in content. An
/// unknown field, a missing child and a missing asset are errors that name file and place; the rest is built.
class Template : public Asset
{
public:
    /// Null, with the reason logged, when the text is broken.
    static Held<Template> Parse(const std::string& name, std::string_view text);

    Node& Instantiate(Node* parent = nullptr) const;
    Node& Instantiate(Vector3 position, const Quaternion& rotation, Node* parent = nullptr) const;
    /// Left inactive, whatever the text says: for whoever has to set it up first.
    Node& InstantiateInactive(Node* parent = nullptr) const;

    Template();
    explicit Template(Json tree);
    ~Template() override;
    /// Builds the original, which finds the assets that it refers to.
    void Resolve() override { GetOriginal(); }
    /// Lets go of what it refers to, which may be itself.
    void Unload() override;

private:
    friend class TemplateBuilder;
    const Node& GetOriginal() const;
    Node& Add(Node* parent, const std::function<void(Node&)>& prepare) const;

    Json tree;
    // Built on first use, never in the scene: instances are clones of it.
    mutable std::unique_ptr<Node> original;
    mutable bool isBuilding = false;
};

} // namespace Engine
