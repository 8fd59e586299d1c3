/*
 * Moves Root up while the keyboard would cover the selected text field, and puts it back when the
 * selection ends. RecordOrigin keeps the resting places of the panel and of the field's text, and
 * OnFrame then lifts or restores. The lift is computed from these resting places and not from the
 * present one, so repeating it does not add up.
 */
#include "client/ui/widgets/KeybroadViewAdapt.h"
#include "engine/core/Describe.h"
#include "engine/device/Device.h"
#include "engine/graphics/Display.h"
#include "engine/widgets/InterfaceRoot.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/TextInput.h"

namespace Client
{

namespace
{

constexpr float ScreenHeight = 1080; // of the interface that these units belong to
constexpr float Offset = 15;         // between the keyboard and the field

/// The interface's root stands for the middle of the screen.
float ToScreen(Engine::Vector3 place)
{
    const auto* root = Engine::InterfaceRoot::Get();
    const float share = root != nullptr ? root->GetNode().ToLocal(place).y / root->GetSize().y : 0;
    // The middle has share 0 and becomes 540; a point a quarter of the root's height above it
    // becomes 810.
    return (share + 0.5f) * ScreenHeight;
}

} // namespace

KeybroadViewAdapt& KeybroadViewAdapt::Create(Engine::Node& attachRoot, Engine::TextInput& inputField)
{
    auto* present = attachRoot.Get<KeybroadViewAdapt>();
    KeybroadViewAdapt& adapt = present != nullptr ? *present : attachRoot.Add<KeybroadViewAdapt>();
    adapt.InputField = inputField;
    adapt.Root = attachRoot;
    // Root should be at rest here, because its present place becomes the one it returns to. A
    // component that is reused gets its origin from the new field.
    adapt.RecordOrigin();
    return adapt;
}

void KeybroadViewAdapt::OnStarted()
{
    RecordOrigin();
}

void KeybroadViewAdapt::RecordOrigin()
{
    if (InputField && Root && InputField->GetLabel() != nullptr)
    {
        adaptPanelOriginLocalPos = Root->GetLocalPosition();
        adaptPanelOriginPos = InputField->GetLabel()->GetNode().GetPosition();
    }
}

void KeybroadViewAdapt::OnFrame()
{
    if (!InputField || !Root || InputField->GetLabel() == nullptr)
    {
        return;
    }
    if (InputField->IsSelected())
    {
        Lift();
    }
    else if (std::exchange(isSelected, false))
    {
        // The exchange has cleared the flag, so the panel is put back once and not held there in
        // later frames.
        Root->SetLocalPosition(adaptPanelOriginLocalPos);
    }
}

void KeybroadViewAdapt::Lift()
{
    // Brings the keyboard's height into the same units as ToScreen: 800 of a display's 2400 become
    // 360.
    const float keyboard = static_cast<float>(Engine::Device::GetKeyboardHeight()) * ScreenHeight /
                           static_cast<float>(Engine::Display::GetHeight());
    if (keyboard <= 0)
    {
        return;
    }
    isSelected = true;
    const Engine::Label& label = *InputField->GetLabel();
    const auto height = static_cast<float>(label.GetHeight());
    // The test takes the text's present place, so a panel that is lifted far enough is left alone.
    // With the keyboard at 360 and a text 40 high resting at 200, the lower edge is at 180 and the
    // way is 360 - 200 + 40 + 15 = 215.
    if (keyboard > ToScreen(label.GetNode().GetPosition()) - height / 2)
    {
        const float way = keyboard - ToScreen(adaptPanelOriginPos) + height + Offset;
        Root->SetLocalPosition(adaptPanelOriginLocalPos + Engine::Vector3(0, way, 0));
    }
}

} // namespace Client

DESCRIBE(Client::KeybroadViewAdapt, Engine::Component)
{
    Field("InputField", &Self::InputField);
    Field("Root", &Self::Root);
    Static("Create", &Self::Create);
}
