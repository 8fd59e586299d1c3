/*
 * Opens the object pools to scripts: creating and storing nodes, preloading battle templates,
 * textures and sounds, and borrowing small lists. Loads by path or id that take a callback go
 * through ForScript, which decides whether an empty result is reported to the script. Several C++
 * overloads share one script name and are told apart by their arguments, and null templates are
 * caught here because the C++ side takes a reference.
 */
#include "client/assets/PoolManager.h"
#include "client/actors/Actor.h"
#include "client/assets/AssetLoader.h"
#include "client/heroes/BattleTerms.h"
#include "engine/audio/AudioClip.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Texture2D.h"
#include "engine/scene/Template.h"

namespace Client
{

namespace
{

/// Scripts hear nothing of a path that no asset map holds.
template <class Result>
std::function<void(Result)> ForScript(std::string path, std::function<void(Result)> callBack)
{
    // The path and the callback are moved into the lambda, which owns them and so stays valid if
    // it is called after the binding has returned.
    return [path = std::move(path), callBack = std::move(callBack)](Result result)
    {
        // A null result is dropped when no asset map holds the path, so the script's callback is
        // then never called. For a known path the null is passed on, and the script has to be
        // ready for it. An empty callback is skipped in both cases.
        if (callBack && (result != nullptr || AssetLoader::HasAsset(path)))
        {
            callBack(result);
        }
    };
}

} // namespace

} // namespace Client

DESCRIBE(Client::PoolManager, Engine::Component)
{
    // GetInstance returns a reference, and scripts are given its address as a pointer.
    StaticProperty(
        "Instance", +[]() -> Self* { return &Self::GetInstance(); });
    Field("UIPool", &Self::UIPool);
    Property("TemplatePools", &Self::GetTemplatePools);
    Field("Texture2DPools", &Self::Texture2DPools);
    Field("AudioClipPools", &Self::AudioClipPools);
    Method(
        "InstantiateTemplate",
        +[](Self& self, Self::InstanceCallback callBack, std::string url, Engine::Vector3 position,
            Engine::Quaternion rotation, Engine::Node* parent, bool canBeRenderer)
        {
            // The url is copied into ForScript, not moved, because the same call also needs it as
            // an argument and the order in which arguments are evaluated is not fixed.
            self.InstantiateTemplate(Client::ForScript(url, std::move(callBack)), url, position, rotation,
                                     parent, canBeRenderer);
        });
    Method(
        "InstantiateTemplate",
        +[](Self& self, std::shared_ptr<Engine::Template> source, Engine::Vector3 position,
            Engine::Quaternion rotation, Engine::Node* parent, bool canBeRenderer) -> Engine::Node* {
            // A null template gives a null node in place of dereferencing an empty pointer.
            return source ? &self.InstantiateTemplate(*source, position, rotation, parent, canBeRenderer)
                          : nullptr;
        });
    // The node arrives as a general script value and is looked up as an Engine::Node here, before
    // the pointer goes to Store together with the delay.
    Method(
        "Store",
        +[](Self& self, const Engine::Value& go, float delay) // what went back already stays there
        { self.Store(static_cast<Engine::Node*>(go.AsInstance(Engine::FindClass<Engine::Node>())), delay); });
    Method(
        "PreLoadingBattleTemplate",
        +[](Self& self, std::string url, int count, Self::InstanceCallback callBack,
            Client::AssetUnloadMode mode)
        { self.PreLoadingBattleTemplate(url, count, Client::ForScript(url, std::move(callBack)), mode); });
    Method(
        "PreLoadingBattleTemplate",
        +[](Self& self, std::shared_ptr<Engine::Template> source, int count, Self::InstanceCallback callBack)
        {
            // With a null template nothing is preloaded and the callback is not called, so a
            // script must not wait for it.
            if (source)
            {
                self.PreLoadingBattleTemplate(*source, count, callBack);
            }
        });
    Method("PreLoadingSpecialBattleTemplate", &Self::PreLoadingSpecialBattleTemplate);
    Method(
        "LoadTexture2d",
        +[](Self& self, Self::TextureCallback callBack, std::string url, Client::AssetUnloadMode mode)
        { self.LoadTexture2d(Client::ForScript(url, std::move(callBack)), url, mode); });
    // Two script names share one implementation: preloading a battle sound is the same as loading
    // it by its id.
    for (const char* name : {"LoadAudioClipById", "PreLoadBattleAudio"})
    {
        // ForScript checks a path, but scripts give an id, so GetClipPath supplies the path
        // belonging to that id.
        Method(
            name,
            +[](Self& self, int id, Self::ClipCallback callBack)
            { self.LoadAudioClipById(id, Client::ForScript(Self::GetClipPath(id), std::move(callBack))); });
    }
    Method("ChangeLayers", &Self::ChangeLayers);
    Method("ClearPool", &Self::ClearPool);
    // Scripts pass no argument; whether this is a client battle is read from BattleTerms at the
    // moment of the call, so the terms have to be set before.
    Static(
        "PreloadingBattleData",
        +[] { Self::PreloadingBattleData(Client::BattleTerms::Get().IsClientBattle()); });
    Static("ClearBattleDataPool", &Self::ClearBattleDataPool);
    Static("GetIntList", &Self::GetIntList);
    Static("StoreIntList", &Self::StoreIntList);
    Static("GetStringList", &Self::GetStringList);
    Static("StoreStringList", &Self::StoreStringList);
    Static("GetJsonData", &Self::GetJsonData);
    Static("StoreJsonData", &Self::StoreJsonData);
    // Actor lists are not pooled, unlike the int and string lists above: each call makes a new,
    // empty one.
    Static(
        "GetActorList", +[] { return TavGamePlay::ActorList(); });
    // Does nothing, since there is no pool to return the list to; it lets scripts keep the usual
    // pairing of get and store. The list is not emptied by this call.
    Static(
        "StoreActorList", +[](const TavGamePlay::ActorList&) {});
}
