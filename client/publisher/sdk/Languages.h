#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Routine.h"

namespace GameOrvani
{

class OrvaniSDK;
class StartUpRequests;

/// In which language the publisher speaks to the player, and his texts in it. Either the game has chosen it,
/// or the player does on a page.
class Languages : public Engine::Object
{
public:
    Languages(OrvaniSDK& sdk, StartUpRequests& startUp) : sdk(sdk), startUp(startUp) {}

    Engine::Event<const std::string&> OnChangeLanguage;
    Engine::Event<> OnResourceLanguage;

    void SetLanguage(const std::string& a_lang, bool needCallback);
    void ShowLanguageSelect();
    /// The player has, on the page of languages.
    void Choose(const std::string& code);
    /// Asks which of the publisher's languages is nearest to the game's, or to the phone's.
    Engine::RoutineHandle Check(bool needCallback);
    Engine::RoutineHandle FetchTexts(bool needCallback);

private:
    Engine::Routine GetLanguageInfoFromServer(bool needCallback);
    Engine::Routine GetLanguageResourceFromServer(bool needCallback);

    OrvaniSDK& sdk;
    StartUpRequests& startUp;
    bool needInfoAfterChangeLanguage = false; // the start waits for the choice
};

} // namespace GameOrvani
