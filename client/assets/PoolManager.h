#pragma once

#include "client/assets/AssetUnloadMode.h"
#include "client/assets/ObjectPool.h"
#include "client/base/ComponentBaseSingle.h"
#include "engine/core/Json.h"
#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace Engine
{
class AudioClip;
class Template;
class Texture2D;
} // namespace Engine

namespace Client
{

/// Keeps what battles need again and again: instances of templates, textures and sounds. Whoever takes an
/// instance gives it back with Store(). Templates, and textures, of one name share a pool, whatever their
/// folder.
///
/// An instance that waits is out of sight: widgets are switched off, anything else stands far away on a layer
/// that no camera draws. With Store() every Ref to it reads null; it can be taken again from the next frame
/// on.
///
/// Callbacks get null for what cannot be loaded.
class PoolManager : public ComponentBaseSingle<PoolManager>
{
public:
    using InstanceCallback = std::function<void(Engine::Node*)>;
    using TextureCallback = std::function<void(const std::shared_ptr<Engine::Texture2D>&)>;
    using ClipCallback = std::function<void(const std::shared_ptr<Engine::AudioClip>&)>;

    static constexpr int Preload_Templates_count = 5; // preloading fills up to so many

    Engine::Ref<Engine::Node> UIPool; // where widgets wait

    /// At once from the pool, or after the template is loaded. Without `parentTrans` it hangs under the pool;
    /// without `canBeRenderer` it lives unseen.
    void InstantiateTemplate(InstanceCallback callBack, const std::string& templateURL,
                             Engine::Vector3 position, const Engine::Quaternion& rotation,
                             Engine::Node* parentTrans = nullptr, bool canBeRenderer = true);
    Engine::Node& InstantiateTemplate(const Engine::Template& source, Engine::Vector3 position,
                                      const Engine::Quaternion& rotation, Engine::Node* parentTrans = nullptr,
                                      bool canBeRenderer = true);
    /// The same for what decides a fight, which never waits for a file: it is there when the call returns.
    /// Null when it cannot be loaded.
    Engine::Node* InstantiateAtOnce(const std::string& templateURL, Engine::Vector3 position,
                                    const Engine::Quaternion& rotation, Engine::Node* parentTrans = nullptr,
                                    bool canBeRenderer = true);
    /// After so many seconds of game time. What no pool has made is left alone. Instances that hang on it go
    /// back before it, each to its own pool.
    void Store(Engine::Node* go, float delay = 0);
    /// Lets an effect fade out, if it can, before it goes back.
    static void PlayDispappearedEffect(Engine::Node* effect);
    /// Only those that hang below the node.
    void StoreAttached(const Engine::Node& go);
    /// They hang on another node then, in the same places.
    static void MoveAttached(const Engine::Node& from, Engine::Node& to);

    /// The callback gets an instance that stays in the pool, if there is one.
    void PreLoadingBattleTemplate(const std::string& templateURL, int count, InstanceCallback callBack,
                                  AssetUnloadMode unloadMode);
    void PreLoadingBattleTemplate(const Engine::Template& source, int count,
                                  const InstanceCallback& callBack = {});
    void PreLoadingSpecialBattleTemplate(const std::string& templateURL, AssetUnloadMode unloadMode,
                                         int count);

    void LoadTexture2d(TextureCallback callBack, const std::string& texture2dURL, AssetUnloadMode unloadMode);
    void LoadAudioClipById(int id, ClipCallback callBack = {});
    static std::string GetClipPath(int id);
    void PreLoadBattleAudio(int id, ClipCallback callBack = {})
    {
        LoadAudioClipById(id, std::move(callBack));
    }

    /// The node and its active children, unless the node is on that layer already.
    void ChangeLayers(Engine::Node& go, int layer);
    /// Destroys all instances that wait or hang under the pools, and forgets everything else.
    void ClearPool();

    static void PreloadingBattleData(bool isOnDevice) { BattlePool::PreloadAll(isOnDevice); }
    static void ClearBattleDataPool() { BattlePool::ClearAll(); }

    // For scripts and for lists that live for one call.
    static std::vector<int> GetIntList();
    static void StoreIntList(std::vector<int> list);
    static std::vector<std::string> GetStringList();
    static void StoreStringList(std::vector<std::string> list);
    /// Whoever gives a value back must not use it any more: it is emptied for the next user.
    static Engine::Json GetJsonData();
    static void StoreJsonData(Engine::Json value);

    std::unordered_map<std::string, std::shared_ptr<Engine::Texture2D>> Texture2DPools;
    std::unordered_map<int, std::shared_ptr<Engine::AudioClip>> AudioClipPools;
    size_t CountIdle(std::string_view templateName) const;
    /// The instances that wait, by template name.
    std::map<std::string, std::vector<Engine::Node*>> GetTemplatePools() const;

private:
    void OnCreated() override;
    void OnDestroyed() override;

    struct Idle
    {
        Engine::Link<Engine::Node> node;
        int parkedIn; // the frame
    };
    struct TextHash : std::hash<std::string_view>
    {
        using is_transparent = void;
    };

    std::vector<Idle>& GetIdle(std::string_view key);
    Engine::Node* TakeIdleInstance(std::string_view key);
    Engine::Node& CreateNewInstance(std::string_view key, const Engine::Template& source,
                                    Engine::Vector3 position, const Engine::Quaternion& rotation,
                                    Engine::Node* parentTrans, bool canBeRenderer);
    void Reset(Engine::Node& go, Engine::Vector3 position, const Engine::Quaternion& rotation,
               Engine::Node* parentTrans, bool canBeRenderer);
    Engine::Node& GetParentFor(const Engine::Node& go, Engine::Node* parentTrans);
    void DoStoreJob(Engine::Node& go);
    void Park(Engine::Node& go, int frame);
    Engine::Routine StoreLater(Engine::Ref<Engine::Node> go, float delay);

    std::unordered_map<std::string, std::vector<Idle>, TextHash, std::equal_to<>> TemplatePools;
};

} // namespace Client
