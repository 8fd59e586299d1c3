/*
 * Describes Button's fields and adds two methods that pass a delegate on to onClick's Set or Add.
 */
#include "engine/widgets/Button.h"
#include "engine/core/Describe.h"

DESCRIBE(Engine::Button, Engine::ButtonColor)
{
    Field("onClick", &Self::onClick);
    Field("isDefault", &Self::isDefault);
    Method(
        "SetOnClick", +[](Self& self, Engine::Delegate<void()> call) { self.onClick.Set(call); });
    Method(
        "AddOnClick", +[](Self& self, Engine::Delegate<void()> call) { self.onClick.Add(call); });
}
