#pragma once

#include "engine/core/Delegate.h"
#include "engine/core/Json.h"
#include "engine/scene/Component.h"

namespace UILuaToCoreUtility
{

/// The pool that a control is registered in.
enum class ControlState
{
    Dynamic,
    Static
};

/// One registered control: its object and the components on it, in the order in which they were added.
struct UILua2CoreUtilItem
{
    Engine::Link<Engine::Node> object;
    std::vector<Engine::Link<Engine::Component>> components;
};

/// On a panel's root: scripts register the controls that they need once, by paths below it, and drive them by
/// small numbers. Every failure is an error in the calling script.
class UILua2CoreUtil : public Engine::Component
{
public:
    using Node = Engine::Node;
    using Push = Engine::Delegate<int(UILua2CoreUtilItem)>;

    int FindControl(const std::string& path, ControlState state);
    int FindControl(Node& root, const std::string& path, ControlState state);
    std::vector<int> FindControls(std::vector<std::string> paths);
    std::vector<int> FindControls(Node& root, std::vector<std::string> paths);
    std::vector<int> FindControlsByControlState(std::vector<std::string> paths, ControlState state);
    std::vector<int> FindControlsByControlState(Node& root, std::vector<std::string> paths,
                                                ControlState state);
    int GetControlId(Node& root, const std::string& path, Push push);
    int PushControl(Node& control);
    int PushControl(Node& control, Push push);
    int PushControlByControlState(Node& control, ControlState state);
    int Add(Node& control, Push push);
    int OnStaticPoolPush(UILua2CoreUtilItem item);
    int OnDynamicPoolPush(UILua2CoreUtilItem item);

    bool IsContainStaticControl(int id) const;
    bool IsContainDynamicControl(int id) const;
    UILua2CoreUtilItem GetItem(int id, ControlState state) const;
    void Clear(ControlState state);
    void ClearStaticPool() { staticPool.clear(); }
    void ClearDynamicPool() { dynamicPool.clear(); }
    void RemoveDynamicControl(int id);

    // By the number of a control in the static pool, and that of one of its components.
    void SetName(int id, const std::string& name);
    void SetActive(int id, bool active);
    void SetParent(int id, int parentId); // -1: the panel's root
    void SetLocalPosition(int id, float x, float y, float z);
    void SetScale(int id, float x, float y, float z);
    void SetLabelText(int id, int component, const std::string& text);
    int GetLabelFontSize(int id, int component);
    int GetLabelSpacingY(int id, int component);
    void SetLabelWidth(int id, int component, int width);
    int GetLabelWidth(int id, int component);
    int GetLabelHeidth(int id, int component);
    void SetLabelOverflow(int id, int component, int overflow);
    void SetSpriteName(int id, int component, const std::string& name);
    int GetSpriteWidth(int id, int component);
    int GetSpriteHeight(int id, int component);
    void SetSpriteWidth(int id, int component, int width);
    void SetSpriteHeight(int id, int component, int height);
    float GetWidgetHeight(int id, int component);
    void SetWidgetHeight(int id, int component, int size);
    float GetPanelHeight(int id, int component);
    void SetScrollViewResetPosition(int id, int component);
    bool GetTextInputSelectState(int id, int component);
    void SetTextInputValue(int id, int component, const std::string& text);
    std::string GetTextInputValue(int id, int component);
    void SetToggleState(int id, int component, bool state);
    void SetOnClickEvent(int id, Engine::Delegate<void(Node&)> click);
    void PlayTweenPosition(int id, float duration, float x, float y, float z);
    bool JsonContainsKey(const Engine::Json& json, const std::string& key) const;

private:
    Node& GetObject(int id) const;
    template <class T> T& GetComponent(int id, int component) const;
    Push GetPush(ControlState state);

    std::vector<UILua2CoreUtilItem> staticPool;
    std::map<int, UILua2CoreUtilItem> dynamicPool;
    int nextDynamicId = 0;
};

} // namespace UILuaToCoreUtility
