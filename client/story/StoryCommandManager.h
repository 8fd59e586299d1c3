#pragma once

#include "client/story/StoryCommand.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Template;
}

namespace TavGamePlay
{
enum class BattleStates;
}

namespace Client
{

class StoryCharactersPool;
class StoryContainer;

/// Tells stories over the battle of the device: loads them, plays their steps one by one, by themselves or by
/// taps, and calls back once when a story has ended or was skipped, never when it was broken off.
///
/// Its children "Containers" and "StoryCharacters" hold the stories and the speakers.
class StoryCommandManager : public Engine::Component
{
public:
    using Callback = std::function<void()>;
    using Node = Engine::Node;

    static inline Engine::Ref<StoryCommandManager> Instance;

    Engine::Ref<Node> Panel;       // the parent of the story's panel
    Engine::Ref<Node> _scenePanel; // on while somebody on a portrait speaks
    std::vector<StoryCommand> CommandList;
    bool IsPlaying = false;

    void StoryPrepare(int ID);
    /// One that is begun while another plays is not told: its callback waits for the end of that one.
    void StoryBegin(int ID, Callback callBack);
    /// The rest is not read, but everything that it does to the battle is done.
    void StorySkip(Node& button);
    void ClickScreen(Node& touched);
    /// Breaks off.
    void StoryHideAndFinish();
    /// Lets go of all that stories have loaded, unless one plays.
    void DestoryStory();
    void ShowStoryDialog();
    void HideStoryDialog();
    void HideScenePanel();

    StoryCharactersPool* GetCharacters() const;

private:
    void OnCreated() override;
    void OnFrame() override;

    using Loaded = std::function<void(const Engine::Template*)>;
    void Load(const std::string& path, Loaded loaded);
    void LoadPanel(Callback arrived);
    void LoadContainer(int ID, Callback arrived);
    void InitStoryContainer(int ID);
    void ConfigStoryContainer(int ID, const StoryContainer& story);
    static void Suspend(bool isAside);

    void ExcuteCommand();
    void Advance();
    bool IsDelayOver() const;
    /// Ends what is told; the callback or the fight goes on last.
    void Finish();
    void Reset();
    void ResumeFight(TavGamePlay::BattleStates before);
    static void ShowBattleUI();

    Engine::Ref<StoryCharactersPool> characterPool;
    Engine::Ref<StoryPanel> storyPanel;
    std::vector<std::pair<int, Engine::Ref<StoryContainer>>> containers;
    Callback storyFinish;
    size_t index = 0; // of the present command
    double time = 0;  // when it ran
    bool isCanSkip = false;
    bool isExcute = false; // it has run
    bool isStarting = false;
    int play = 0;    // counts them: what comes late for an earlier one is dropped
    int release = 0; // counts those too
    TavGamePlay::BattleStates stateBefore{};
};

} // namespace Client
