#include "engine/widgets/Button.h"
#include "engine/core/Describe.h"

DESCRIBE(Engine::Button, Engine::ButtonColor)
{
    Stored(
        "onClick", +[](Self& self) { return self.onClick.GetList(); },
        +[](Self& self, std::vector<Engine::Call> calls) { self.onClick.SetList(std::move(calls)); });
    Method(
        "SetOnClick", +[](Self& self, Engine::Delegate<void()> call) { self.onClick.Set(call); });
    Method(
        "AddOnClick", +[](Self& self, Engine::Delegate<void()> call) { self.onClick.Add(call); });
}
