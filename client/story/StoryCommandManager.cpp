/*
 * Plays a story as a list of commands laid over the battle. StoryBegin loads the panel, then the
 * story's container; InitStoryContainer and ConfigStoryContainer bind the taps, suspend the battle
 * and copy the commands into CommandList. From then on OnFrame and ClickScreen share index,
 * isExcute and time: a command runs, waits out its typing and Delay, and Advance moves on. Finish
 * and the break-off in StoryHideAndFinish both go through Reset, which raises play so that late
 * loads and running loops see that their story is gone. Containers and panel stay loaded until
 * DestoryStory.
 */
#include "client/story/StoryCommandManager.h"
#include "client/assets/AssetLoader.h"
#include "client/base/Services.h"
#include "client/battle/Battle.h"
#include "client/battle/BattleCourse.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/ClientBattleManager.h"
#include "client/heroes/BattleTerms.h"
#include "client/hud/BattleMainUI.h"
#include "client/records/LevelRecords.h"
#include "client/records/StaticConfigManager.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "client/script/Parts.h"
#include "client/story/StoryCharactersPool.h"
#include "client/story/StoryContainer.h"
#include "client/story/StoryPanel.h"
#include "client/ui/panels/UIManager.h"
#include "engine/audio/AudioClip.h"
#include "engine/core/Describe.h"
#include "engine/core/Guard.h"
#include "engine/core/Text.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Template.h"
#include "engine/scene/Time.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

using Engine::Ref;
using TavGamePlay::BattleCourse;
using TavGamePlay::BattlePhase;
using TavGamePlay::BattleStates;
using TavRender::LumoplayRenderMasterControlAgent;

namespace
{

constexpr const char* PanelPath = "TavPrefabs/UI/Windows/Story/StoryPanel.prefab";
constexpr const char* Waiting = "story"; // who waits, for the loading circle

BattleMainUI* FindBattleUI()
{
    return BattleMainUI::current.Get();
}

/// Null, with the reason logged, for a story that no table has.
std::shared_ptr<const StoryItem> FindStory(int id)
{
    std::shared_ptr<const StoryItem> item;
    Engine::Guard(Engine::Concat("story ", id),
                  [&] { item = StaticConfigManager::GetInstance().GetStoryItemByItemID(id); });
    return item;
}

void SwitchOff(const Ref<Engine::Node>& node)
{
    if (node)
    {
        node->SetActive(false);
    }
}

} // namespace

void StoryCommandManager::OnCreated()
{
    Instance = this;
    Node* const characters = GetNode().FindChild("StoryCharacters");
    characterPool = characters != nullptr ? characters->Get<StoryCharactersPool>() : nullptr;
}

StoryCharactersPool* StoryCommandManager::GetCharacters() const
{
    return characterPool.Get();
}

// Loading.

void StoryCommandManager::Load(const std::string& path, Loaded loaded)
{
    // Holds the manager by Ref, as it may be gone when the asset arrives. A DestoryStory in
    // between has raised release, and the asset is then dropped without calling back.
    const auto arrived = [self = Ref(*this), number = release,
                          loaded = std::move(loaded)](const std::shared_ptr<Engine::Asset>& asset)
    {
        if (self && self->release == number)
        {
            // Null when the asset is null or of another kind; the callback still runs, so whoever
            // waits goes on without it.
            loaded(dynamic_cast<const Engine::Template*>(asset.get()));
        }
    };
    AssetLoader::LoadAssetAsync(path, arrived);
}

void StoryCommandManager::LoadPanel(Callback arrived)
{
    if (storyPanel)
    {
        arrived();
        return;
    }
    const auto make = [this, arrived = std::move(arrived)](const Engine::Template* source)
    {
        // StoryPrepare and StoryBegin may both have asked for the panel before it came; the second
        // arrival must not build another.
        if (!storyPanel && source != nullptr)
        {
            storyPanel = source->InstantiateInactive(Panel.Get()).Get<StoryPanel>();
        }
        arrived();
    };
    Load(PanelPath, make);
}

