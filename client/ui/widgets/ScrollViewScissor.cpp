/*
 * Turns a scroll view's size and world position into a pixel rectangle and hands it to the render
 * master, so that particles are cut off at the view's edges. Both forms of Scissor end in the one
 * that takes two floats, which needs a scroll view on this node and an interface root. The
 * rectangle belongs to whoever set it last, remembered in CurrentObj, and is given up when that
 * holder is disabled.
 */
#include "client/ui/widgets/ScrollViewScissor.h"
#include "client/base/lmDebug.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/widgets/InterfaceRoot.h"
#include "engine/widgets/ScrollView.h"

namespace Client
{

namespace
{

constexpr const char* UNLIT_COMMON = "LUMOPLAY/Transparent/UnlitCommon";
constexpr const char* UNLIT_COMMON_ST = "LUMOPLAY/Transparent/UnlitCommon_ST"; // is cut off

} // namespace

// With an active height of 720 on a 2560 by 1440 screen, ratio is 0.5, so a 400 by 200 view
// becomes 800 by 400 pixels. Centred on the origin it lies at x 880, y 520; moved up by 100 units
// at scale 1, y drops to 320, as y counts downwards.
ScrollViewScissor::Place ScrollViewScissor::FindPlace(Engine::Vector2 view, Engine::Vector2 middle,
                                                      Engine::Vector2 screen, float activeHeight, float scale)
{
    const float ratio = activeHeight / screen.y; // units for a pixel
    const float w = view.x / ratio;
    const float h = view.y / ratio;
    return {(screen.x - w) * 0.5f + middle.x / scale / ratio,
            (activeHeight - view.y) / ratio * 0.5f - middle.y / scale / ratio, w, h};
}

void ScrollViewScissor::Scissor()
{
    const auto* panel = Get<Engine::Panel>();
    const Engine::Rect view = panel != nullptr ? panel->GetSides() : Engine::Rect();
    const Engine::Vector3 middle = GetNode().ToWorld(
        {view.x + view.width / 2, view.y + view.height / 2, 0}); // wherever it has scrolled to
    Scissor(middle.x, middle.y);
}

void ScrollViewScissor::Scissor(float posX, float posY)
{
    const auto* scrollView = Get<Engine::ScrollView>();
    const auto* root = Engine::InterfaceRoot::Get();
    if (scrollView == nullptr || root == nullptr)
    {
        lmDebug::LogError("ScrollViewScissor: there is no scroll view", &GetNode());
        return;
    }
    const Engine::Rect screen = root->GetScreen();
    Place place = FindPlace(scrollView->GetPanel().GetViewSize(), {posX, posY}, {screen.width, screen.height},
                            static_cast<float>(root->GetActiveHeight()), root->GetNode().GetLocalScale().x);
    place.x += screen.x;
    // Adds the strip above the interface's screen: a display 1600 high with a screen from 80 to
    // 1520 gives 80.
    place.y += static_cast<float>(Engine::Display::GetHeight()) - screen.y - screen.height;
    SwitchMaterials();
    CurrentObj = this;
    lmDebug::Log(Engine::Concat("open..", GetNode().GetName(), " x:", place.x, " y:", place.y, " w:", place.w,
                                " h:", place.h));
    TavRender::LumoplayRenderMasterControlAgent::EnableScissorTestRect(place.x, place.y, place.w, place.h);
}

void ScrollViewScissor::SwitchMaterials()
{
    for (auto* particles : GetNode().GetAllInChildren<Engine::ParticleSystem>(true))
    {
        const auto material = particles->GetMaterial();
        // Once switched, a material no longer bears this shader name, so a repeated call passes it
        // by.
        if (material && material->GetShader()->GetName() == UNLIT_COMMON)
        {
            particles->GetOwnMaterial()->SetShader(Engine::Shader::Find(UNLIT_COMMON_ST));
        }
    }
}

void ScrollViewScissor::OnDisabled()
{
    // A view that closes after another has taken over must not remove the other's rectangle.
    if (CurrentObj == this)
    {
        CurrentObj = nullptr;
        lmDebug::Log("close.." + GetNode().GetName());
        TavRender::LumoplayRenderMasterControlAgent::DisableScissorTestRect();
    }
}

} // namespace Client

DESCRIBE(Client::ScrollViewScissor, Engine::Component)
{
    Method<void()>("Scissor", &Self::Scissor);
    Method<void(float, float)>("Scissor", &Self::Scissor);
    Method<void(float, float)>("StartScissor", &Self::Scissor);
}
