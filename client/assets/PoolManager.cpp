/*
 * Hands out template instances, textures and sounds from pools and takes instances back to be used
 * again. A request first looks for a waiting instance under the template's bare file name; Reset()
 * revives it, and without one CreateNewInstance() builds a new node with an ObjectProperties that
 * carries its pool key. Store() sends an instance back through DoStoreJob() and Park(), which
 * lists it with a frame number, and TakeIdleInstance() reads that number to hold it back until a
 * later frame. Load callbacks keep the manager by Ref and test it, as it may be gone when a load
 * ends.
 */
#include "client/assets/PoolManager.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/ObjectProperties.h"
#include "client/base/LayersID.h"
#include "client/config/GlobalConstants.h"
#include "client/records/LevelRecords.h"
#include "client/records/StaticConfigManager.h"
#include "engine/animation/Animator.h"
#include "engine/audio/AudioClip.h"
#include "engine/graphics/Texture2D.h"
#include "engine/scene/Template.h"

namespace Client
{

using namespace Engine;
using TavAux::GlobalConstants;

namespace
{

/// "Effects/Smoke.prefab" → "Smoke"
std::string_view KeyOf(std::string_view path)
{
    // Without a slash rfind() gives npos, and npos + 1 wraps to 0, so nothing is cut; without a
    // dot substr() takes all the rest. A bare name such as "Smoke" therefore comes out unchanged
    // and meets the same pool as its path.
    path.remove_prefix(path.rfind('/') + 1);
    return path.substr(0, path.rfind('.'));
}

bool IsWidget(const Node& node)
{
    return node.GetLayer() == static_cast<int>(LayersID::WidgetUI);
}

/// Instances that others have hung below a node.
void FindAttached(std::vector<Node*>& found, const Node& node)
{
    // Stops at a pooled child and does not look below it: when that child is stored, DoStoreJob()
    // searches beneath it in turn.
    for (size_t i = 0; i < node.GetChildCount(); ++i)
    {
        Node* child = node.GetChild(i);
        if (child->Get<ObjectProperties>() != nullptr)
        {
            found.push_back(child);
        }
        else
        {
            FindAttached(found, *child);
        }
    }
}

/// For the template that is being loaded.
auto PreloadFrom(PoolManager& pool, int count, PoolManager::InstanceCallback callBack)
{
    // The Ref lets the callback notice that the pool was destroyed during the load. An asset that
    // is missing or is no Template ends in null for the caller, just like a pool that is gone.
    return [pool = Ref<PoolManager>(&pool), count,
            callBack = std::move(callBack)](const std::shared_ptr<Asset>& asset)
    {
        const auto* source = dynamic_cast<const Template*>(asset.get());
        if (pool && source != nullptr)
        {
            pool->PreLoadingBattleTemplate(*source, count, callBack);
        }
        else if (callBack)
        {
            callBack(nullptr);
        }
    };
}

ValuePool<std::vector<int>> intLists(5, 20);
ValuePool<std::vector<std::string>> stringLists;
// Emptied values that wait for GetJsonData(). One value must not be in here twice, or two users
// would write into the same one.
std::vector<Json> jsonValues;

} // namespace

void PoolManager::OnCreated()
{
    GetNode().KeepAcrossScenes();
}

void PoolManager::OnDestroyed()
{
    ClearBattleDataPool();
}

std::vector<PoolManager::Idle>& PoolManager::GetIdle(std::string_view key)
{
    const auto found = TemplatePools.find(key);
    // The lookup works on the view and builds a string only for a new key. The entry matters even
    // while its list is empty, because Store() accepts only keys that are in the map. The
    // reference stays good when other keys are added.
    return found != TemplatePools.end() ? found->second : TemplatePools[std::string(key)];
}

size_t PoolManager::CountIdle(std::string_view templateName) const
{
    // Leaves the map as it is, unlike GetIdle(). Nodes destroyed while they waited still count
    // until TakeIdleInstance() sweeps them out.
    const auto found = TemplatePools.find(templateName);
    return found != TemplatePools.end() ? found->second.size() : 0;
}

std::map<std::string, std::vector<Node*>> PoolManager::GetTemplatePools() const
{
    std::map<std::string, std::vector<Node*>> pools;
    for (const auto& [key, idle] : TemplatePools)
    {
        // A pool with nothing waiting gets its entry too, with an empty list. A pointer is null
        // where the node was destroyed while it waited.
        for (auto& nodes = pools[key]; const Idle& entry : idle)
        {
            nodes.push_back(entry.node.Get());
        }
    }
    return pools;
}

/// The one that waits longest; null when none does, or all came back in this very frame.
Node* PoolManager::TakeIdleInstance(std::string_view key)
{
    std::vector<Idle>& idle = GetIdle(key);
    std::erase_if(idle, [](const Idle& entry) { return !entry.node; }); // destroyed by others
    // Entries are added at the end, so only the front one is looked at. Parked in frame 100, it is
    // refused for the rest of frame 100 and goes out from frame 101 on; until then the callers
    // make a new instance.
    if (idle.empty() || idle.front().parkedIn == Time::GetFrame())
    {
        return nullptr;
    }
    Node* node = idle.front().node.Get();
    idle.erase(idle.begin());
    return node;
}

void PoolManager::InstantiateTemplate(InstanceCallback callBack, const std::string& templateURL,
                                      Vector3 position, const Quaternion& rotation, Node* parentTrans,
                                      bool canBeRenderer)
{
    if (templateURL.empty()) // a row that has nothing to show
    {
        callBack(nullptr);
        return;
    }
    if (Node* idle = TakeIdleInstance(KeyOf(templateURL)))
    {
        Reset(*idle, position, rotation, parentTrans, canBeRenderer);
        callBack(idle);
        return;
    }
    // The closure owns all that it needs, since the caller's arguments may be gone when the load
    // ends. The key is a string of its own because KeyOf() only gives a view into templateURL. A
    // parent destroyed meanwhile reads null, and the instance then hangs under the pool.
    const auto create = [self = Ref<PoolManager>(this), callBack = std::move(callBack),
                         key = std::string(KeyOf(templateURL)), position, rotation,
                         parent = Ref<Node>(parentTrans), canBeRenderer](const std::shared_ptr<Asset>& asset)
    {
        const auto* source = dynamic_cast<const Template*>(asset.get());
        // The pool is not asked again here: a load that succeeds ends in a new instance, even if
        // another one came back in the meantime.
        callBack(self && source != nullptr
                     ? &self->CreateNewInstance(key, *source, position, rotation, parent.Get(), canBeRenderer)
                     : nullptr);
    };
    AssetLoader::LoadAssetAsync(templateURL, create, AssetUnloadMode::Normal);
}

Node& PoolManager::InstantiateTemplate(const Template& source, Vector3 position, const Quaternion& rotation,
                                       Node* parentTrans, bool canBeRenderer)
{
    // The key comes from the asset's name, so this shares a pool with requests by path whose file
    // name reduces to the same word.
    const std::string_view key = KeyOf(source.GetName());
    if (Node* idle = TakeIdleInstance(key))
    {
        Reset(*idle, position, rotation, parentTrans, canBeRenderer);
        return *idle;
    }
    return CreateNewInstance(key, source, position, rotation, parentTrans, canBeRenderer);
}

Node* PoolManager::InstantiateAtOnce(const std::string& templateURL, Vector3 position,
                                     const Quaternion& rotation, Node* parentTrans, bool canBeRenderer)
{
    // A waiting instance spares the blocking load below.
    if (Node* idle = TakeIdleInstance(KeyOf(templateURL)))
    {
        Reset(*idle, position, rotation, parentTrans, canBeRenderer);
        return idle;
    }
    const auto source = AssetLoader::LoadAsset<Template>(templateURL);
    return source ? &CreateNewInstance(KeyOf(templateURL), *source, position, rotation, parentTrans,
                                       canBeRenderer)
                  : nullptr;
}

Node& PoolManager::GetParentFor(const Node& go, Node* parentTrans)
{
    // A given parent wins; otherwise a widget goes under UIPool if that is set, and anything else
    // under the manager's own node. DoStoreJob() passes null to find the place where an instance
    // waits.
    return parentTrans != nullptr ? *parentTrans : IsWidget(go) && UIPool ? *UIPool : GetNode();
}

Node& PoolManager::CreateNewInstance(std::string_view key, const Template& source, Vector3 position,
                                     const Quaternion& rotation, Node* parentTrans, bool canBeRenderer)
{
    Node& go = source.Instantiate(position, rotation);
    auto& properties = go.Add<ObjectProperties>();
    // Must come before any change of layer or state, since Init() notes how the instance looks as
    // made, and SetOriginalLayer() later returns to that.
    properties.Init(std::string(key));
    // Called for its side effect: without an entry for the key, Store() would turn this instance
    // away.
    GetIdle(key);
    if (parentTrans != nullptr)
    {
        go.SetPosition(parentTrans->GetPosition());
        go.SetRotation(parentTrans->GetRotation());
    }
    go.SetParent(&GetParentFor(go, parentTrans));
    // A widget is never moved to ObjectPoolLayer, because IsWidget() goes by the layer: after such
    // a move it would be stored and reset as something else.
    if (!IsWidget(go) && !canBeRenderer)
    {
        properties.SetObjectPoolLayer(static_cast<int>(LayersID::ObjectPoolLayer), true);
    }
    return go;
}

void PoolManager::Reset(Node& go, Vector3 position, const Quaternion& rotation, Node* parentTrans,
                        bool canBeRenderer)
{
    auto& properties = *go.Get<ObjectProperties>();
    // Without this the next Store() would take the instance for one that already waits and ignore
    // it.
    properties.isParked = false;
    go.Renew();
    go.SetPosition(position);
    go.SetRotation(rotation);
    go.SetParent(&GetParentFor(go, parentTrans));
    // Undoes what Park() did to each kind: widgets were switched off, the others were moved to the
    // pool's layer. Without canBeRenderer the node stays on that layer, but is enabled there,
    // where Park() passes false.
    if (IsWidget(go))
    {
        go.SetActive(true);
    }
    else if (canBeRenderer)
    {
        properties.SetOriginalLayer();
    }
    else
    {
        properties.SetObjectPoolLayer(static_cast<int>(LayersID::ObjectPoolLayer), true);
    }
}

void PoolManager::Store(Node* go, float delay)
{
    const auto* properties = go != nullptr ? go->Get<ObjectProperties>() : nullptr;
    // Left alone are null, nodes that no pool made, those that wait already and those whose key
    // ClearPool() has wiped. The isParked test keeps an instance from being listed twice and
    // handed to two users.
    if (properties == nullptr || properties->isParked || !TemplatePools.contains(properties->GetKey()))
    {
        return;
    }
    if (delay > 0)
    {
        StartRoutine(StoreLater(*go, delay));
    }
    else
    {
        DoStoreJob(*go);
    }
}

void PoolManager::PlayDispappearedEffect(Engine::Node* effect)
{
    if (effect == nullptr)
    {
        return;
    }
    auto* const animator = effect->Get<Engine::Animator>();
    if (animator != nullptr)
    {
        animator->SetTrigger("Dispappear");
    }
    // With an Animator the node stays 5 seconds so that the triggered animation can run; without
    // one nothing can fade, and a delay of 0 stores it within this call.
    GetInstance().Store(effect, animator != nullptr ? 5 : 0);
}

// The Ref is taken before the wait and belongs to the present use of the node. That is why
// DoStoreJob() can be called without another look at isParked: for a node parked in between, the
// Ref is null.
Routine PoolManager::StoreLater(Ref<Node> go, float delay)
{
    co_await WaitSeconds(delay);
    // Stored by others meanwhile, it may have its next user: the reference is null then.
    if (go && TemplatePools.contains(go->Get<ObjectProperties>()->GetKey()))
    {
        DoStoreJob(*go);
    }
}

void PoolManager::StoreAttached(const Node& go)
{
    std::vector<Node*> attached;
    // Gathered first, because Store() gives each one a new parent and so changes the very children
    // that the search walks through.
    FindAttached(attached, go);
    for (Node* one : attached)
    {
        Store(one);
    }
}

void PoolManager::MoveAttached(const Node& from, Node& to)
{
    std::vector<Node*> attached;
    // Gathered before the move, as each SetParent() takes a node out of the tree being searched. A
    // pooled node that hangs on another pooled node moves along with it.
    FindAttached(attached, from);
    for (Node* one : attached)
    {
        one->SetParent(&to);
    }
}

void PoolManager::DoStoreJob(Node& go)
{
    StoreAttached(go); // or they would show themselves again on its next user
    go.SetParent(&GetParentFor(go, nullptr));
    // A widget need not be moved away, since Park() hides it by switching it off.
    if (!IsWidget(go))
    {
        go.SetPosition(GlobalConstants::Vector3_OutSideWorld);
    }
    Park(go, Time::GetFrame());
    // Reset() does not touch the scale, so the next user would otherwise inherit what the last one
    // set.
    go.SetLocalScale(Vector3(1));
}

void PoolManager::Park(Node& go, int frame)
{
    auto& properties = *go.Get<ObjectProperties>();
    properties.isParked = true;
    properties.StopRoutines();
    if (IsWidget(go))
    {
        go.SetActive(false);
    }
    else
    {
        properties.SetObjectPoolLayer(static_cast<int>(LayersID::ObjectPoolLayer), false);
    }
    GetIdle(properties.GetKey()).push_back({go, frame});
    // Comes after the entry is made: older Refs read null from here on, while the Link in the list
    // still leads to the node. Reset() answers with Renew().
    go.Retire();
}

void PoolManager::PreLoadingBattleTemplate(const Template& source, int count,
                                           const InstanceCallback& callBack)
{
    const std::string key(KeyOf(source.GetName()));
    // With 2 waiting and a count of 10, min(10, 5 - 2) makes 3. With 5 or more waiting the result
    // is 0 or negative and the loop does not run; the cast keeps the subtraction signed, or 5 - 7
    // would wrap to a huge number.
    const int missing = std::min(count, Preload_Templates_count - static_cast<int>(GetIdle(key).size()));
    for (int i = 0; i < missing; ++i)
    {
        // canBeRenderer is true to save a change of layer, since Park() hides the new instance
        // itself.
        Park(CreateNewInstance(key, source, GlobalConstants::Vector3_OutSideWorld, Quaternion(1, 0, 0, 0),
                               nullptr, true),
             Time::GetFrame() - 1); // nobody has used it: it can be taken at once
    }
    const std::vector<Idle>& idle = GetIdle(key);
    if (callBack)
    {
        callBack(idle.empty() ? nullptr : idle.front().node.Get());
    }
}

void PoolManager::PreLoadingBattleTemplate(const std::string& templateURL, int count,
                                           InstanceCallback callBack, AssetUnloadMode unloadMode)
{
    AssetLoader::PreloadBattleAssetAsync(templateURL, PreloadFrom(*this, count, std::move(callBack)),
                                         unloadMode);
}

void PoolManager::PreLoadingSpecialBattleTemplate(const std::string& templateURL, AssetUnloadMode unloadMode,
                                                  int count)
{
    AssetLoader::LoadAssetAsync(templateURL, PreloadFrom(*this, count, {}), unloadMode);
}

void PoolManager::LoadTexture2d(TextureCallback callBack, const std::string& texture2dURL,
                                AssetUnloadMode unloadMode)
{
    const std::string key(KeyOf(texture2dURL));
    // A texture that is no longer alive is treated as absent; its entry stays until the new load
    // overwrites it.
    if (const auto found = Texture2DPools.find(key);
        found != Texture2DPools.end() && found->second->IsAlive())
    {
        // The callback gets a pointer of its own, so the texture stays valid even if the callback
        // clears the pool.
        callBack(std::shared_ptr<Texture2D>(found->second));
        return;
    }
    const auto keep = [self = Ref<PoolManager>(this), key,
                       callBack = std::move(callBack)](const std::shared_ptr<Asset>& asset)
    {
        const auto texture = std::dynamic_pointer_cast<Texture2D>(asset);
        if (self && texture)
        {
            self->Texture2DPools.insert_or_assign(key, texture);
        }
        callBack(texture);
    };
    AssetLoader::LoadAssetAsync(texture2dURL, keep, unloadMode);
}

std::string PoolManager::GetClipPath(int id)
{
    return StaticConfigManager::GetInstance().GetAudioItemByItemID(id)->Path;
}

void PoolManager::LoadAudioClipById(int id, ClipCallback callBack)
{
    if (const auto found = AudioClipPools.find(id); found != AudioClipPools.end() && found->second->IsAlive())
    {
        if (callBack)
        {
            callBack(std::shared_ptr<AudioClip>(found->second));
        }
        return;
    }
    const auto keep = [self = Ref<PoolManager>(this), id,
                       callBack = std::move(callBack)](const std::shared_ptr<Asset>& asset)
    {
        const auto clip = std::dynamic_pointer_cast<AudioClip>(asset);
        if (callBack)
        {
            callBack(clip);
        }
        // Tested after the callback, which may have destroyed the pool.
        if (self && clip)
        {
            auto& kept = self->AudioClipPools[id];
            // Nothing marks a load under way, so two requests for one id can both load. The later
            // clip replaces the entry only if that is new or no longer alive.
            kept = kept && kept->IsAlive() ? kept : clip; // the first to arrive stays
        }
    };
    AssetLoader::LoadAssetAsync(GetClipPath(id), keep, AssetUnloadMode::Normal);
}

void PoolManager::ChangeLayers(Node& go, int layer)
{
    ObjectProperties::ChangeLayers(go, layer);
}

void PoolManager::ClearPool()
{
    // Stores that still wait for their delay must not go on with nodes that are destroyed below.
    StopAllRoutines();
    // The member is emptied before the first node is destroyed. Should a destruction lead to
    // Store(), it finds no key and does nothing, and the list being walked cannot change.
    for (const auto& [key, idle] : std::exchange(TemplatePools, {}))
    {
        for (const Idle& entry : idle)
        {
            if (entry.node)
            {
                entry.node->Destroy();
            }
        }
    }
    Texture2DPools.clear();
    AudioClipPools.clear();
    // What was handed out without a parent hangs here too.
    for (Node* pool : {&GetNode(), UIPool.Get()})
    {
        // The loop runs over a copy of the children, so destroying one does not disturb it. UIPool
        // may be unset and then counts as having none.
        for (Node* child : pool != nullptr ? pool->GetChildren() : std::vector<Node*>())
        {
            child->Destroy();
        }
    }
    ClearBattleDataPool();
}

std::vector<int> PoolManager::GetIntList()
{
    return intLists.Take();
}

void PoolManager::StoreIntList(std::vector<int> list)
{
    intLists.Store(std::move(list));
}

std::vector<std::string> PoolManager::GetStringList()
{
    return stringLists.Take();
}

void PoolManager::StoreStringList(std::vector<std::string> list)
{
    stringLists.Store(std::move(list));
}

Json PoolManager::GetJsonData()
{
    if (jsonValues.empty())
    {
        return Json::Empty();
    }
    Json value = std::move(jsonValues.back());
    jsonValues.pop_back();
    return value;
}

void PoolManager::StoreJsonData(Json value)
{
    const bool isStored = std::any_of(jsonValues.begin(), jsonValues.end(),
                                      [&value](const Json& other) { return other.IsSame(value); });
    // Values of other kinds are dropped, as they are no use as a container to fill.
    const bool isContainer = value.IsObject() || value.IsArray() || value.GetKind() == Json::Kind::Empty;
    if (isContainer && !isStored)
    {
        value.Assign(Json::Empty());
        jsonValues.push_back(std::move(value));
    }
}

} // namespace Client