void StoryCommandManager::LoadContainer(int ID, Callback arrived)
{
    // No item means either that the container is there already or that no table has the story.
    // Both call back at once, and InitStoryContainer tells them apart by looking in containers
    // again.
    const auto item = FindKey(containers, ID) == nullptr ? FindStory(ID) : nullptr;
    if (!item)
    {
        arrived();
        return;
    }
    const auto make = [this, ID, arrived = std::move(arrived)](const Engine::Template* source)
    {
        if (FindKey(containers, ID) == nullptr && source != nullptr)
        {
            auto* const story = source->Instantiate(GetNode().FindChild("Containers")).Get<StoryContainer>();
            if (story != nullptr)
            {
                containers.emplace_back(ID, story);
                if (characterPool)
                {
                    characterPool->InitCharacters(story->StoryCommandList);
                }
            }
        }
        arrived();
    };
    Load(item->ModelURL, make);
}

void StoryCommandManager::StoryPrepare(int ID)
{
    LoadPanel([] {});
    LoadContainer(ID, [] {});
}

// Beginning.

void StoryCommandManager::StoryBegin(int ID, Callback callBack)
{
    if (IsPlaying || isStarting)
    {
        if (callBack) // a story that nobody waits for takes nobody's callback away
        {
            storyFinish = std::move(callBack);
        }
        return;
    }
    storyFinish = std::move(callBack);
    isStarting = true;
    stateBefore = {};
    LumoplayRenderMasterControlAgent::ToggleOSDLayer(true);
    if (_scenePanel)
    {
        _scenePanel->SetActive(true);
    }
    // Comes before LoadPanel: with everything loaded the whole start runs inside that call, and a
    // circle shown afterwards would stay.
    UIManager::ShowPanelLoadingCircle(false, Waiting);
    // Raises play and remembers it. The number is checked after both loads, since
    // StoryHideAndFinish may break the start off during either; a later start has a higher number
    // and is not mixed up with this one.
    const auto goOn = [this, ID, number = ++play]
    {
        if (number != play)
        {
            return;
        }
        LoadContainer(ID,
                      [this, ID, number]
                      {
                          if (number == play)
                          {
                              InitStoryContainer(ID);
                          }
                      });
    };
    LoadPanel(goOn);
}

void StoryCommandManager::InitStoryContainer(int ID)
{
    UIManager::HidePanelLoadingCircle(Waiting);
    const auto* const story = FindKey(containers, ID);
    if (story == nullptr || !*story)
    {
        Finish(); // a battle without its story is better than none
        return;
    }
    if (!storyPanel)
    {
        // Set up all the same, so that StorySkip has a list to work off and the commands that
        // change the battle still run.
        ConfigStoryContainer(ID, **story);
        StorySkip(GetNode()); // nobody can read it
        return;
    }
    const auto listen = [](auto&& widget) -> Engine::EventListener&
    { return Engine::EventListener::Get(*widget); };
    listen(&storyPanel->Mask->GetNode()).onClick.Set<&StoryCommandManager::ClickScreen>(*this);
    listen(storyPanel->NextButton.Get()).onClick.Set<&StoryCommandManager::ClickScreen>(*this);
    listen(storyPanel->SkipButton.Get()).onClick.Set<&StoryCommandManager::StorySkip>(*this);
    storyPanel->Mask->GetNode().SetActive(!(*story)->IsAsideStory); // the fight goes on below one
    // On before the set-up: an empty list ends the story inside ConfigStoryContainer, and Reset
    // has to be the last to switch the panel.
    storyPanel->GetNode().SetActive(true);
    ConfigStoryContainer(ID, **story);
}

void StoryCommandManager::ConfigStoryContainer(int ID, const StoryContainer& story)
{
    const auto item = FindStory(ID);
    isCanSkip = item && item->IsCanSkip == 1;
    isStarting = false;
    if (Services::battle && !story.IsAsideStory)
    {
        // Read before Suspend pauses the battle, as this is the state that ResumeFight goes back
        // to.
        stateBefore = BattlePhase::Of(*Services::battle).GetState();
    }
    Suspend(story.IsAsideStory);
    CommandList = story.StoryCommandList;
    for (StoryCommand& command : CommandList)
    {
        command.IsExcuted = false;
    }
    IsPlaying = true;
    if (CommandList.empty())
    {
        Finish();
    }
}

