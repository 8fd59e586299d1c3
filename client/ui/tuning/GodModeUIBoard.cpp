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
    _itemName = itemName;
    _handle = leaf["handle"].ToText();
    _type = leaf["type"].ToText();
    _min = static_cast<float>(leaf["min"].AsNumber());
    _max = static_cast<float>(leaf["max"].AsNumber());
    GetNode().SetActive(true);
    const auto stored = _dataDic.find(itemName);
    const bool isStored = stored != _dataDic.end() && _max != _min;
    Slider->SetValue(isStored ? (stored->second - _min) / (_max - _min) : untouched);
    OnChangeHandle();
}

void GodModeUIBoard::HideBoard()
{
    GetNode().SetActive(false);
}

void GodModeUIBoard::OnChangeHandle()
{
    SliderLabel->SetText(Engine::ToFixedText(_min + Slider->GetValue() * (_max - _min), 2));
}

void GodModeUIBoard::OnDragFinishedHandle()
{
    const float value = Engine::ParseFloat(SliderLabel->GetText()).value_or(0); // as it reads
    if (_dataDic.insert_or_assign(_itemName, value).second)
    {
        lmDebug::Log(Engine::Concat("sdaads", _dataDic.size()));
    }
    if (_type == "float")
    {
        GodModeUIHandle::Call(_handle, value);
    }
}

} // namespace Client

DESCRIBE(Client::GodModeUIBoard, Engine::Component)
{
    Field("Slider", &Self::Slider);
    Field("SliderLabel", &Self::SliderLabel);
}
