/*
 * Turns template texts into assets, and assets into nodes of the scene. A text is parsed at once,
 * but its nodes are built only when the original is first asked for. Each instance is a clone of
 * that original, prepared while it is still outside the scene and entered last.
 */
#include "engine/scene/Template.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/AssetReader.h"
#include "engine/scene/Node.h"
#include "engine/scene/TemplateBuilder.h"

namespace Engine
{

namespace
{

std::optional<Json> ReadTree(const std::string& name, std::string_view text)
{
    std::string reason;
    auto tree = Json::Parse(text, &reason);
    if (!tree || !tree->IsObject())
    {
        Log::Error(Concat("template ", name, ": ", tree ? "it is no object" : reason));
        return std::nullopt;
    }
    return tree;
}

AssetReader::Maker Decode(const std::string& name, const FileBytes& text)
{
    const auto tree = ReadTree(name, text);
    return tree ? [name, tree] { return MakeAsset<Template>(name, *tree).Share(); } : AssetReader::Maker();
}

const AssetReader templateReader(typeid(Template), &Decode, {".prefab"});

} // namespace

// These are defined here because the header knows Node only by name, while destroying the
// unique_ptr to it needs the whole type.
Template::Template() = default;
Template::Template(Json tree) : tree(std::move(tree)) {}
Template::~Template() = default;

Held<Template> Template::Parse(const std::string& name, std::string_view text)
{
    const auto tree = ReadTree(name, text);
    return tree ? MakeAsset<Template>(name, *tree) : nullptr;
}

void Template::Unload()
{
    Asset::Unload();
    original.reset();
    tree = nullptr;
}

const Node& Template::GetOriginal() const
{
    if (!original)
    {
        // The flag stops endless nesting: if A holds B and B holds A, building A builds B, which
        // finds A flagged and reports it instead of starting over.
        isBuilding = true;
        original = TemplateBuilder("template " + GetName()).Build(tree);
        isBuilding = false;
    }
    return *original;
}

Node& Template::Add(Node* parent, const std::function<void(Node&)>& prepare) const
{
    std::vector<std::unique_ptr<Node>> nodes;
    nodes.push_back(TemplateBuilder::Clone(GetOriginal()));
    Node& node = *nodes.front();
    // Runs before Enter, so that what it sets is in place when the node becomes active.
    prepare(node);
    TemplateBuilder::Enter(std::move(nodes), parent);
    return node;
}

Node& Template::Instantiate(Node* parent) const
{
    return Add(parent, [](Node&) {});
}

Node& Template::Instantiate(Vector3 position, const Quaternion& rotation, Node* parent) const
{
    return Add(parent,
               [&](Node& node)
               {
                   // The node has no parent yet, so the world values are converted here: under a
                   // parent turned by 90 degrees, a wanted turn of 90 about the same axis becomes
                   // a local turn of 0.
                   node.SetLocalPosition(parent != nullptr ? parent->ToLocal(position) : position);
                   node.SetLocalRotation(parent != nullptr ? glm::conjugate(parent->GetRotation()) * rotation
                                                           : rotation);
               });
}

Node& Template::InstantiateInactive(Node* parent) const
{
    return Add(parent, [](Node& node) { node.SetActive(false); });
}

} // namespace Engine

DESCRIBE(Engine::Template, Engine::Asset)
{
    Method(
        "Instantiate", +[](Self& self) { return &self.Instantiate(); });
    Method(
        "Instantiate", +[](Self& self, Engine::Node* parent) { return &self.Instantiate(parent); });
}