// An aside story only hides the goals, as the fight goes on. Any other pauses the battle, or calls
// TerminateBattleByPlot for type None, and makes the battle UI transparent without switching it
// off. ShowBattleUI undoes both kinds of hiding.
void StoryCommandManager::Suspend(bool isAside)
{
    BattleMainUI* const ui = FindBattleUI();
    if (isAside)
    {
        if (ui != nullptr)
        {
            ui->goals.Hide();
        }
        return;
    }
    if (Services::clientBattleManager)
    {
        if (BattleTerms::Get().type != TavGamePlay::BattleTypes::None)
        {
            BattleCourse::Of(*Services::battle).Pause();
        }
        else
        {
            Services::clientBattleManager->TerminateBattleByPlot();
        }
    }
    if (auto* const area = ui != nullptr ? ui->Get<Engine::Area>() : nullptr)
    {
        area->SetAlpha(0);
    }
}

// Step by step.

void StoryCommandManager::ExcuteCommand()
{
    // Set before Execute, which may end the story: Reset clears it then, and setting it afterwards
    // would keep the next story's first command from running. Callers make sure that the panel
    // exists and index is in range.
    isExcute = true;
    time = Engine::Time::Now();
    storyPanel->SetCanSkip(isCanSkip);
    CommandList[index].IsExcuted = true;
    StoryCommand command = CommandList[index]; // it may end its own story, and the list with it
    command.Panel = storyPanel;
    command.Execute();
}

// Only makes the next command current; it runs on a later frame if IsAuto, otherwise on a tap.
void StoryCommandManager::Advance()
{
    if (!CommandList.empty())
    {
        ++index;
        isExcute = false;
    }
}

// Strictly more than Delay: with a Delay of 2 and a command run at 10, it is not over at 12 but is
// at 12.1. Needs index in range.
bool StoryCommandManager::IsDelayOver() const
{
    return Engine::Time::Now() - time > CommandList[index].Delay;
}

void StoryCommandManager::OnFrame()
{
    if (CommandList.empty())
    {
        return;
    }
    if (!storyPanel)
    {
        StorySkip(GetNode()); // somebody has cleared the screen
        return;
    }
    if (storyPanel->IsTyping())
    {
        return;
    }
    // All commands have run. A closing Dialog or GuideDialog stays until a tap lets ClickScreen
    // finish; anything else ends by itself.
    if (index >= CommandList.size())
    {
        const StoryCommandType last = CommandList.back().Type;
        if (last != StoryCommandType::Dialog && last != StoryCommandType::GuideDialog)
        {
            Finish();
        }
        return;
    }
    // The first command does not wait for a tap. With three commands of which only the third
    // IsAuto, the first runs at once, the second on a tap, the third by itself.
    const bool runsByItself = CommandList[index].IsAuto || index == 0;
    const int number = play;
    if (!isExcute && runsByItself)
    {
        ExcuteCommand();
    }
    // The command may have ended its story and even begun another; then nothing may be advanced,
    // and index may point past an emptied list.
    if (number == play && isExcute && IsDelayOver())
    {
        Advance();
    }
}

// A tap on a line being typed only completes it. Otherwise it runs the waiting command or, after
// the last one, ends the story; while a command that has run is still within its Delay, the tap
// does nothing.
void StoryCommandManager::ClickScreen(Node&)
{
    if (!IsPlaying || CommandList.empty() || !storyPanel)
    {
        return;
    }
    if (storyPanel->IsTyping())
    {
        storyPanel->FinishTyping();
        return;
    }
    if (index >= CommandList.size())
    {
        Finish();
        return;
    }
    const int number = play;
    if (!isExcute)
    {
        ExcuteCommand();
    }
    if (number == play && isExcute && IsDelayOver())
    {
        Advance();
    }
}

// Endings.

void StoryCommandManager::StorySkip(Node&)
{
    if (containers.empty() || CommandList.empty())
    {
        return;
    }
    const int number = play;
    // A copy, because a command may end the story and clear CommandList during the loop.
    const std::vector<StoryCommand> left = CommandList;
    for (size_t i = 0; i < left.size(); ++i)
    {
        StoryCommand command = left[i];
        // With Dialog, Create, GuideDialog and StartCheckPointBattle in the list and the first
        // already run, just the second and the fourth are carried out.
        if (command.IsExcuted || command.Type == StoryCommandType::Dialog ||
            command.Type == StoryCommandType::GuideDialog)
        {
            continue;
        }
        CommandList[i].IsExcuted = true;
        command.Panel = storyPanel;
        Engine::Guard("story command", [&] { command.Execute(); });
        if (number != play)
        {
            return; // it has broken off its own story
        }
    }
    Finish();
}

