#pragma once

#include "engine/core/Json.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Label;
class Slider;
} // namespace Engine

namespace Client
{

/// Sets one value of the tuning panel. It takes effect when the slider is let go, and is there again when the
/// board shows the same item.
class GodModeUIBoard : public Engine::Component
{
public:
    Engine::Link<Engine::Slider> Slider;
    Engine::Link<Engine::Label> SliderLabel;

    void ShowBoard(const std::string& itemName, const Engine::Json& leaf);
    void HideBoard();

private:
    void OnCreated() override;
    void OnChangeHandle();
    void OnDragFinishedHandle();

    std::string shownItem;
    std::string handle;
    std::string type;
    float min = 0;
    float max = 0;
    std::map<std::string, float> dataDic; // what was set, by item
};

} // namespace Client
