/*
 * Queues scene changes and carries them out at one point, in Apply. Load queues a bare name whose
 * text is read only when its turn comes; LoadAsync reads first and queues the change once its tree
 * is there. Apply takes the first change that may go ahead, destroys the roots that are not kept,
 * enters the new nodes, finishes the operation and then raises Loaded. No lock guards the queue,
 * so whatever touches it must run on one thread.
 */
#include "engine/scene/Scenes.h"
#include "engine/core/Background.h"
#include "engine/core/Describe.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/scene/TemplateBuilder.h"

namespace Engine
{

namespace
{

struct Change
{
    std::string name;
    std::shared_ptr<AsyncOperation> operation; // none: the scene is still to be read, and takes over at once
    std::optional<Json> tree;
};

struct SceneState
{
    std::string activeName;
    std::deque<std::shared_ptr<Change>> changes;
    Event<const std::string&> loaded;
};
SceneState& GetState()
{
    static SceneState state;
    return state;
}
Scenes::Source& GetSource()
{
    static Scenes::Source source;
    return source;
}

Scenes::Reader Find(const std::string& name)
{
    return GetSource() ? GetSource()(name) : nullptr;
}

std::optional<Json> Read(const Scenes::Reader& read, const std::string& name)
{
    std::string reason = "there is no such scene";
    const auto tree = read ? Json::Parse(read(), &reason) : std::nullopt;
    if (!tree || !(*tree)["nodes"].IsArray())
    {
        Log::Error(Concat("scene ", name, ": ", tree ? "it has no nodes" : reason));
        return std::nullopt;
    }
    return tree;
}

} // namespace

void Scenes::Load(std::string_view name)
{
    auto& changes = GetState().changes;
    // Compares the last entry only: A, A queues one change, while A, B, A stays three because B
    // has to come between.
    if (!changes.empty() && changes.back()->operation == nullptr && changes.back()->name == name)
    {
        return; // it comes with the next frame anyway, and its bundle may go then
    }
    changes.push_back(std::make_shared<Change>(Change{std::string(name), nullptr, std::nullopt}));
}

std::shared_ptr<AsyncOperation> Scenes::LoadAsync(std::string_view name)
{
    const auto change =
        std::make_shared<Change>(Change{std::string(name), std::make_shared<AsyncOperation>(), std::nullopt});
    // The reader is looked up here, before the work is handed over, so the background part calls
    // the reader but not the source.
    Background::Run([change, read = Find(change->name)] { change->tree = Read(read, change->name); },
                    [change]
                    {
                        if (change->tree)
                        {
                            change->operation->SetProgress(0.9f);
                            GetState().changes.push_back(change);
                        }
                        else
                        {
                            // Whoever waits for the operation must see it end, though no change is
                            // queued and the old scene stays.
                            change->operation->Finish();
                        }
                    });
    return change->operation;
}

const std::string& Scenes::GetActiveName()
{
    return GetState().activeName;
}

Event<const std::string&>& Scenes::Loaded()
{
    return GetState().loaded;
}

void Scenes::SetSource(Source source)
{
    GetSource() = std::move(source);
}

void Scenes::Reset()
{
    // The source outlives this, as it is kept apart from the state.
    GetState() = {};
}

void Scenes::Apply()
{
    SceneState& state = GetState();
    const auto mayTakeOver = [](const std::shared_ptr<Change>& change)
    { return change->operation == nullptr || change->operation->allowActivation; };
    // A count of one means that the change alone still holds the operation: nobody can set
    // allowActivation any more, and it would wait here forever.
    std::erase_if(state.changes, [&](const std::shared_ptr<Change>& change)
                  { return !mayTakeOver(change) && change->operation.use_count() == 1; });
    for (;;)
    {
        // Searched anew each round, since handlers of Loaded may queue further changes. A change
        // that still waits is passed over, so a later one can overtake it.
        const auto next = std::find_if(state.changes.begin(), state.changes.end(), mayTakeOver);
        if (next == state.changes.end())
        {
            return;
        }
        const auto change = *next;
        state.changes.erase(next);
        if (change->operation == nullptr)
        {
            // A scene that cannot be read is dropped before any root is destroyed, so the old one
            // goes on.
            change->tree = Read(Find(change->name), change->name);
            if (!change->tree)
            {
                continue;
            }
        }
        for (Node* root : Node::Roots())
        {
            if (!root->isKept)
            {
                root->Destroy();
            }
        }
        state.activeName = change->name;
        TemplateBuilder::Enter(TemplateBuilder("scene " + change->name).BuildAll((*change->tree)["nodes"]),
                               nullptr);
        if (change->operation != nullptr)
        {
            change->operation->Finish();
        }
        state.loaded.CallEach("scene loaded", state.activeName);
    }
}

} // namespace Engine

DESCRIBE(Engine::Scenes)
{
    Static(
        "Load", +[](const std::string& name) { Self::Load(name); });
    StaticProperty("activeName", &Self::GetActiveName);
}
