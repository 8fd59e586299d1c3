/*
 * Works out which pixels of the display an interface covers, how many units high that area counts
 * as, and from both the node's scale and the pixels per unit. GetScreen comes first and FindHeight
 * picks a height for its shape. No result is kept, so a query follows the display and the camera's
 * viewport as they are at that moment.
 */
#include "engine/widgets/InterfaceRoot.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Display.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/Panel.h"

namespace Engine
{

namespace
{

std::vector<InterfaceRoot*> roots; // that are on

} // namespace

InterfaceRoot* InterfaceRoot::Get()
{
    // The root that has been on longest; when it goes off, the next one in line takes over.
    return roots.empty() ? nullptr : roots.front();
}

Rect InterfaceRoot::GetScreen() const
{
    // A viewport holds shares of the display: {0.5, 0, 0.5, 1} on 1920 by 1080 gives {960, 0, 960,
    // 1080}. Sides of at least one pixel keep FindHeight and GetSize from dividing by zero.
    const Camera* const camera = InterfaceCamera::FindCamera(GetNode());
    const Rect part = camera != nullptr ? camera->viewport : Rect{0, 0, 1, 1};
    const auto width = static_cast<float>(Display::GetWidth());
    const auto height = static_cast<float>(Display::GetHeight());
    return {part.x * width, part.y * height, std::max(part.width * width, 1.0f),
            std::max(part.height * height, 1.0f)};
}

int InterfaceRoot::GetActiveHeight() const
{
    return FindHeight(GetScreen());
}

int InterfaceRoot::FindHeight(const Rect& screen) const
{
    const float aspect = screen.width / screen.height;
    const float wanted = static_cast<float>(manualWidth) / static_cast<float>(std::max(manualHeight, 1));
    // With 1920 by 1080 wanted, a screen of 1024 by 768 is narrower (1.33 against 1.78), so the
    // height becomes 1920 / 1.33 = 1440 units.
    if (fitsWidth && aspect < wanted)
    {
        return std::max(static_cast<int>(std::lround(static_cast<float>(manualWidth) / aspect)), 2);
    }
    return std::max(manualHeight, 2);
}

Vector2 InterfaceRoot::GetSize() const
{
    const Rect screen = GetScreen();
    const auto height = static_cast<float>(FindHeight(screen));
    return {height * screen.width / screen.height, height};
}

float InterfaceRoot::GetPixelsPerUnit() const
{
    return GetScreen().height / static_cast<float>(GetActiveHeight());
}

void InterfaceRoot::UpdateScale()
{
    const Vector3 scale(GetScale());
    if (GetNode().GetLocalScale() != scale)
    {
        GetNode().SetLocalScale(scale);
    }
}

void InterfaceRoot::OnCreated()
{
    UpdateScale();
    if (GetNode().Get<Panel>() == nullptr)
    {
        GetNode().Add<Panel>(); // for widgets that stand under no other
    }
}

void InterfaceRoot::OnEnabled()
{
    roots.push_back(this);
}

void InterfaceRoot::OnDisabled()
{
    std::erase(roots, this);
}

} // namespace Engine

DESCRIBE(Engine::InterfaceRoot, Engine::Component)
{
    Field("manualWidth", &Self::manualWidth);
    Field("manualHeight", &Self::manualHeight);
    Field("fitsWidth", &Self::fitsWidth);
    Property("activeHeight", &Self::GetActiveHeight);
    Property("size", &Self::GetSize);
    Property("scale", &Self::GetScale);
    Property("pixelsPerUnit", &Self::GetPixelsPerUnit);
}
