#pragma once

#include "engine/scene/Call.h"
#include "engine/scene/Component.h"
#include "engine/widgets/Atlas.h"
#include "engine/widgets/PointerTarget.h"

namespace Engine
{

class Label;

/// One of several texts, chosen from a list that opens below the widget of its node.
class PopupList : public Component, public PointerTarget
{
public:
    std::vector<std::string> items;
    Link<Label> label; // shows what is chosen
    Held<Atlas> atlas;
    std::string background = "panel";
    std::string highlight = "bar";
    Color highlightColor{0.25f, 0.45f, 0.75f, 1};
    int fontSize = 28;
    Calls onChange;

    const std::string& GetValue() const { return value; }
    void SetValue(std::string newValue);
    bool IsOpen() const;
    void Close();

    void OnClick() override;
    void OnSelect(bool isSelected) override;

private:
    void OnCreated() override;
    void OnDisabled() override;

    void Open();
    void Choose(Node& line);

    std::string value;
    Ref<Node> list;
};

} // namespace Engine
