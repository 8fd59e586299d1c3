/*
 * Lets scripts hold controls of a panel as plain numbers. Registration finds a node by its path,
 * or takes it directly, collects its components in Add and hands the item to a push delegate,
 * which stores it and returns its number. Static numbers are positions in a vector, dynamic ones
 * are keys from a counter, so the same number can exist in both pools. The setters and getters
 * look in the static pool alone, through GetObject and GetComponent; dynamic numbers serve GetItem
 * and RemoveDynamicControl. Bad numbers and lost controls end in a thrown runtime_error.
 */
#include "client/ui/UILua2CoreUtil.h"
#include "engine/animation/PositionTween.h"
#include "engine/core/Describe.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Panel.h"
#include "engine/widgets/ScrollView.h"
#include "engine/widgets/Sprite.h"
#include "engine/widgets/TextInput.h"
#include "engine/widgets/Toggle.h"

namespace UILuaToCoreUtility
{

using namespace Engine;

// The choice of pool is made here once. The delegate is bound to this object, so Add can store an
// item without knowing which pool receives it.
UILua2CoreUtil::Push UILua2CoreUtil::GetPush(ControlState state)
{
    return state == ControlState::Static ? Push::To<&UILua2CoreUtil::OnStaticPoolPush>(*this)
                                         : Push::To<&UILua2CoreUtil::OnDynamicPoolPush>(*this);
}

int UILua2CoreUtil::FindControl(const std::string& path, ControlState state)
{
    return FindControl(GetNode(), path, state);
}

int UILua2CoreUtil::FindControl(Node& root, const std::string& path, ControlState state)
{
    return GetControlId(root, path, GetPush(state));
}

// Without a state the controls go to the static pool, the one that the setters and getters read.
std::vector<int> UILua2CoreUtil::FindControls(std::vector<std::string> paths)
{
    return FindControlsByControlState(GetNode(), std::move(paths), ControlState::Static);
}

std::vector<int> UILua2CoreUtil::FindControls(Node& root, std::vector<std::string> paths)
{
    return FindControlsByControlState(root, std::move(paths), ControlState::Static);
}

std::vector<int> UILua2CoreUtil::FindControlsByControlState(std::vector<std::string> paths,
                                                            ControlState state)
{
    return FindControlsByControlState(GetNode(), std::move(paths), state);
}

// Returns the numbers in the order of the paths. An empty list gives an empty result, and a path
// named twice is registered twice, under two numbers.
std::vector<int> UILua2CoreUtil::FindControlsByControlState(Node& root, std::vector<std::string> paths,
                                                            ControlState state)
{
    // All or none: a script whose call has failed holds no numbers.
    for (const std::string& path : paths)
    {
        // This first pass only looks. With "A" present and "B" missing, a single pass would have
        // stored "A" before failing on "B", and the script would never learn its number.
        if (root.FindChild(path) == nullptr)
        {
            return {FindControl(root, path, state)}; // throws
        }
    }
    // Every path has been found by now, so the second pass can register them all.
    std::vector<int> ids;
    for (const std::string& path : paths)
    {
        ids.push_back(FindControl(root, path, state));
    }
    return ids;
}

// The lookup comes before the push, so a missing path leaves the pools as they were. The number
// returned is whatever the delegate answers.
int UILua2CoreUtil::GetControlId(Node& root, const std::string& path, Push push)
{
    Node* control = root.FindChild(path);
    if (control == nullptr)
    {
        throw std::runtime_error("The object (" + GetNode().GetName() + ") of this path does not exist.");
    }
    return Add(*control, std::move(push));
}

int UILua2CoreUtil::PushControl(Node& control)
{
    return Add(control, GetPush(ControlState::Static));
}

// The caller's delegate decides where the item goes and which number comes back; neither pool
// changes unless the delegate does it.
int UILua2CoreUtil::PushControl(Node& control, Push push)
{
    return Add(control, std::move(push));
}

int UILua2CoreUtil::PushControlByControlState(Node& control, ControlState state)
{
    return Add(control, GetPush(state));
}

// Takes a snapshot: a component's number is its position in GetComponents at this moment.
// Components added to the node later have no number until the control is registered again, which
// gives it a new entry.
int UILua2CoreUtil::Add(Node& control, Push push)
{
    UILua2CoreUtilItem item{control, {}};
    for (Component* component : control.GetComponents())
    {
        item.components.emplace_back(component);
    }
    return push(std::move(item));
}

int UILua2CoreUtil::OnStaticPoolPush(UILua2CoreUtilItem item)
{
    staticPool.push_back(std::move(item));
    // The number is the index of the new last item: with three items in the pool it is 2. Single
    // items are never removed, so numbers hold until the pool is cleared; after that they start at
    // 0 again and an old number may mean another control.
    return static_cast<int>(staticPool.size()) - 1;
}

int UILua2CoreUtil::OnDynamicPoolPush(UILua2CoreUtilItem item)
{
    // Never one that was given before: after a removal the pool's size may be the number of another control.
    dynamicPool.emplace(nextDynamicId, std::move(item));
    // After 0, 1 and 2 are given and 1 is removed, the pool's size is 2, which is still in use;
    // the counter gives 3. Clearing the pool does not set the counter back.
    return nextDynamicId++;
}

// Returns true or throws, never false. The methods here call it for the throw and drop the result.
bool UILua2CoreUtil::IsContainStaticControl(int id) const
{
    if (id < 0 || id >= static_cast<int>(staticPool.size()))
    {
        throw std::runtime_error("Static control : can not do this operation. (Is the control static?)");
    }
    return true;
}

// Like its static counterpart it throws instead of returning false. A removed number fails here
// for good, as the counter does not give it again.
bool UILua2CoreUtil::IsContainDynamicControl(int id) const
{
    if (!dynamicPool.contains(id))
    {
        throw std::runtime_error("Dynamic control : can not do this operation. (Is the control dynamic?)");
    }
    return true;
}

// The caller gets a copy of the item, which stays usable when the pool grows or is cleared. The
// number is checked first because indexing the vector checks nothing.
UILua2CoreUtilItem UILua2CoreUtil::GetItem(int id, ControlState state) const
{
    if (state == ControlState::Static)
    {
        IsContainStaticControl(id);
        return staticPool[static_cast<size_t>(id)];
    }
    IsContainDynamicControl(id);
    return dynamicPool.at(id);
}

// Only forgets the registrations: unlike RemoveDynamicControl, it calls Destroy on no control.
void UILua2CoreUtil::Clear(ControlState state)
{
    if (state == ControlState::Static)
    {
        ClearStaticPool();
    }
    else
    {
        ClearDynamicPool();
    }
}

// Destroys the control as well as its entry. If the object is already gone, only the entry is
// erased.
void UILua2CoreUtil::RemoveDynamicControl(int id)
{
    IsContainDynamicControl(id);
    if (const auto& object = dynamicPool.at(id).object)
    {
        // This has to come before the erase, because object refers into the entry that the erase
        // removes.
        object->Destroy();
    }
    dynamicPool.erase(id);
}

// Static numbers only. A destroyed control keeps its place in the pool with an empty link, so the
// numbers after it do not shift; using its own number throws.
Node& UILua2CoreUtil::GetObject(int id) const
{
    IsContainStaticControl(id);
    const auto& object = staticPool[static_cast<size_t>(id)].object;
    if (!object)
    {
        throw std::runtime_error("The control has been destroyed.");
    }
    return *object;
}

// A number out of range, an empty link and a component of another type all leave found null and
// end in the same exception. The cast also accepts classes derived from T, so a base class can be
// asked for.
template <class T> T& UILua2CoreUtil::GetComponent(int id, int component) const
{
    IsContainStaticControl(id);
    const auto& components = staticPool[static_cast<size_t>(id)].components;
    T* found = component >= 0 && component < static_cast<int>(components.size())
                   ? dynamic_cast<T*>(components[static_cast<size_t>(component)].Get())
                   : nullptr;
    if (found == nullptr)
    {
        throw std::runtime_error("");
    }
    return *found;
}

void UILua2CoreUtil::SetName(int id, const std::string& name)
{
    GetObject(id).SetName(name);
}

void UILua2CoreUtil::SetActive(int id, bool active)
{
    GetObject(id).SetActive(active);
}

// Both numbers are resolved before anything moves, so a bad one leaves the control where it was.
// Only -1 stands for the root; other negative numbers throw.
void UILua2CoreUtil::SetParent(int id, int parentId)
{
    Node& control = GetObject(id);
    control.SetParent(parentId == -1 ? &GetNode() : &GetObject(parentId));
}

void UILua2CoreUtil::SetLocalPosition(int id, float x, float y, float z)
{
    GetObject(id).SetLocalPosition({x, y, z});
}

void UILua2CoreUtil::SetScale(int id, float x, float y, float z)
{
    GetObject(id).SetLocalScale({x, y, z});
}

// With id 3 and component 1 this takes the second component of the fourth static control, which
// must be a Label. The other component methods below work the same way, each with its own type.
void UILua2CoreUtil::SetLabelText(int id, int component, const std::string& text)
{
    GetComponent<Label>(id, component).SetText(text);
}

int UILua2CoreUtil::GetLabelFontSize(int id, int component)
{
    return GetComponent<Label>(id, component).GetFontSize();
}

int UILua2CoreUtil::GetLabelSpacingY(int id, int component)
{
    return GetComponent<Label>(id, component).GetSpacingY();
}

void UILua2CoreUtil::SetLabelWidth(int id, int component, int width)
{
    GetComponent<Label>(id, component).SetWidth(width);
}

int UILua2CoreUtil::GetLabelWidth(int id, int component)
{
    return GetComponent<Label>(id, component).GetWidth();
}

int UILua2CoreUtil::GetLabelHeidth(int id, int component)
{
    return GetComponent<Label>(id, component).GetHeight();
}

void UILua2CoreUtil::SetLabelOverflow(int id, int component, int overflow)
{
    // A cast from int to the enum checks nothing, so the range is tested here: 0 to 3 pass, -1 and
    // 4 throw before the control is even looked up.
    if (overflow < 0 || overflow > 3)
    {
        throw std::runtime_error("There is no such overflow.");
    }
    GetComponent<Label>(id, component).SetOverflow(static_cast<Label::Overflow>(overflow));
}

void UILua2CoreUtil::SetSpriteName(int id, int component, const std::string& name)
{
    GetComponent<Sprite>(id, component).SetSpriteName(name);
}

int UILua2CoreUtil::GetSpriteWidth(int id, int component)
{
    return GetComponent<Sprite>(id, component).GetWidth();
}

int UILua2CoreUtil::GetSpriteHeight(int id, int component)
{
    return GetComponent<Sprite>(id, component).GetHeight();
}

void UILua2CoreUtil::SetSpriteWidth(int id, int component, int width)
{
    GetComponent<Sprite>(id, component).SetWidth(width);
}

void UILua2CoreUtil::SetSpriteHeight(int id, int component, int height)
{
    GetComponent<Sprite>(id, component).SetHeight(height);
}

// The height is a whole number in the widget and is only converted to float for the caller.
float UILua2CoreUtil::GetWidgetHeight(int id, int component)
{
    return static_cast<float>(GetComponent<Widget>(id, component).GetHeight());
}

void UILua2CoreUtil::SetWidgetHeight(int id, int component, int size)
{
    // The width, whatever the name says: scripts were laid out with what it does.
    GetComponent<Widget>(id, component).SetWidth(size);
}

// Reads the height of the panel's view, where the other height getters ask the component for its
// own.
float UILua2CoreUtil::GetPanelHeight(int id, int component)
{
    return GetComponent<Panel>(id, component).GetViewSize().y;
}

void UILua2CoreUtil::SetScrollViewResetPosition(int id, int component)
{
    GetComponent<ScrollView>(id, component).ResetPosition();
}

bool UILua2CoreUtil::GetTextInputSelectState(int id, int component)
{
    return GetComponent<TextInput>(id, component).IsSelected();
}

void UILua2CoreUtil::SetTextInputValue(int id, int component, const std::string& text)
{
    GetComponent<TextInput>(id, component).SetValue(text);
}

std::string UILua2CoreUtil::GetTextInputValue(int id, int component)
{
    return GetComponent<TextInput>(id, component).GetValue();
}

void UILua2CoreUtil::SetToggleState(int id, int component, bool state)
{
    GetComponent<Toggle>(id, component).SetValue(state);
}

// Needs no component number, since the listener is obtained from the control's node.
void UILua2CoreUtil::SetOnClickEvent(int id, Engine::Delegate<void(Node&)> click)
{
    EventListener::Get(GetObject(id)).onClick.Set(std::move(click));
}

void UILua2CoreUtil::PlayTweenPosition(int id, float, float x, float y, float z)
{
    // Panels are timed to this length; scripts pass others that never counted.
    PositionTween::Begin(GetObject(id), 0.4f, {x, y, z});
}

// Uses neither pool; it is a helper for scripts that hold a Json value.
bool UILua2CoreUtil::JsonContainsKey(const Json& json, const std::string& key) const
{
    return json.Has(key);
}

} // namespace UILuaToCoreUtility

