/*
 * Gathers static helpers from many classes under the single script name Client::CtrlUtilities. The
 * struct is empty and only carries the description; the work is done by functions of other
 * classes, by the local functions in the unnamed namespace, and by two small lambdas at the end.
 * None of the local functions keeps state between calls, apart from a constant name table. Script
 * names are plain strings, so renaming a C++ function leaves scripts untouched, while changing a
 * string breaks the scripts that use it.
 */
#include "client/actors/Actor.h"
#include "client/assets/PoolManager.h"
#include "client/base/GroundPlane.h"
#include "client/base/IllegalCharacterFilter.h"
#include "client/base/Numbers.h"
#include "client/config/NumberTexts.h"
#include "client/records/AppearanceCode.h"
#include "client/render/looks/ParticleScaler.h"
#include "client/ui/labels/QualityLooks.h"
#include "engine/animation/Animator.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Text.h"
#include "engine/graphics/Texture2D.h"
#include "engine/io/Files.h"

namespace Client
{

/// Scripts know the small helpers of many subjects by this one name; the last of them are theirs alone.
struct CtrlUtilities
{
};

namespace
{

using Engine::Vector3;

// Draws a direction and a distance separately and adds them to the centre. The offset has a y of
// 0, so the result stays at the height of the centre.
Vector3 GenerateRandomPositionInCircle(Vector3 centre, float radius)
{
    const float angle = Engine::Random::Value() * 2 * Engine::Pi;
    // The area within a distance grows with its square, so a plain draw would crowd the points
    // round the centre. With the root, a draw of 0.25 gives half the radius, and the inner half of
    // the radius, which holds a quarter of the area, gets a quarter of the points.
    const float distance = radius * std::sqrt(Engine::Random::Value()); // even over the area
    return centre + Vector3(std::cos(angle), 0, std::sin(angle)) * distance;
}

void RemoveJsonDataByKey(Engine::Json data, std::string_view key)
{
    data.Remove(key);
}

// Searches the clips of the animator's controller by exact name and returns the length of the
// first match. A null animator, one without a controller and an unknown clip name all give 0, so a
// caller cannot tell these cases from a clip of no length.
float GetClipLength(const Engine::Animator* animator, std::string_view clip)
{
    if (animator != nullptr && animator->HasController())
    {
        for (const auto& found : animator->GetController()->GetClips())
        {
            // Empty entries in the clip list are passed over before the name is read.
            if (found && found->GetName() == clip)
            {
                return static_cast<float>(found->GetLength());
            }
        }
    }
    return 0;
}

// Counts UTF-16 units, not bytes or visible characters: a three-byte Chinese character counts 1,
// and an emoji beyond the basic plane counts 2. The count comes back as a float.
float GetStringLength(std::string_view text)
{
    return static_cast<float>(Engine::Utf16Length(text));
}

// Returns the raw content of the file as a string of bytes. A failed read throws with the path in
// the message, so an empty result means an empty file.
std::string ReadTexture(const std::filesystem::path& path)
{
    Engine::Log::Info(Engine::Concat(" @ ! the texture path is + !!    ", path.string()));
    auto bytes = Engine::Files::Read(path);
    if (!bytes)
    {
        throw std::runtime_error(Engine::Concat("cannot read ", path.string()));
    }
    // The move takes the bytes out of the result object; returning *bytes alone would copy the
    // whole file.
    return std::move(*bytes);
}

Engine::Held<Engine::Texture2D> GetTextureByByteStream(std::string_view data)
{
    return Engine::Texture2D::FromImage("bytes", data);
}

// Turns a numeric device type into its name, and falls back to the number as text: 11 gives
// "OpenGLES3", while 5 is not in the table and gives "5".
std::string GetGraphicsDeviceTypeKey(int value)
{
    // Built once, at the first call, and only read afterwards.
    static const std::map<int, const char*> names = {{4, "Null"},   {8, "OpenGLES2"},   {11, "OpenGLES3"},
                                                     {16, "Metal"}, {17, "OpenGLCore"}, {21, "Vulkan"}};
    const auto found = names.find(value);
    return found == names.end() ? Engine::ToText(value) : found->second;
}

std::string SameText(std::string text)
{
    return text;
}

} // namespace

} // namespace Client

