/*
 * Shows a tree of JSON settings as a menu in which groups open as a new list and leaves open on
 * the board. The nodes from the root to the group on show are kept in way, so dropping its last
 * one goes up a level. A click or a keypad key on a row leads to Choose, which searches by name
 * and then fills either the board or the list.
 */
#include "client/ui/tuning/GodModeUI.h"
#include "client/assets/AssetLoader.h"
#include "client/config/JsonLoader.h"
#include "client/ui/tuning/GodModeUIBoard.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Grid.h"
#include "engine/widgets/Label.h"

namespace Client
{

using Engine::Json;
using Engine::Node;

namespace
{

// Levels count from 0, so names are compared on levels 0 to 4, which makes five below the root.
constexpr int Deepest = 4;

bool IsOfLeaf(std::string_view key)
{
    return key == "handle" || key == "type" || key == "min" || key == "max";
}

bool IsJsonLeafNode(const Json& node)
{
    // The first key alone decides: an object that begins with "type" is a leaf, one that has
    // "type" further back is not.
    return node.IsObject() && node.Size() > 0 && IsOfLeaf(node.KeyAt(0));
}

/// Appends the nodes that lead from the last one to that item.
bool SearchJson(std::vector<Json>& way, const std::string& itemName, int level = 0)
{
    for (const auto& [key, child] : way.back().Members())
    {
        if (level > Deepest || IsOfLeaf(key))
        {
            return false;
        }
        // The child is added on trial. It stays as a step of the path if the name is found at or
        // below it, and is taken off otherwise, so a failed search leaves the path as it was.
        way.push_back(child);
        if (key == itemName || SearchJson(way, itemName, level + 1))
        {
            return true;
        }
        way.pop_back();
    }
    return false;
}

Node* MakePart(const char* name, Node& parent)
{
    const auto source =
        AssetLoader::LoadAsset<Engine::Template>(Engine::Concat("TavPrefabs/UI/GodModeUI/", name, ".prefab"));
    return source ? &source->Instantiate(&parent) : nullptr;
}

} // namespace

// An item

void GodModeUIItem::Init(const std::string& itemName, GodModeUI& parent)
{
    godModeUI = parent;
    // The node's name is where OnClickHandle reads the item from, so it must not be changed later.
    GetNode().SetName(itemName);
    Btn->GetInChildren<Engine::Label>()->SetText(itemName);
    Engine::EventListener::Get(*Btn).onClick.Set<&GodModeUIItem::OnClickHandle>(*this);
}

void GodModeUIItem::SetIndex(int index)
{
    number = index;
    Index->SetText(Engine::ToText(index));
}

void GodModeUIItem::OnFrame()
{
    // Relies on the keypad codes following one another: row 3 answers to Keypad3.
    const int key = static_cast<int>(Engine::KeyCode::Keypad0) + number;
    if (Engine::Input::WentKeyDown(static_cast<Engine::KeyCode>(key)))
    {
        OnClickHandle(*Btn);
    }
}

void GodModeUIItem::OnClickHandle(Node&)
{
    if (godModeUI)
    {
        godModeUI->Choose(GetNode().GetName());
    }
}

// The panel

void GodModeUI::OnStarted()
{
    if (const Node* made = MakePart("GodModeUIBoard", *Down))
    {
        board = made->Get<GodModeUIBoard>();
        board->HideBoard();
    }
    // The path starts with the root alone; Choose relies on finding it at the front.
    ShowItems({JsonLoader::GetInstance().GetConfigByName("god_mode")});
    Main->SetActive(false);
    Engine::EventListener::Get(*ReturnBtn).onClick.Set<&GodModeUI::OnReturnBtnHandle>(*this);
    Engine::EventListener::Get(*StateBtn).onClick.Set<&GodModeUI::OnShowGodModeHandle>(*this);
}

void GodModeUI::ShowItems(std::vector<Json> wanted)
{
    way = std::move(wanted);
    Node& place = UpSelected->GetNode();
    for (Node* old : place.GetChildren())
    {
        old->Destroy();
    }
    int number = 0;
    for (const auto& [name, child] : way.back().Members())
    {
        // Children that are not objects get no row and use up no number: an object, a plain value
        // and another object give rows 1 and 2.
        Node* const made =
            child.IsObject() ? MakePart("GodModeUIItem", place) : nullptr; // rows name themselves
        if (made != nullptr)
        {
            auto& item = *made->Get<GodModeUIItem>();
            item.Init(name, *this);
            item.SetIndex(++number);
        }
    }
    UpSelected->Reposition();
}

void GodModeUI::Choose(const std::string& itemName)
{
    // The search begins at the root, not at the list on show, so of two items with the same name
    // the first in depth-first order is taken.
    std::vector<Json> found{way.front()};
    if (!SearchJson(found, itemName) || !board)
    {
        return;
    }
    if (IsJsonLeafNode(found.back()))
    {
        // The path is left alone here, so the list stays and the return button still goes up from
        // it.
        board->ShowBoard(itemName, found.back());
        return;
    }
    board->HideBoard();
    ShowItems(std::move(found));
}

void GodModeUI::OnReturnBtnHandle(Node&)
{
    // At the root there is nothing to drop, and only the board is hidden.
    if (way.size() > 1)
    {
        ShowItems({way.begin(), way.end() - 1});
    }
    if (board)
    {
        board->HideBoard();
    }
}

void GodModeUI::OnShowGodModeHandle(Node&)
{
    Main->SetActive(!Main->IsActiveSelf());
    if (board)
    {
        board->HideBoard();
    }
}

} // namespace Client

DESCRIBE(Client::GodModeUIItem, Engine::Component)
{
    Field("Index", &Self::Index);
    Field("Btn", &Self::Btn);
}

DESCRIBE(Client::GodModeUI, TavGameUI::TemplatePanel)
{
    Field("StateBtn", &Self::StateBtn);
    Field("Main", &Self::Main);
    Field("UpSelected", &Self::UpSelected);
    Field("ReturnBtn", &Self::ReturnBtn);
    Field("Down", &Self::Down);
}
