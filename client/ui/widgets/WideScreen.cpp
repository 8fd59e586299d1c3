/*
 * Lays out the sides of very wide screens: SetUIPanelFill sizes and places a band along one side,
 * again on each resize, while AnchorOffsetController shifts an area inwards once, on creation, by
 * its own Offset.
 */
#include "client/ui/widgets/WideScreen.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Display.h"
#include "engine/widgets/InterfaceRoot.h"
#include "engine/widgets/Widget.h"

namespace Client
{

int SetUIPanelFill::GetOffset()
{
    // 2340 by 1080 is at least twice as wide as high and gets 88; 1920 by 1080 gets 0.
    return Engine::Display::GetWidth() / Engine::Display::GetHeight() >= 2 ? 88 : 0;
}

void SetUIPanelFill::OnCreated()
{
    FitScreen();
    Engine::Display::onResized.Add<&SetUIPanelFill::FitScreen>(*this);
}

void SetUIPanelFill::FitScreen()
{
    Offset = GetOffset();
    if (FillTexture)
    {
        FillTexture->SetActive(Offset != 0);
    }
    if (const auto* root = GetNode().GetInParents<Engine::InterfaceRoot>())
    {
        const int half = static_cast<int>(std::ceil(root->GetSize().x)) / 2;
        const int inner = half - Offset;
        // For a root 1560 wide, half is 780 and inner 692, so a left band sits at -692 and a right
        // one at 692.
        GetNode().SetLocalPosition({Type == FillType::Left ? -inner : inner, 0, 0});
    }
    if (auto* widget = Get<Engine::Widget>())
    {
        widget->SetWidth(Offset);
    }
}

void AnchorOffsetController::OnCreated()
{
    auto* area = Get<Engine::Area>();
    if (area == nullptr)
    {
        return;
    }
    int& left = area->leftAnchor.absolute;
    int& right = area->rightAnchor.absolute;
    if (Type == OffsetType::Left)
    {
        left += Offset;
        right += Offset;
    }
    else
    {
        // From -300 and -100 the width is 200; with an Offset of 88, right becomes -188 and left
        // -388, so the width is kept.
        const int width = std::abs(left) - std::abs(right); // both count from the right edge
        right -= Offset;
        left = right - width;
    }
}

} // namespace Client

DESCRIBE(Client::SetUIPanelFill, Engine::Component)
{
    Enum<Self::FillType>("FillType", {{"Left", Self::FillType::Left}, {"Right", Self::FillType::Right}});
    Field("FillTexture", &Self::FillTexture);
    Field("Type", &Self::Type);
    Static("GetOffset", &Self::GetOffset);
}

DESCRIBE(Client::AnchorOffsetController, Engine::Component)
{
    Enum<Self::OffsetType>("OffsetType",
                           {{"Left", Self::OffsetType::Left}, {"Right", Self::OffsetType::Right}});
    Field("Type", &Self::Type);
    Field("Offset", &Self::Offset);
}
