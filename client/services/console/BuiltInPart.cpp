/*
 * Loads a template by name and places a copy of it under a parent, in the parent's layer and at
 * scale 1.
 */
#include "client/services/console/BuiltInPart.h"
#include "engine/core/Log.h"
#include "engine/io/Resources.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"

namespace DeviceRuntimeDebug
{

Engine::Node* AddBuiltInPart(const std::string& name, Engine::Node& parent, Engine::Vector3 localPosition)
{
    const auto source = Engine::Resources::Load<Engine::Template>(name);
    if (!source)
    {
        Engine::Log::Error("the debug console finds no template " + name);
        return nullptr;
    }
    // The copy begins inactive, so that it is switched on only once its layer, place and scale are
    // set.
    Engine::Node& part = source->InstantiateInactive(&parent);
    part.SetLayerOfAll(parent.GetLayer());
    part.SetLocalPosition(localPosition);
    part.SetLocalScale(Engine::Vector3(1));
    part.SetActive(true);
    return &part;
}

} // namespace DeviceRuntimeDebug
