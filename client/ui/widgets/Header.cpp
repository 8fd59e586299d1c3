/*
 * Slides a screen's top bar in and, if the interface's state carries a rule text, hangs an icon on
 * it that unfolds this text. OnCreated gives the close button its sound and copies the text,
 * MakeDarkAreaIcon builds the icon and keeps its parts, and a click opens the tip for three
 * seconds. The text is copied once, so a later change of the state does not reach this header.
 */
#include "client/ui/widgets/Header.h"
#include "client/assets/AssetLoader.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "client/ui/widgets/UIPlaySound.h"
#include "engine/animation/PositionTween.h"
#include "engine/core/Describe.h"
#include "engine/scene/Template.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/InterfaceRoot.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

using Engine::Node;

void Header::OnCreated()
{
    constexpr int closingSound = 2001;
    if (Node* const button = GetNode().FindChild("Close_Button"))
    {
        auto* const present = button->Get<UIPlaySound>();
        UIPlaySound& sound = present != nullptr ? *present : button->Add<UIPlaySound>();
        sound.audioID = closingSound;
        sound.Init();
    }
    darkAreaDesc = UIManager::state.DarkAreaDesc;
    if (!darkAreaDesc.empty())
    {
        MakeDarkAreaIcon();
    }
}

void Header::MakeDarkAreaIcon()
{
    const Node* const place = GetNode().FindChild("Line/1");
    const auto* const line = place != nullptr ? place->Get<Engine::Sprite>() : nullptr;
    const auto source = AssetLoader::LoadAsset<Engine::Template>("TavPrefabs/UI/Header/DarkArea.prefab");
    // Without the line or the prefab no icon is made and darkAreaGroup stays null, which
    // OnDisabled and the click handler test for.
    if (line == nullptr || !source)
    {
        return;
    }
    Node& icon = source->Instantiate(&line->GetNode());
    icon.SetLocalScale(Engine::Vector3(1));
    icon.SetLocalPosition({-0.5f * static_cast<float>(line->GetWidth()), 0, 0});
    darkAreaGroup = icon.FindChild("RuleTip");
    darkAreaDescLabel = icon.FindChild("RuleTip/Label")->Get<Engine::Label>();
    darkAreaBorder = icon.FindChild("RuleTip/Sprite")->Get<Engine::Sprite>();
    Engine::EventListener::Get(icon).onClick.Set<&Header::OnClickDarkAreaIcon>(*this);
}

void Header::OnEnabled()
{
    constexpr int halfHeight = 57;
    const auto* const root = Engine::InterfaceRoot::Get();
    if (!tween || root == nullptr)
    {
        return;
    }
    // The bar moves across the upper edge: with an active height of 1136 the edge is 568, and the
    // bar goes from 625 down to 511.
    const int edge = root->GetActiveHeight() / 2;
    tween->curve.keys = {{0, 0, 2, 2}, {1, 1, 0, 0}}; // quick at first
    tween->from = {-1, edge + halfHeight, 0};
    tween->to = {-1, edge - halfHeight, 0};
    tween->delay = 0.05f;
    tween->duration = 0.15f;
    tween->Replay();
}

void Header::OnDisabled()
{
    if (darkAreaGroup)
    {
        // A tip that is open closes with the header, so it is not still open when the header comes
        // back.
        darkAreaGroup->SetActive(false);
    }
}

void Header::OnClickDarkAreaIcon(Node&)
{
    constexpr float readingTime = 3;
    constexpr int frame = 32;
    // A click while the tip is open changes nothing and starts no second timer.
    if (!darkAreaGroup || darkAreaGroup->IsActive())
    {
        return;
    }
    darkAreaGroup->SetActive(true);
    darkAreaDescLabel->SetText(darkAreaDesc);
    // The text has to be set first, because the border is measured by the label: a text 60 high
    // gets a border of 92.
    darkAreaBorder->SetHeight(darkAreaDescLabel->GetHeight() + frame);
    CallLater(readingTime, [this] { darkAreaGroup->SetActive(false); });
}

} // namespace Client

DESCRIBE(Client::Header, Engine::Component)
{
    Field("tween", &Self::tween);
}
