/*
 * Records how the things behind the picture change. Look() reads five subjects, each into a map
 * from a name to its state in words, and TellChanges() compares it with the map kept in last under
 * the same subject. What differs goes into the course: "+ " before a name that is new, the bare
 * name where its state changed, "- " where it is gone. The first look at a subject therefore tells
 * all of it, and later ones the differences.
 */
#include "tests/courses/StageWatch.h"
#include "client/assets/ABManager.h"
#include "client/assets/AssetLoader.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "client/render/pipeline/RenderPipeline.h"
#include "client/scenes/LoadingScenePanel.h"
#include "engine/core/Text.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/Texture2D.h"
#include "engine/scene/Node.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Time.h"
#include "engine/widgets/ProgressBar.h"

namespace Testing
{

using namespace Engine;

namespace
{

using States = std::map<std::string, std::string>;

std::string Write(bool value)
{
    return value ? "yes" : "no";
}

std::string Write(float value)
{
    // Rounding also decides what counts as a change: from 0.501 to 0.504 nothing is told.
    return Course::Round(value, 2);
}

std::string Write(const Color& color)
{
    return Concat(Write(color.r), " ", Write(color.g), " ", Write(color.b), " ", Write(color.a));
}

/// By their numbers: "all", "0-9 11".
std::string WriteLayers(int mask)
{
    constexpr int count = 32;
    // The layer is checked first, because the loop below may ask for layer 32, and a shift by 32
    // is undefined. The mask is made unsigned for its topmost bit.
    const auto has = [mask](int layer) { return layer < count && (uint32_t(mask) >> layer & 1) != 0; };
    std::string text;
    for (int layer = 0; layer < count; ++layer)
    {
        if (!has(layer))
        {
            continue;
        }
        const int first = layer;
        // Moves layer to the end of its run, and the outer loop goes on behind it. For 0xBFF the
        // run from 0 ends at 9, layer 10 is missing and 11 stands alone: "0-9 11".
        while (has(layer + 1))
        {
            ++layer;
        }
        text += Concat(text.empty() ? "" : " ", first, layer > first ? Concat("-", layer) : "");
    }
    // -1 has all 32 bits; the loop made "0-31" of it.
    return mask == -1 ? "all" : text;
}

States ReadPicture()
{
    States states{{"scene", Scenes::GetActiveName()}, {"frames wait for", ToText(Time::verticalSyncCount)}};
    const auto* const master = TavRender::LumoplayRenderMasterControlAgent::GetMaster();
    // If there was a master at the last look, TellChanges() now tells its states as gone.
    if (master == nullptr)
    {
        return states;
    }
    const TavRender::PictureSettings& picture = master->settings;
    states["scene is drawn"] = Write(picture.shouldRenderSceneContent);
    states["out of focus"] = Write(picture.shouldBlurSceneRenderContent);
    states["models over it"] = Write(picture.shouldRenderOSDLayer);
    states["background"] = Write(picture.mainCameraBackgroundColor);
    states["sky"] = picture.skyboxMaterial ? picture.skyboxMaterial->GetName() : "none";
    states["lights"] = ToText(static_cast<int>(picture.lightsConfig));
    states["exposure"] = Write(picture.lightingExposure) + " " + Write(picture.finalExposure);
    states["tint"] = Write(picture.finalLerpColor);
    states["tones"] = Write(picture.tmHDRMax) + " " + Write(picture.tmMidIn) + " " + Write(picture.tmMidOut);
    // What is switched off is written as "none" without its numbers, so that they can change
    // unseen without becoming news.
    states["halo"] =
        picture.wantsBloom ? Write(picture.bloomThreshold) + " " + Write(picture.bloomIntensity) : "none";
    states["mirror"] = picture.WantsReflection() ? Write(picture.reflectionPlainHeight) : "none";
    states["fog"] = RenderSettings::hasFog
                        ? Write(RenderSettings::fogColor) + ", " + Course::Round(RenderSettings::fogStart) +
                              " " + Course::Round(RenderSettings::fogEnd)
                        : "none";
    return states;
}

States ReadCameras()
{
    States states;
    for (const Camera* camera : Camera::GetAll())
    {
        // The node's name is the key here and for lights, so each needs a name of its own to have
        // a line.
        states[camera->GetNode().GetName()] =
            Concat("layers ", WriteLayers(camera->cullingMask), ", clears ", static_cast<int>(camera->clear),
                   ", from ", Course::Round(camera->nearClipPlane), " to ",
                   Course::Round(camera->farClipPlane), camera->target ? ", into a texture" : "");
    }
    return states;
}

States ReadLights()
{
    States states;
    for (const Light* light : Node::FindComponents<Light>())
    {
        const Vector3 way = light->GetDirection();
        states[light->GetNode().GetName()] = Concat(
            Write(light->color), ", ", Write(light->intensity), ", layer ", light->GetNode().GetLayer(),
            ", to ", Course::Round(way.x), " ", Course::Round(way.y), " ", Course::Round(way.z));
    }
    return states;
}

States ReadBundles()
{
    States states;
    for (const auto& [asset, bundle] : Client::AssetLoader::BundleAssetMapper)
    {
        // The map leads from assets to bundles, so a bundle with several assets comes by several
        // times and still has one line. One that is not loaded gets none, and is told as gone if
        // it had one before.
        if (const auto* const loaded = Client::ABManager::GetLoadedAssetBundle(bundle))
        {
            states[bundle] = loaded->UnloadMode == Client::AssetUnloadMode::Normal ? "" : "stays";
        }
    }
    return states;
}

States ReadLoading()
{
    States states;
    // Without the panel the map stays empty, and a bar from the last look is told as gone.
    if (const auto* const panel = Node::FindComponent<TavGameUI::LoadingScenePanel>())
    {
        for (const auto* bar : panel->GetNode().GetAllInChildren<ProgressBar>())
        {
            states["bar"] = Course::Round(bar->GetValue());
        }
    }
    return states;
}

} // namespace

void StageWatch::Look(const std::string& time)
{
    TellChanges("Picture", time, ReadPicture());
    TellChanges("Cameras", time, ReadCameras());
    TellChanges("Lights", time, ReadLights());
    TellChanges("Loading", time, ReadLoading());
    TellChanges("Bundles in memory", time, ReadBundles());
}

void StageWatch::TellChanges(const std::string& subject, const std::string& time, States now)
{
    States& before = last[subject];
    for (const auto& [who, state] : now)
    {
        const auto old = before.find(who);
        if (old == before.end() || old->second != state)
        {
            course.Tell(subject, time, (old == before.end() ? "+ " : "") + who, state);
        }
    }
    for (const auto& [who, state] : before)
    {
        if (!now.contains(who))
        {
            course.Tell(subject, time, "- " + who, "");
        }
    }
    // Comes last, since both loops need the old states.
    before = std::move(now);
}

} // namespace Testing
