#include "client/publisher/GameChannels.h"
#include "client/base/Language.h"
#include "client/base/Services.h"
#include "client/base/Settings.h"
#include "client/config/ClientBuildingConfigs.h"
#include "client/services/Audio.h"
#include "engine/core/Describe.h"

namespace LumoplayChannel
{

using Client::ClientBuildingConfigs;
using Client::Language;
using Client::Services;

std::string GameChannels::GetCurrentChannel()
{
    const std::string channel = Client::Settings::GetText("channel", ClientBuildingConfigs::GameChannel);
    return channel.empty() ? "lm_android" : channel;
}

void GameChannels::ConfigLanguage()
{
    const std::string channel = GetCurrentChannel();
    const bool isEnglish = channel == "orvani_na_ios" || channel == "orvani_na_android";
    Language::locale = Client::Settings::GetText("language", isEnglish ? "en_us" : "cn");
    Language::type = Language::locale.starts_with("cn") ? LanguageType::ZH_CN : LanguageType::EN_US;
    if (Services::audio)
    {
        Services::audio->ConfigActorSilenceState();
    }
}

} // namespace LumoplayChannel

DESCRIBE_ENUM(LumoplayChannel::LanguageType, ZH_CN, EN_US)

DESCRIBE(LumoplayChannel::GameChannels)
{
    StaticProperty("CurrentChannel", &Self::GetCurrentChannel);
    Static("ConfigLanguage", &Self::ConfigLanguage);
    Static("GameLanguageType", &Client::Language::type);
}
