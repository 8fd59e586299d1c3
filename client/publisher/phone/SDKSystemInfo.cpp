/*
 * Asks Android through the bridge for its version, language, advertising identifier and whether an
 * app is there. A failed question ends in a log line and a fallback value instead of an exception
 * for the caller. Language and identifier are kept in static fields until Forget; the version and
 * the apps are asked for anew each time.
 */
#include "client/publisher/phone/SDKSystemInfo.h"
#include "client/publisher/phone/LogPlugin.h"
#include "engine/core/Text.h"
#include "engine/device/AndroidBridge.h"

namespace GameOrvani
{

using Engine::AndroidBridge;
using Engine::Concat;
using Engine::Value;

std::optional<int> SDKSystemInfo::GetApiLevel()
{
    try
    {
        const int level = AndroidBridge::Get().ReadStatic("android/os/Build$VERSION", "SDK_INT").AsInt();
        LogPlugin::log(Concat("ConfirmAndroidVersion : API Level = ", level));
        return level;
    }
    catch (const std::exception& error)
    {
        LogPlugin::log(Concat("ConfirmAndroidVersion : ", error.what()));
        return std::nullopt;
    }
}

const SDKSystemInfo::Locale& SDKSystemInfo::GetLocale()
{
    // Both parts are needed: while the country is empty, the phone is asked again at each call.
    if (!locale.language.empty() && !locale.country.empty())
    {
        return locale;
    }
    try
    {
        auto& android = AndroidBridge::Get();
        // Level 23 takes the single Locale, 24 the first of the list. A level that can't be read
        // counts as 0 and takes the older way, which needs no newer class.
        const bool hasList = GetApiLevel().value_or(0) >= ANDROID_VER_N;
        const Value first =
            hasList ? android.CallOn(android.CallStatic("android.os.LocaleList", "getDefault", {}), "get",
                                     {Engine::ToValue(0)})
                    : android.CallStatic("java.util.Locale", "getDefault", {});
        locale = {android.CallOn(first, "getLanguage", {}).AsText(),
                  android.CallOn(first, "getCountry", {}).AsText()};
        if (locale.language == "zh")
        {
            locale.language += "-" + locale.country;
        }
    }
    catch (const std::exception& error)
    {
        LogPlugin::log(Concat("the phone's language: ", error.what()));
    }
    return locale;
}

std::string SDKSystemInfo::RDID()
{
    if (!rdid.empty())
    {
        return rdid;
    }
    LogPlugin::log("ToGet rdid");
    try
    {
        auto& android = AndroidBridge::Get();
        const Value info = android.CallStatic("com.google.android.gms.ads.identifier.AdvertisingIdClient",
                                              "getAdvertisingIdInfo", {android.GetActivity()});
        rdid = android.CallOn(info, "getId", {}).AsText();
        LogPlugin::log("Getrdid : ");
    }
    catch (const std::exception& error)
    {
        LogPlugin::log(Concat("Getrdid exception : ", error.what()));
        // Kept like a real identifier, so after a failure the phone isn't asked again until
        // Forget.
        rdid = std::string("0");
    }
    return rdid;
}

bool SDKSystemInfo::IsAppInstalled(const std::string& bundleID, const std::string&)
{
    try
    {
        auto& android = AndroidBridge::Get();
        const Value packages = android.Call("getPackageManager", {});
        // Android gives no intent for a package that is absent, nor for one without an activity to
        // launch, so both count as not installed.
        return !android.CallOn(packages, "getLaunchIntentForPackage", {Engine::ToValue(bundleID)})
                    .IsNothing();
    }
    catch (const std::exception& error)
    {
        LogPlugin::log(Concat("exception", error.what()));
        return false;
    }
}

void SDKSystemInfo::Forget()
{
    locale = {};
    rdid.clear();
}

} // namespace GameOrvani
