#pragma once

#include "engine/core/Json.h"
#include "engine/core/Value.h"
#include "engine/scene/Template.h"

namespace Engine
{

class Component;

/// Builds the nodes of one template or scene text. No hook runs: the nodes are not in the scene yet.
class TemplateBuilder
{
public:
    /// `name` is the file's, for messages.
    explicit TemplateBuilder(std::string name) : file(std::move(name)) {}

    std::unique_ptr<Node> Build(const Json& tree);
    /// The nodes of a scene, whose references may go from one top to another.
    std::vector<std::unique_ptr<Node>> BuildAll(const Json& trees);

    /// A copy of a node tree with its stored fields; references inside point inside the copy.
    static std::unique_ptr<Node> Clone(const Node& original);
    /// Takes nodes into the scene and switches them on: "created" of all, then "enabled" of all.
    static void Enter(std::vector<std::unique_ptr<Node>> nodes, Node* parent);

private:
    struct Pending
    {
        Component* component;
        Json fields;
    };

    std::unique_ptr<Node> BuildNode(const Json& tree, Node* parent);
    void FillNode(Node& node, const Json& tree);
    void BuildComponents(Node& node, const Json& list);
    void SetFields();
    void SetMembers(void* instance, const Class& type, const Json& fields, const std::string& place,
                    Component& owner);
    Value Convert(const Json& json, const Type& type, const std::string& place, Component& owner);
    Value ConvertStruct(const Json& json, const Type& type, const std::string& place, Component& owner);
    Value FindObject(const std::string& path, const Class* wanted, const std::string& place,
                     Component& owner);
    Node* FindNode(std::string_view path, Node& from);
    void Report(const std::string& place, std::string_view what) const;

    std::string file;
    std::vector<Node*> tops;
    std::vector<Pending> pending;
};

} // namespace Engine