void StoryCommandManager::Finish()
{
    // Both are taken out before the callback, which may begin the next story and write them anew.
    // It comes after Reset because StoryBegin turns a new story away while IsPlaying or isStarting
    // is set.
    const BattleStates before = stateBefore;
    const Callback finished = std::exchange(storyFinish, nullptr);
    Reset();
    if (finished)
    {
        finished();
    }
    else
    {
        ResumeFight(before);
    }
}

void StoryCommandManager::StoryHideAndFinish()
{
    if (IsPlaying || isStarting)
    {
        // Dropped uncalled, and ResumeFight is not called either: whoever breaks off has to see to
        // the battle.
        storyFinish = nullptr;
        Reset();
    }
}

void StoryCommandManager::Reset()
{
    ++play;
    if (std::exchange(isStarting, false))
    {
        UIManager::HidePanelLoadingCircle(Waiting);
    }
    CommandList.clear();
    IsPlaying = false;
    isExcute = false;
    index = 0;
    ShowBattleUI();
    HideStoryDialog();
    if (storyPanel)
    {
        storyPanel->DeleteLabelText();
        storyPanel->GetNode().SetActive(false);
    }
    LumoplayRenderMasterControlAgent::ToggleOSDLayer(false);
}

void StoryCommandManager::ShowBattleUI()
{
    if (BattleMainUI* const ui = FindBattleUI())
    {
        if (auto* const area = ui->Get<Engine::Area>())
        {
            area->SetAlpha(1);
        }
        ui->goals.Show();
    }
}

/// After a story that a buff has begun: nobody else knows that the fight stands still.
void StoryCommandManager::ResumeFight(BattleStates before)
{
    const auto& client = Services::clientBattleManager;
    if (!client || BattleTerms::Get().type == TavGamePlay::BattleTypes::None ||
        before == BattleStates::StoryMode) // then somebody else still speaks, and goes on later
    {
        return;
    }
    client->SetStratagemResumeMove();
    BattleCourse::Of(*Services::battle).GoOn(before);
}

void StoryCommandManager::DestoryStory()
{
    // Raising release during a start would drop its loads, and its callback would never come.
    if (IsPlaying || isStarting)
    {
        return;
    }
    // Loads still under way from StoryPrepare are dropped on arrival; otherwise they would fill
    // containers again after the clearing.
    ++release;
    if (characterPool)
    {
        characterPool->DestroyCharacters();
    }
    for (const auto& [id, story] : std::exchange(containers, {}))
    {
        if (story)
        {
            story->GetNode().Destroy();
        }
    }
    HideScenePanel(); // a script may have shown it
    if (storyPanel)
    {
        storyPanel->GetNode().Destroy();
    }
}

// What is seen.

void StoryCommandManager::ShowStoryDialog()
{
    if (_scenePanel)
    {
        _scenePanel->SetActive(true);
    }
    if (storyPanel)
    {
        storyPanel->GetNode().SetActive(true);
    }
}

// The panel's own node stays on, as a HideStroyDialog step comes here in mid-story; Reset switches
// it off itself.
void StoryCommandManager::HideStoryDialog()
{
    HideScenePanel();
    if (characterPool)
    {
        characterPool->HideCharacters();
    }
    if (storyPanel)
    {
        storyPanel->HideAll();
    }
}

void StoryCommandManager::HideScenePanel()
{
    SwitchOff(_scenePanel);
}

} // namespace Client

DESCRIBE(Client::StoryCommandManager, Engine::Component)
{
    Static("Instance", &Self::Instance);
    Field("Panel", &Self::Panel);
    Field("_scenePanel", &Self::_scenePanel);
    KEPT_LIST("CommandList", CommandList);
    KEPT("IsPlaying", IsPlaying);
    Method("StoryPrepare", &Self::StoryPrepare);
    Method("StoryBegin", &Self::StoryBegin);
    Method("StorySkip", &Self::StorySkip);
    Method("ClickScreen", &Self::ClickScreen);
    Method("StoryHideAndFinish", &Self::StoryHideAndFinish);
    Method("DestoryStory", &Self::DestoryStory);
    Method("ShowStoryDialog", &Self::ShowStoryDialog);
    Method("HideStoryDialog", &Self::HideStoryDialog);
    Method("HideScenePanel", &Self::HideScenePanel);
}
