/*
 * Lets one leaf of the tuning tree be set with a slider. ShowBoard loads the leaf's bounds and
 * places the slider, a movement rewrites only the label, and letting go keeps the label's number
 * under the item's name and hands it to GodModeUIHandle. The kept numbers live in this component,
 * so they last no longer than it does.
 */
#include "client/ui/tuning/GodModeUIBoard.h"
#include "client/base/lmDebug.h"
#include "client/ui/tuning/GodModeUIHandle.h"
#include "engine/core/Describe.h"
#include "engine/core/Numbers.h"
#include "engine/core/Text.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Slider.h"

namespace Client
{

void GodModeUIBoard::OnCreated()
{
    Slider->onChange.Add<&GodModeUIBoard::OnChangeHandle>(*this);
    Slider->onDragFinished.Add<&GodModeUIBoard::OnDragFinishedHandle>(*this);
}

void GodModeUIBoard::ShowBoard(const std::string& itemName, const Engine::Json& leaf)
{
    constexpr float untouched = 0.01f;
    shownItem = itemName;
    handle = leaf["handle"].ToText();
    type = leaf["type"].ToText();
    min = static_cast<float>(leaf["min"].AsNumber());
    max = static_cast<float>(leaf["max"].AsNumber());
    GetNode().SetActive(true);
    const auto stored = dataDic.find(itemName);
    const bool isStored = stored != dataDic.end() && max != min;
    // The slider holds a share of the range: between 0 and 10 a stored 2.5 puts it at 0.25. Equal
    // bounds would divide by zero and take the untouched share instead.
    Slider->SetValue(isStored ? (stored->second - min) / (max - min) : untouched);
    OnChangeHandle();
}

void GodModeUIBoard::HideBoard()
{
    GetNode().SetActive(false);
}

void GodModeUIBoard::OnChangeHandle()
{
    SliderLabel->SetText(Engine::ToFixedText(min + Slider->GetValue() * (max - min), 2));
}

void GodModeUIBoard::OnDragFinishedHandle()
{
    const float value =
        Engine::ParseFloat(SliderLabel->GetText()).value_or(0); // the value that is shown, which is rounded
    // True only for an item that was not in the map yet, so setting it again logs nothing here.
    if (dataDic.insert_or_assign(shownItem, value).second)
    {
        lmDebug::Log(Engine::Concat("sdaads", dataDic.size()));
    }
    if (type == "float")
    {
        GodModeUIHandle::Call(handle, value);
    }
}

} // namespace Client

DESCRIBE(Client::GodModeUIBoard, Engine::Component)
{
    Field("Slider", &Self::Slider);
    Field("SliderLabel", &Self::SliderLabel);
}