DESCRIBE(Client::CtrlUtilities)
{
    using namespace Client;
    Constant("WHITE", QualityLooks::WHITE);
    Constant("GREEN", QualityLooks::GREEN);
    Constant("BLUE", QualityLooks::BLUE);
    Constant("PURPLE", QualityLooks::PURPLE);
    Constant("ORANGE", QualityLooks::ORANGE);
    Static("DistanceForXZ", &GroundPlane::DistanceForXZ);
    Static("LookRotationForXZ", &GroundPlane::LookRotationForXZ);
    Static("AngleForXZ", &GroundPlane::AngleForXZ);
    Static("CrossForXZ", &GroundPlane::CrossForXZ);
    Static("GenerateRandomPositionInCircle", &GenerateRandomPositionInCircle);
    Static("FormatFloat", &Numbers::FormatFloat);
    Static("FormatFloatByRoundMode", &Numbers::FormatFloatByRoundMode);
    Static("FormatAttributesValue", &Numbers::FormatAttributesValue);
    Static("ConvertFloatArrayToIntArray", &Numbers::ConvertFloatArrayToIntArray);
    Static("RandomPOM1", &Numbers::RandomPOM1);
    Static("RemoveJsonDataByKey", &RemoveJsonDataByKey);
    Static("ConvertJsondataToFloat", &Numbers::ConvertJsondataToFloat);
    Static("ConvertJsondataToDouble", &Numbers::ConvertJsondataToDouble);
    Static("GetBorderBoxColor", &QualityLooks::GetBorderBoxColor);
    Static("GetHeroBorder", &QualityLooks::GetHeroBorder);
    Static("GetNameColor", &QualityLooks::GetNameColor);
    Static("GetBorderBG", &QualityLooks::GetBorderBG);
    Static("GetHeroNameColor", &QualityLooks::GetHeroNameColor);
    Static("GetNameQuality", &QualityLooks::GetNameQuality);
    Static("GetEquipMaterialColor", &QualityLooks::GetEquipMaterialColor);
    Static("GetParticleFxScale", &ParticleScaler::GetParticleFxScale);
    Static("ChangeObjectScale", &ParticleScaler::ChangeObjectScale);
    Static("PlayDispappearedEffect", &PoolManager::PlayDispappearedEffect);
    Static("GetClipLength", &GetClipLength);
    Static("GetColorIdWithCode", &AppearanceCode::GetColorIdWithCode);
    Static("GetSpecialEffectIdWithCode", &AppearanceCode::GetSpecialEffectIdWithCode);
    Static("FormatDurationToMinute", &NumberTexts::FormatDurationToMinute);
    Static("FormatDurationToMinuteWithLanguage", &NumberTexts::FormatDurationToMinuteWithLanguage);
    Static("FormatDiscount", &NumberTexts::FormatDiscount);
    Static("FormatNumber", &NumberTexts::FormatNumber);
    Static("GetStringLength", &GetStringLength);
    Static("ContainsEmoji", &IllegalCharacterFilter::ContainsEmoji);
    Static("ReadTexture", &ReadTexture);
    Static("GetTextureByByteStream", &GetTextureByByteStream);
    Static("GetGraphicsDeviceTypeKey", &GetGraphicsDeviceTypeKey);
    // Text and byte arrays are both std::string on this side, so the conversion in either
    // direction hands the same bytes back.
    Static("ByteArrayToString", &SameText);
    Static("StringToByteArray", &SameText);
    // The plus sign turns the lambda into an ordinary function pointer, the same kind of argument
    // that the named functions above supply.
    Static(
        "ISSupportedAR", +[] { return false; });
    // Both actors are taken by reference, so the call needs two existing actors.
    Static(
        "DistanceForActors", +[](const TavGamePlay::Actor& attacker, const TavGamePlay::Actor& target)
                             { return attacker.DistanceTo(target); });
}
