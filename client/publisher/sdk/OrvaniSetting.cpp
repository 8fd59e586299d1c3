/*
 * Puts the publisher's setting together from two sources: the keys from the settings file,
 * everything else from a JSON resource. The keys are read first, so they are filled in even when
 * Load() returns early without the resource.
 */
#include "client/publisher/sdk/OrvaniSetting.h"
#include "client/base/Settings.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/io/Resources.h"
#include "engine/io/TextAsset.h"

namespace GameOrvani
{

using Engine::Json;

namespace
{

std::vector<std::string> ReadTexts(const Json& list)
{
    std::vector<std::string> texts;
    for (const Json& item : list.Items())
    {
        texts.push_back(item.ToText());
    }
    return texts;
}

} // namespace

OrvaniSetting OrvaniSetting::Load()
{
    OrvaniSetting setting;
    setting.AES_KEY = Client::Settings::GetText("publisher.AES_KEY");
    setting.AES_IV = Client::Settings::GetText("publisher.AES_IV");
    setting.MD5_KEY = Client::Settings::GetText("publisher.MD5_KEY");

    const auto asset = Engine::Resources::Load<Engine::TextAsset>("OrvaniSDK/Setting");
    // A missing resource and a text that can't be parsed both end as null, so the one check below
    // covers them.
    const Json json = asset ? Json::Parse(asset->GetText()).value_or(nullptr) : nullptr;
    if (!json.IsObject())
    {
        Engine::Log::Error("Orvani SDK setting is null");
        return setting;
    }
    // An absent key means true, like the default in the struct; a key that is there must hold a
    // JSON true, so null turns it off.
    setting.USE_MR_LANGUAGE = !json.Has("USE_MR_LANGUAGE") || json["USE_MR_LANGUAGE"] == Json(true);
    setting.productName = json["productName"].ToText();
    setting.icon = json["icon"].ToText();
    setting.bundleIdentifier = json["bundleIdentifier"].ToText();
    setting.bundleVersion = json["bundleVersion"].ToText();
    setting.packageVersion = json["packageVersion"].ToText();
    setting.gameCurreny = ReadTexts(json["gameCurreny"]);
    setting.itemType = ReadTexts(json["itemType"]);
    return setting;
}

} // namespace GameOrvani
