#include "engine/widgets/InterfaceRoot.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Display.h"
#include "engine/widgets/Panel.h"

namespace Engine
{

namespace
{

std::vector<InterfaceRoot*> roots; // that are on

} // namespace

InterfaceRoot* InterfaceRoot::Get()
{
    return roots.empty() ? nullptr : roots.front();
}

int InterfaceRoot::GetActiveHeight() const
{
    const float aspect =
        static_cast<float>(Display::GetWidth()) / static_cast<float>(std::max(Display::GetHeight(), 1));
    const float wanted = static_cast<float>(manualWidth) / static_cast<float>(std::max(manualHeight, 1));
    if (fitsWidth && aspect < wanted && aspect > 0)
    {
        return std::max(static_cast<int>(std::lround(static_cast<float>(manualWidth) / aspect)), 2);
    }
    return std::max(manualHeight, 2);
}

Vector2 InterfaceRoot::GetSize() const
{
    const auto height = static_cast<float>(GetActiveHeight());
    return {height * static_cast<float>(Display::GetWidth()) /
                static_cast<float>(std::max(Display::GetHeight(), 1)),
            height};
}

float InterfaceRoot::GetPixelsPerUnit() const
{
    return static_cast<float>(Display::GetHeight()) / static_cast<float>(GetActiveHeight());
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
