#pragma once

#include "client/script/CoreBindLua.h"
#include "tests/support/PackedContent.h"

namespace Testing
{

/// The sample game, started as a player starts it. Without a server in the settings it is played alone.
class StartedGame : public PackedContent
{
protected:
    StartedGame();
    ~StartedGame() override;

    /// To the log-in panel. For `additions` see SampleContent.
    void Start(const std::string& additions = {});
    static void Run(const std::string& script);
    /// In real time, which some things that the game waits for live in.
    bool StepUntil(const std::function<bool()>& isSo);
    /// Whatever shows that word, wherever it stands on the screen.
    static void TapWord(const std::string& word);
    /// Begins to, for the first hero in a fight who has a skill for it.
    static void ChooseTarget();
    /// The tip or dialog lies on the screen.
    static bool IsShown(const std::string& panel);
};

} // namespace Testing
