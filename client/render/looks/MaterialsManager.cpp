/*
 * When it starts, logs the render queue of the skin material on each of two linked nodes and keeps
 * those materials in fields that are described to the engine. Nodes that are linked later are not
 * looked at, since Tell is called from OnStarted alone.
 */
#include "client/base/lmDebug.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "engine/scene/Node.h"

namespace Client
{

/// Tells when two models are drawn, for whoever looks into which of them covers the other.
class MaterialsManager : public Engine::Component
{
public:
    Engine::Link<Engine::Node> obj1;
    Engine::Link<Engine::Node> obj2;
    Engine::Held<Engine::Material> myMat1;
    Engine::Held<Engine::Material> myMat2;

private:
    void OnStarted() override
    {
        myMat1 = Tell("obj1", obj1);
        myMat2 = Tell("obj2", obj2);
    }
    Engine::Held<Engine::Material> Tell(std::string_view name, const Engine::Link<Engine::Node>& thing)
    {
        auto* const skin = thing ? thing->Get<Engine::SkinnedMeshRenderer>() : nullptr;
        // A missing node, a node without a skin and a skin without a material all end in the same
        // warning and an empty field. The other node is still told.
        if (skin == nullptr || !skin->GetMaterial())
        {
            lmDebug::LogWarning(Engine::Concat(name, " has no skin with a material"), this);
            return {};
        }
        auto material = skin->GetOwnMaterial();
        lmDebug::Log(Engine::Concat(name, " renderqueue:", material->GetRenderQueue()), this);
        return material;
    }
};

} // namespace Client

DESCRIBE(Client::MaterialsManager, Engine::Component)
{
    Field("obj1", &Self::obj1);
    Field("obj2", &Self::obj2);
    Field("myMat1", &Self::myMat1);
    Field("myMat2", &Self::myMat2);
}
