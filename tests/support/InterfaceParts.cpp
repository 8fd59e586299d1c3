/*
 * Builds an interface tree on a display of matching size, to which tests add nodes, sprites and
 * touchable sprites. Each kind is made by way of the simpler one, and a part without a parent goes
 * under the root.
 */
#include "tests/support/InterfaceParts.h"
#include "engine/graphics/Display.h"
#include "engine/scene/AssetSource.h"

namespace Testing
{

using namespace Engine;

InterfaceParts::InterfaceParts() : root(Node::Create("interface", nullptr, false))
{
    Display::SetSize(480, 270);
    auto& interface = root.Add<InterfaceRoot>();
    interface.manualWidth = 480;
    interface.manualHeight = 270;
    // The root is created inactive and switched on only here, when its component has its size.
    root.SetActive(true);
    atlas = AssetSource::Find<Atlas>("pictures/ui/Shapes.atlas");
}

Node& InterfaceParts::AddNode(const char* name, Vector2 place, Node* parent)
{
    Node& node = Node::Create(name, parent != nullptr ? parent : &root);
    node.SetLocalPosition({place, 0});
    return node;
}

Sprite& InterfaceParts::AddSprite(const char* name, Vector2 place, int width, int height, Node* parent)
{
    auto& sprite = AddNode(name, place, parent).Add<Sprite>();
    sprite.SetAtlas(atlas);
    // One name serves both node and picture, so two sprites with the same picture have nodes of
    // the same name.
    sprite.SetSpriteName(name);
    sprite.SetSize(width, height);
    return sprite;
}

Sprite& InterfaceParts::AddTouchable(const char* name, Vector2 place, int width, int height, Node* parent)
{
    Sprite& sprite = AddSprite(name, place, width, height, parent);
    sprite.GetNode().Add<TouchBox>();
    return sprite;
}

} // namespace Testing
