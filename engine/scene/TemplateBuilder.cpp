/*
 * Builds nodes from parsed template and scene trees, clones finished ones and brings them into the
 * scene. Building takes two passes: first all nodes and components are made and each component's
 * entry is put on a pending list, then SetFields fills the fields, so that references find nodes
 * written further down. Clone works in the same two passes, with a map from originals to copies in
 * place of paths. Enter comes last, when the fields are set, and makes the nodes active. Mistakes
 * in the text are logged with file and place, and the rest is still built.
 */
#include "engine/scene/TemplateBuilder.h"
#include "engine/core/Class.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/scene/AssetSource.h"
#include "engine/scene/Node.h"
#include "engine/scene/Ticks.h"

namespace Engine
{

namespace
{

// Gives "/Wolf/tail" for the child tail of Wolf. It follows the parent pointers, which is why
// BuildNode sets them before it fills a node.
std::string PathOf(const Node& node)
{
    return (node.GetParent() != nullptr ? PathOf(*node.GetParent()) : std::string()) + "/" + node.GetName();
}

// FillNode reports every key that is not listed here, so a new key needs an entry and, unless its
// value is a text, a case in FindWanted.
const std::set<std::string_view> nodeKeys{"name",       "tag",      "layer",    "active",
                                          "keep",       "position", "rotation", "scale",
                                          "components", "children", "template"};

/// What a node's own member is written as; nothing when it is.
std::string_view FindWanted(std::string_view key, const Json& value)
{
    if (key == "active" || key == "keep")
    {
        return value.IsBool() ? "" : "true or false";
    }
    if (key == "layer")
    {
        return value.IsNumber() ? "" : "a number";
    }
    if (key == "components" || key == "children")
    {
        return value.IsArray() ? "" : "an array";
    }
    if (key == "position" || key == "rotation" || key == "scale")
    {
        const auto isNumber = [](const Json& item) { return item.IsNumber(); };
        return value.IsArray() && value.Size() == 3 && std::ranges::all_of(value.Items(), isNumber)
                   ? ""
                   : "three numbers";
    }
    return value.IsText() ? "" : "a text";
}

Vector3 ReadVector(const Json& json, Vector3 otherwise)
{
    for (int i = 0; i < 3 && json.IsArray(); ++i)
    {
        // An item that is no number keeps its fallback: ["a", 5, 6] over (1, 2, 3) gives (1, 5,
        // 6).
        otherwise[i] = static_cast<float>(json.At(static_cast<size_t>(i)).AsNumber(otherwise[i]));
    }
    return otherwise;
}

} // namespace

void TemplateBuilder::Report(const std::string& place, std::string_view what) const
{
    Log::Error(Concat(file, ": ", place, ": ", what));
}

std::unique_ptr<Node> TemplateBuilder::Build(const Json& tree)
{
    auto node = BuildNode(tree, nullptr);
    // Paths that begin with "/" are looked up among the tops, so these must be known before the
    // fields are set.
    tops = {node.get()};
    SetFields();
    return node;
}

std::vector<std::unique_ptr<Node>> TemplateBuilder::BuildAll(const Json& trees)
{
    std::vector<std::unique_ptr<Node>> nodes;
    for (const Json& tree : trees.Items())
    {
        nodes.push_back(BuildNode(tree, nullptr));
        tops.push_back(nodes.back().get());
    }
    // Called once for all trees, so that a component under one top can refer to a node under
    // another.
    SetFields();
    return nodes;
}

std::unique_ptr<Node> TemplateBuilder::BuildNode(const Json& tree, Node* parent)
{
    std::unique_ptr<Node> node;
    if (const Json path = tree["template"]; path.IsText())
    {
        const auto source = AssetSource::Find<Template>(path.AsText());
        // Asking for the original now would start its build again from within itself. A plain node
        // takes its place below, and the rest of the entry still applies to it.
        if (source && source->isBuilding)
        {
            Report((parent != nullptr ? PathOf(*parent) : std::string()) + "/" + tree["name"].ToText(),
                   path.AsText() + " would contain itself");
        }
        else if (source)
        {
            // The nested template builds its original with a builder of its own, so "/" in its
            // text means its own top and not the one that is being built here.
            node = Clone(source->GetOriginal());
        }
        else
        {
            Report((parent != nullptr ? PathOf(*parent) : std::string()) + "/" + tree["name"].ToText(),
                   "no template " + path.AsText());
        }
    }
    if (!node)
    {
        node.reset(new Node("node"));
    }
    node->parent = parent; // for paths in messages; the owner sets it again
    FillNode(*node, tree);
    return node;
}

void TemplateBuilder::FillNode(Node& node, const Json& tree)
{
    node.name = tree["name"].IsText() ? tree["name"].AsText() : node.name;
    const std::string place = PathOf(node);
    if (!tree.IsObject())
    {
        Report(place, "a node is written as an object");
        return;
    }
    for (const auto& [key, value] : tree.Members())
    {
        if (!nodeKeys.contains(key))
        {
            Report(place, "a node has no " + key);
        }
        else if (const auto wanted = FindWanted(key, value); !wanted.empty())
        {
            Report(place, Concat("its ", key, " is written as ", wanted));
        }
    }
    // What is missing or of the wrong kind leaves the node's present value, so a nested template
    // keeps whatever the entry does not override.
    node.tag = tree["tag"].IsText() ? tree["tag"].AsText() : node.tag;
    node.layer = std::clamp(ToInt(tree["layer"].AsNumber(node.layer)), 0, 31);
    node.isActiveSelf = tree["active"].IsBool() ? tree["active"].AsBool() : node.isActiveSelf;
    // This one does not fall back like the others: without a "keep" of true the node is not kept.
    node.isKept = tree["keep"].IsBool() && tree["keep"].AsBool();
    node.localPosition = ReadVector(tree["position"], node.localPosition);
    if (tree.Has("rotation"))
    {
        // Written angles replace the whole rotation: an axis that is no number counts as 0 and not
        // as the angle that the nested template had.
        node.localRotation = FromEuler(ReadVector(tree["rotation"], Vector3(0)));
    }
    node.localScale = ReadVector(tree["scale"], node.localScale);
    BuildComponents(node, tree["components"]);
    for (const Json& child : tree["children"].Items())
    {
        // Each entry makes a new child beside those that a nested template brought; none of these
        // is looked up by name to be changed.
        node.children.Add(BuildNode(child, &node));
    }
}

void TemplateBuilder::BuildComponents(Node& node, const Json& list)
{
    for (const Json& entry : list.Items())
    {
        const std::string typeName = entry["type"].ToText();
        const Class* type = Class::Find(typeName);
        if (type == nullptr)
        {
            Report(PathOf(node), "no component " + typeName);
            continue;
        }
        // What a nested template has already is set, not added again.
        Component* component = entry["add"].IsBool() ? nullptr : node.Get(*type);
        // A component that is already pending belongs to an earlier entry of this list, so a
        // second entry of the same type makes a second component. If the nested template brought
        // one of that type, the first entry sets it and the next adds another.
        const bool isNew = component == nullptr ||
                           std::any_of(pending.begin(), pending.end(),
                                       [&](const Pending& other) { return other.component == component; });
        if (isNew)
        {
            std::unique_ptr<Object> made(type->Create());
            // The class may create something other than a component. In that case made deletes it,
            // which is why it is released only after the cast has held.
            component = dynamic_cast<Component*>(made.get());
            if (component == nullptr)
            {
                Report(PathOf(node), typeName + " is no component that can be made");
                continue;
            }
            made.release();
            component->node = &node;
            node.components.emplace_back(component);
        }
        if (entry["enabled"].IsBool())
        {
            component->isEnabled = entry["enabled"].AsBool();
        }
        pending.push_back({component, entry});
    }
}

void TemplateBuilder::SetFields()
{
    // Only now: a reference may point to a node that comes later.
    for (const auto& [component, fields] : pending)
    {
        const Class& type = *FindClass(typeid(*component));
        SetMembers(component, type, fields, Concat(PathOf(component->GetNode()), " ", type.GetName()),
                   *component);
    }
    pending.clear();
}

void TemplateBuilder::SetMembers(void* instance, const Class& type, const Json& fields,
                                 const std::string& place, Component& owner)
{
    for (const auto& [key, json] : fields.Members())
    {
        // These three keys belong to the entry, not to the component's fields. In a struct inside
        // the component they are ordinary field names, hence the look at the instance.
        if (instance == &owner && (key == "type" || key == "enabled" || key == "add"))
        {
            continue;
        }
        const Class::Member* member = type.FindMember(key);
        if (member == nullptr || !member->isStored || !member->set)
        {
            Report(place, "no field " + key);
            continue;
        }
        // If the conversion throws, the field keeps the value it had, and the fields after it are
        // still set.
        try
        {
            const Value value = Convert(json, *member->type, place + "." + key, owner);
            member->set(instance, std::span(&value, 1));
        }
        catch (const std::exception& error)
        {
            Report(place + "." + key, error.what());
        }
    }
}

Value TemplateBuilder::Convert(const Json& json, const Type& type, const std::string& place, Component& owner)
{
    const Class* wanted = type.getClass != nullptr ? type.getClass() : nullptr;
    if (json.IsNull())
    {
        return {};
    }
    switch (type.kind)
    {
    case Type::Kind::Int:
        // A text is taken as the name of an enumerator and must exist. A number goes on as it is,
        // without being looked up here.
        if (json.IsText() && wanted != nullptr)
        {
            const auto value = wanted->FindEnumerator(json.AsText());
            if (!value)
            {
                throw ConversionError(Concat(wanted->GetName(), " has no ", json.AsText()));
            }
            return Value::OfInt(*value, wanted);
        }
        return Value::OfJson(json);
    case Type::Kind::List:
    {
        if (!json.IsArray())
        {
            throw ConversionError("a list is written as an array");
        }
        Value::List items;
        for (const Json& item : json.Items())
        {
            // The size before the push is the item's index, so the third item of Targets is
            // reported as "Targets[2]". An item that throws gives up the whole list.
            items.push_back(
                Convert(item, *type.element, Concat(place, "[", uint64_t(items.size()), "]"), owner));
        }
        return Value::OfList(std::move(items));
    }
    case Type::Kind::Map:
    {
        Value::Map entries;
        for (const auto& [key, item] : json.Members())
        {
            const auto number = ParseLong(key);
            // Keys are texts in JSON. "3" becomes the number 3 unless the map's keys are texts; a
            // key that is no number stays a text, so that the name of an enumerator can still be
            // resolved.
            const Json keyJson = type.key->kind != Type::Kind::Text && number ? Json(*number) : Json(key);
            entries.emplace_back(Convert(keyJson, *type.key, place, owner),
                                 Convert(item, *type.element, place + "." + key, owner));
        }
        return Value::OfMap(std::move(entries));
    }
    case Type::Kind::Object:
        return FindObject(json.AsText(), wanted, place, owner);
    case Type::Kind::Class:
        return Value::OfClass(Class::Find(json.AsText()));
    case Type::Kind::Shared:
        if (wanted != nullptr && wanted->IsA(FindClass<Asset>()))
        {
            auto asset = AssetSource::Find(json.AsText(), *wanted);
            if (!asset)
            {
                throw ConversionError(Concat("no ", wanted->GetName(), " ", json.AsText()));
            }
            // The void pointer shares in the ownership of the asset. The class is that of the
            // asset itself, which may be derived from the one the field declares.
            return Value::OfShared(std::shared_ptr<void>(asset, asset.get()), FindClass(typeid(*asset)));
        }
        return ConvertStruct(json, type, place, owner);
    case Type::Kind::Copy:
        return ConvertStruct(json, type, place, owner);
    default:
        return type.kind == Type::Kind::Text ? Value::OfText(json.AsText()) : Value::OfJson(json);
    }
}

Value TemplateBuilder::ConvertStruct(const Json& json, const Type& type, const std::string& place,
                                     Component& owner)
{
    const Class* wanted = type.getClass();
    auto instance = wanted != nullptr ? wanted->CreateShared() : nullptr;
    if (!instance)
    {
        throw ConversionError("this kind of field cannot be written in a file");
    }
    if (json.IsArray()) // a vector or a colour: its members in order
    {
        const auto& members = wanted->GetMembers();
        for (size_t i = 0; i < json.Size(); ++i)
        {
            // A shorter array leaves the remaining members as they were created. A longer one is
            // refused: four items for a struct of three members throw at i = 3.
            if (i >= members.size() || !members[i].isStored || !members[i].set)
            {
                throw ConversionError(
                    Concat(wanted->GetName(), " has no ", uint64_t(json.Size()), " fields"));
            }
            const Value value = Convert(json.At(i), *members[i].type, place, owner);
            members[i].set(instance.get(), std::span(&value, 1));
        }
    }
    else if (json.IsObject())
    {
        // Here a bad field is reported by SetMembers and the others are still set, while in the
        // array form above an item that throws gives up the whole struct.
        SetMembers(instance.get(), *wanted, json, place, owner);
    }
    else
    {
        throw ConversionError(Concat(wanted->GetName(), " is written as an object or an array"));
    }
    return type.kind == Type::Kind::Copy ? Value::OfCopy(instance, wanted)
                                         : Value::OfShared(instance, wanted);
}

Value TemplateBuilder::FindObject(const std::string& path, const Class* wanted, const std::string& place,
                                  Component& owner)
{
    Node* node = FindNode(path, owner.GetNode());
    if (node == nullptr)
    {
        // Reported and not thrown, so that in a list of references only this one is empty and the
        // others remain.
        Report(place, "no node " + path);
        return {};
    }
    // Holds for a field of type Node or of one of its bases, which the node itself fits. Any other
    // class is looked for among the node's components.
    if (wanted != nullptr && FindClass<Node>()->IsA(wanted))
    {
        return Value::OfObject(node);
    }
    Component* component = wanted != nullptr ? node->Get(*wanted) : nullptr;
    if (component == nullptr)
    {
        Report(place,
               Concat("node ", path, " has no ", wanted != nullptr ? wanted->GetName() : "such component"));
    }
    return Value::OfObject(component);
}

Node* TemplateBuilder::FindNode(std::string_view path, Node& from)
{
    Node* node = &from;
    if (path.starts_with('/'))
    {
        path.remove_prefix(1);
        const std::string_view first = path.substr(0, path.find('/'));
        // For "/Tower/top" the first part picks the top named Tower and is then cut off, which
        // leaves "top" for the walk below. If several tops share the name, the first one is taken.
        const auto top = std::find_if(tops.begin(), tops.end(),
                                      [first](const Node* other) { return other->GetName() == first; });
        // In a template "/" is its top; in a scene it names one of the tops.
        node = top != tops.end() ? *top : tops.size() == 1 && path.empty() ? tops.front() : nullptr;
        // Limited to what is left, because "/Tower" has no slash behind the name and remove_prefix
        // must not go past the end.
        path.remove_prefix(std::min(path.size(), top != tops.end() ? first.size() + 1 : 0));
    }
    // From /Camp/Wolf, "../Tower" goes up to Camp and then down to its child Tower. A step that
    // finds nothing ends the walk with null, as does ".." at a top.
    while (node != nullptr && !path.empty())
    {
        const std::string_view step = path.substr(0, path.find('/'));
        path.remove_prefix(std::min(path.size(), step.size() + 1));
        node = step == "." ? node : step == ".." ? node->GetParent() : node->FindChild(step);
    }
    return node;
}

namespace
{

/// Whether a value of that type can hold a reference into the tree that is being copied.
bool MayRefer(const Type& type)
{
    switch (type.kind)
    {
    case Type::Kind::Object:
    // What such a field holds shows only in its value, so the answer is a precaution; Remap then
    // goes by the value's own kind.
    case Type::Kind::Any:
        return true;
    case Type::Kind::List:
    case Type::Kind::Map:
        // Keys are not looked at, since Remap passes them on unchanged.
        return MayRefer(*type.element);
    case Type::Kind::Copy:
    {
        // The answer rests on the class alone and is asked for again with each component that is
        // cloned, so it is remembered.
        static std::unordered_map<const Class*, bool> known;
        const Class* wanted = type.getClass();
        if (wanted == nullptr)
        {
            return false;
        }
        if (const auto found = known.find(wanted); found != known.end())
        {
            return found->second;
        }
        known[wanted] = false; // a struct inside itself settles nothing
        const auto& members = wanted->GetMembers();
        const bool may =
            std::any_of(members.begin(), members.end(),
                        [](const auto& member) { return member.isStored && MayRefer(*member.type); });
        return known[wanted] = may;
    }
    default:
        return false;
    }
}

using Copies = std::unordered_map<const Object*, Object*>;

Value Remap(const Value& value, const Copies& copies)
{
    switch (value.GetKind())
    {
    case Type::Kind::Object:
    {
        const auto found = copies.find(value.AsObject());
        // A reference within the copied tree moves to the copy: if the original's component points
        // to its own child, the clone's points to the clone's child. One that leads elsewhere, or
        // to nothing, stays as it is.
        return found != copies.end() ? Value::OfObject(found->second) : value;
    }
    case Type::Kind::List:
    {
        Value::List items;
        for (const Value& item : value.AsList())
        {
            items.push_back(Remap(item, copies));
        }
        return Value::OfList(std::move(items));
    }
    case Type::Kind::Map:
    {
        Value::Map entries;
        for (const auto& [key, item] : value.AsMap())
        {
            entries.emplace_back(key, Remap(item, copies));
        }
        return Value::OfMap(std::move(entries));
    }
    case Type::Kind::Copy:
        for (const Class::Member& member : value.GetClass()->GetMembers())
        {
            if (member.isStored && MayRefer(*member.type))
            {
                void* instance = value.AsInstance(value.GetClass());
                const Value inner = Remap(member.get(instance), copies);
                member.set(instance, std::span(&inner, 1));
            }
        }
        return value;
    default:
        return value;
    }
}

void CopyFields(const Component& from, Component& to, const Copies& copies)
{
    // Goes up through the bases, so that inherited fields are copied as well.
    for (const Class* type = FindClass(typeid(from)); type != nullptr; type = type->GetBase())
    {
        for (const Class::Member& member : type->GetMembers())
        {
            if (member.isStored && member.set)
            {
                Value value = member.get(const_cast<Component*>(&from));
                if (MayRefer(*member.type))
                {
                    value = Remap(value, copies);
                }
                member.set(&to, std::span(&value, 1));
            }
        }
    }
}

} // namespace

std::unique_ptr<Node> TemplateBuilder::Clone(const Node& original)
{
    Copies copies;
    std::vector<std::pair<const Component*, Component*>> components;
    const std::function<std::unique_ptr<Node>(const Node&)> copyNode = [&](const Node& from)
    {
        std::unique_ptr<Node> to(new Node(from.name));
        to->tag = from.tag;
        to->layer = from.layer;
        to->isActiveSelf = from.isActiveSelf;
        to->localPosition = from.GetLocalPosition();
        to->localRotation = from.GetLocalRotation();
        to->localScale = from.GetLocalScale();
        copies[&from] = to.get();
        for (const auto& component : from.components)
        {
            const Class* type = FindClass(typeid(*component));
            auto* copy = type != nullptr ? static_cast<Component*>(type->Create()) : nullptr;
            if (copy == nullptr)
            {
                Log::Error(Concat("a copy of ", PathOf(from), " goes without ",
                                  type != nullptr ? type->GetName() : typeid(*component).name()));
                continue;
            }
            copy->node = to.get();
            copy->isEnabled = component->isEnabled;
            to->components.emplace_back(copy);
            copies[component.get()] = copy;
            components.emplace_back(component.get(), copy);
        }
        for (const auto& child : from.children.All())
        {
            auto copy = copyNode(*child);
            copy->parent = to.get();
            to->children.Add(std::move(copy));
        }
        return to;
    };
    auto clone = copyNode(original);
    // Fields come last, when the map is complete. Copied earlier, a reference to a node further
    // down would not be found there and would still point into the original.
    for (const auto& [from, to] : components)
    {
        CopyFields(*from, *to, copies);
    }
    return clone;
}

void TemplateBuilder::Enter(std::vector<std::unique_ptr<Node>> nodes, Node* parent)
{
    std::vector<Node*> tops;
    for (auto& node : nodes)
    {
        tops.push_back(&Node::Own(std::move(node), parent));
        const std::function<void(Node&)> enlist = [&enlist](Node& one)
        {
            for (const auto& component : one.components)
            {
                Ticks::Enlist(*component);
            }
            for (const auto& child : one.children.All())
            {
                enlist(*child);
            }
        };
        enlist(*tops.back());
    }
    // One call after all nodes are owned and enlisted, so that whatever runs on activation finds
    // every tree complete, including those of the other tops.
    Node::UpdateActive(tops);
}

} // namespace Engine