DESCRIBE_ENUM(UILuaToCoreUtility::ControlState, Dynamic, Static)

DESCRIBE(UILuaToCoreUtility::UILua2CoreUtilItem)
{
    Field("object", &Self::object);
    Field("components", &Self::components);
}

// Scripts reach the methods by the quoted names. Overloaded methods state their signature so that
// the compiler can pick one; the others need only the member's address.
DESCRIBE(UILuaToCoreUtility::UILua2CoreUtil, Engine::Component)
{
    using Texts = std::vector<std::string>;
    using Ids = std::vector<int>;
    using State = UILuaToCoreUtility::ControlState;
    using Engine::Node;
    Method<int(const std::string&, State)>("FindControl", &Self::FindControl);
    Method<int(Node&, const std::string&, State)>("FindControl", &Self::FindControl);
    Method<Ids(Texts)>("FindControls", &Self::FindControls);
    Method<Ids(Node&, Texts)>("FindControls", &Self::FindControls);
    Method<Ids(Texts, State)>("FindControlsByControlState", &Self::FindControlsByControlState);
    Method<Ids(Node&, Texts, State)>("FindControlsByControlState", &Self::FindControlsByControlState);
    Method("GetControlId", &Self::GetControlId);
    Method<int(Node&)>("PushControl", &Self::PushControl);
    Method<int(Node&, Self::Push)>("PushControl", &Self::PushControl);
    Method("PushControlByControlState", &Self::PushControlByControlState);
    // Under this name a script that passes a delegate instead of a state reaches PushControl,
    // which has the matching parameters.
    Method<int(Node&, Self::Push)>("PushControlByControlState", &Self::PushControl);
    Method("Add", &Self::Add);
    Method("OnStaticPoolPush", &Self::OnStaticPoolPush);
    Method("OnDynamicPoolPush", &Self::OnDynamicPoolPush);
    Method("IsContainStaticControl", &Self::IsContainStaticControl);
    Method("IsContainDynamicControl", &Self::IsContainDynamicControl);
    Method("GetItem", &Self::GetItem);
    Method("Clear", &Self::Clear);
    Method("ClearStaticPool", &Self::ClearStaticPool);
    Method("ClearDynamicPool", &Self::ClearDynamicPool);
    Method("RemoveDynamicControl", &Self::RemoveDynamicControl);
    Method("SetName", &Self::SetName);
    Method("SetActive", &Self::SetActive);
    Method("SetParent", &Self::SetParent);
    Method("SetLocalPosition", &Self::SetLocalPosition);
    Method("SetScale", &Self::SetScale);
    Method("SetLabelText", &Self::SetLabelText);
    Method("GetLabelFontSize", &Self::GetLabelFontSize);
    Method("GetLabelSpacingY", &Self::GetLabelSpacingY);
    Method("SetLabelWidth", &Self::SetLabelWidth);
    Method("GetLabelWidth", &Self::GetLabelWidth);
    // The spelling is part of what scripts call, so it has to stay as it is.
    Method("GetLabelHeidth", &Self::GetLabelHeidth);
    Method("SetLabelOverflow", &Self::SetLabelOverflow);
    Method("SetSpriteName", &Self::SetSpriteName);
    Method("GetSpriteWidth", &Self::GetSpriteWidth);
    Method("GetSpriteHeight", &Self::GetSpriteHeight);
    Method("SetSpriteWidth", &Self::SetSpriteWidth);
    Method("SetSpriteHeight", &Self::SetSpriteHeight);
    Method("GetWidgetHeight", &Self::GetWidgetHeight);
    Method("SetWidgetHeight", &Self::SetWidgetHeight);
    Method("GetPanelHeight", &Self::GetPanelHeight);
    Method("SetScrollViewResetPosition", &Self::SetScrollViewResetPosition);
    Method("GetTextInputSelectState", &Self::GetTextInputSelectState);
    Method("SetTextInputValue", &Self::SetTextInputValue);
    Method("GetTextInputValue", &Self::GetTextInputValue);
    Method("SetToggleState", &Self::SetToggleState);
    Method("SetOnClickEvent", &Self::SetOnClickEvent);
    Method("PlayTweenPosition", &Self::PlayTweenPosition);
    Method("JsonContainsKey", &Self::JsonContainsKey);
}
