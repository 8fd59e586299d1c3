/*
 * Collects static helpers for geometry on the ground plane, rounding, colours and frames by
 * quality, effects, and texts for times, discounts and amounts. Decimals are cut or rounded
 * through Scaled(). Quality numbers count from 1 and go through FromOne(), which throws when out
 * of range, or QualityOrWhite(), which falls back to white. The block at the end registers
 * functions and colours by name, so a function renamed or removed here must be changed there too.
 */
#include "client/base/CtrlUtilities.h"
#include "client/actors/Actor.h"
#include "client/assets/PoolManager.h"
#include "client/config/DescriptionFormatter.h"
#include "client/publisher/GameChannels.h"
#include "client/render/looks/ParticleScaler.h"
#include "engine/animation/Animator.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/graphics/Texture2D.h"
#include "engine/io/Files.h"
#include "engine/scene/Node.h"

namespace Client
{

using Engine::Vector3;
using LumoplayChannel::GameChannels;

namespace
{

constexpr std::array<float, 7> PowersOfTen = {1, 10, 100, 1000, 10000, 100000, 1000000};
// In the same order as NameColors, and indexed by Quality::tier, from white at 0 to orange at 4;
// the three must change together.
constexpr std::array<const char*, 5> ItemFrames = {"white", "green", "blue", "purple", "orange"};
constexpr std::array NameColors = {CtrlUtilities::WHITE, CtrlUtilities::GREEN, CtrlUtilities::BLUE,
                                   CtrlUtilities::PURPLE, CtrlUtilities::ORANGE};

struct Quality
{
    const char* frame;
    size_t tier; // white to orange
    const char* suffix;
};
// Numbered from 1 by the callers: 1 is hero_white, and 9 is hero_purple2 with tier 3 and suffix
// "+2".
constexpr std::array<Quality, 14> Qualities = {{{"hero_white", 0, ""},
                                                {"hero_green", 1, ""},
                                                {"hero_green1", 1, "+1"},
                                                {"hero_blue", 2, ""},
                                                {"hero_blue1", 2, "+1"},
                                                {"hero_blue2", 2, "+2"},
                                                {"hero_purple", 3, ""},
                                                {"hero_purple1", 3, "+1"},
                                                {"hero_purple2", 3, "+2"},
                                                {"hero_purple3", 3, "+3"},
                                                {"hero_purple4", 3, "+4"},
                                                {"hero_purple5", 3, "+5"},
                                                {"hero_orange", 4, ""},
                                                {"hero_orange1", 4, "+1"}}};

template <class Table> const auto& FromOne(const Table& table, int index)
{
    // Index 5 of a table of five reads place 4; index 6 throws std::out_of_range.
    return table.at(static_cast<size_t>(index) - 1); // 0 and less wrap to beyond its end
}

const Quality& QualityOrWhite(int index)
{
    // 14 is the length of Qualities and must grow with it, or added rows would read as white.
    return index < 1 || index > 14 ? Qualities[0] : FromOne(Qualities, index);
}

/// Through whole numbers, in single precision.
template <class Round> float Scaled(float number, int point, Round round)
{
    // The point is the number of decimals, 0 to 6; at() throws for anything else, since a negative
    // one wraps to a huge index.
    const float power = PowersOfTen.at(static_cast<size_t>(point));
    // 1.239 with two decimals becomes 123.9; floor makes that 123 and the result 1.23, while
    // rounding to the nearest makes it 124 and 1.24.
    return static_cast<float>(Engine::ToLong(round(number * power))) / power;
}

Vector3 Flat(Vector3 vector)
{
    return {vector.x, 0, vector.z};
}

template <class... Parts> std::string Translate(std::string_view key, const Parts&... parts)
{
    return DescriptionFormatter::GetInstance().DescFormat(key, parts...);
}

std::string TwoDigits(int number)
{
    return Engine::Concat(number < 10 ? "0" : "", number);
}

template <class Number> Number Parsed(std::optional<Number> number, const Engine::Json& data)
{
    // A failed parse must not pass for a 0, so it throws and quotes the text.
    if (!number)
    {
        throw std::invalid_argument(Engine::Concat("\"", data.ToText(), "\" is no number"));
    }
    return *number;
}

} // namespace

float CtrlUtilities::DistanceForXZ(Vector3 v1, Vector3 v2, int point)
{
    // Heights are dropped before measuring, and the result is cut, not rounded: 2.99 with one
    // decimal gives 2.9.
    return FormatFloat(Engine::Distance(Flat(v1), Flat(v2)), point);
}

Engine::Quaternion CtrlUtilities::LookRotationForXZ(Vector3 v1, Vector3 v2)
{
    // The direction runs from v2 to v1, so swapping the arguments turns the result around.
    return Engine::LookRotation(Flat(v1) - Flat(v2));
}

float CtrlUtilities::AngleForXZ(Vector3 v1, Vector3 v2)
{
    return Engine::Angle(Flat(v1), Flat(v2));
}

Vector3 CtrlUtilities::CrossForXZ(Vector3 v1, Vector3 v2)
{
    // For two flat vectors only the y part of the cross product is left, and its sign tells the
    // side: (0, 0, 1) with (1, 0, 0) gives 1, and the other way round -1.
    return {0, v1.z * v2.x - v1.x * v2.z, 0};
}

Vector3 CtrlUtilities::GenerateRandomPositionInCircle(Vector3 centre, float radius)
{
    const float angle = Engine::Random::Value() * 2 * Engine::Pi;
    // Area grows with the square of the radius. Without the root, half the points would fall
    // within half the radius, which holds only a quarter of the area.
    const float distance = radius * std::sqrt(Engine::Random::Value()); // even over the area
    return centre + Vector3(std::cos(angle), 0, std::sin(angle)) * distance;
}

float CtrlUtilities::FormatFloat(float number, int point)
{
    // Floor goes down for negative numbers too: -1.25 with one decimal gives -1.3.
    return Scaled(number, point, [](float value) { return std::floor(value); });
}

float CtrlUtilities::FormatFloatByRoundMode(float number, int point)
{
    // Ties go to the even digit: with two decimals 0.125 gives 0.12 and 0.375 gives 0.38.
    return Scaled(number, point, [](float value) { return Engine::RoundHalfEven(value); });
}

float CtrlUtilities::FormatAttributesValue(float currentValue, int format)
{
    // Format 1 gives a whole number with ties away from zero, so 2.5 becomes 3. Formats 2 to 4
    // keep one to three decimals with ties to even, and any other format gives 0.
    if (format == 1)
    {
        return static_cast<float>(Engine::RoundHalfAway(static_cast<double>(currentValue)));
    }
    return format >= 2 && format <= 4 ? FormatFloatByRoundMode(currentValue, format - 1) : 0;
}

std::vector<int> CtrlUtilities::ConvertFloatArrayToIntArray(const std::vector<float>& values)
{
    std::vector<int> whole;
    whole.reserve(values.size());
    std::transform(values.begin(), values.end(), std::back_inserter(whole), &Engine::ToInt);
    return whole;
}

float CtrlUtilities::RandomPOM1()
{
    // Rounding a value between 0 and 1 leaves 0 or 1, which becomes -1 or 1.
    return Engine::RoundHalfEven(Engine::Random::Value()) * 2 - 1;
}

void CtrlUtilities::RemoveJsonDataByKey(Engine::Json data, std::string_view key)
{
    data.Remove(key);
}

float CtrlUtilities::ConvertJsondataToFloat(const Engine::Json& data)
{
    return Parsed(Engine::ParseFloat(data.ToText()), data);
}

double CtrlUtilities::ConvertJsondataToDouble(const Engine::Json& data)
{
    return Parsed(Engine::ParseDouble(data.ToText()), data);
}

std::string CtrlUtilities::GetBorderBoxColor(int index)
{
    return FromOne(ItemFrames, index);
}

std::string CtrlUtilities::GetHeroBorder(int index)
{
    // Throws outside 1 to 14, whereas GetBorderBG(), GetHeroNameColor() and GetNameQuality() take
    // such a number for white.
    return FromOne(Qualities, index).frame;
}

Engine::Color CtrlUtilities::GetNameColor(int index)
{
    return FromOne(NameColors, index);
}

std::string CtrlUtilities::GetBorderBG(int index)
{
    // Steps within a colour share a background: 8 is hero_purple1 with tier 3, which gives
    // "bg_purple".
    return Engine::Concat("bg_", ItemFrames[QualityOrWhite(index).tier]);
}

Engine::Color CtrlUtilities::GetHeroNameColor(int index)
{
    return NameColors[QualityOrWhite(index).tier];
}

std::string CtrlUtilities::GetNameQuality(int index)
{
    return QualityOrWhite(index).suffix;
}

Engine::Color CtrlUtilities::GetEquipMaterialColor(int level)
{
    constexpr std::array<Color, 4> colors = {
        {{1, 1, 1, 1}, {0, 1, 0, 1}, {0, 1, 1, 1}, {0.74509805f, 0, 1, 1}}};
    // A level outside 1 to 4 gives a colour whose four parts are all 0, without an exception.
    return level >= 1 && level <= 4 ? FromOne(colors, level) : Color{0, 0, 0, 0};
}

float CtrlUtilities::GetParticleFxScale(float radius)
{
    const float diameter = 2 * radius;
    // Diameters from 0.7 to just under 1.8 snap to 1; the others stand as they are, up to 3. A
    // radius of 0.5 gives 1, 0.9 gives 1.8 and 2 gives 3.
    return diameter >= 0.7f && diameter < 1.8f ? 1 : std::min(diameter, 3.0f);
}

void CtrlUtilities::ChangeObjectScale(Engine::Node* object, float scale)
{
    if (object != nullptr)
    {
        // Added by the first call and found by later ones, so repeated calls do not pile up
        // scalers.
        auto* const scaler = object->Get<ParticleScaler>();
        (scaler != nullptr ? *scaler : object->Add<ParticleScaler>()).SetParticleScale(scale);
    }
}

void CtrlUtilities::PlayDispappearedEffect(Engine::Node* effect)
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
    // The delay leaves the triggered animation time to run; without an Animator there is nothing
    // to wait for.
    PoolManager::GetInstance().Store(effect, animator != nullptr ? 5 : 0);
}

float CtrlUtilities::GetClipLength(const Engine::Animator* animator, std::string_view clip)
{
    if (animator != nullptr && animator->HasController())
    {
        for (const auto& found : animator->GetController()->GetClips())
        {
            if (found && found->GetName() == clip)
            {
                return static_cast<float>(found->GetLength());
            }
        }
    }
    // Reached without an animator, a controller or a clip of that name, so 0 stands for "not
    // found" as well.
    return 0;
}

int CtrlUtilities::GetColorIdWithCode(int code)
{
    // Codes from 1000000 on hold two ids: 1012034 gives 12 here and 34 in
    // GetSpecialEffectIdWithCode(). A smaller code is the colour id itself and has no effect.
    return code < 1000000 ? code : (code - 1000000) / 1000;
}

int CtrlUtilities::GetSpecialEffectIdWithCode(int code)
{
    return code < 1000000 ? 0 : (code - 1000000) % 1000;
}

std::string CtrlUtilities::FormatDurationToMinute(float duration)
{
    const int seconds = Engine::ToInt(duration);
    const std::string rest = TwoDigits(seconds % 3600 / 60) + ":" + TwoDigits(seconds % 60);
    // Hours show only from 3600 seconds on: 75 gives "01:15" and 3675 gives "01:01:15".
    return seconds < 3600 ? rest : TwoDigits(seconds / 3600) + ":" + rest;
}

std::string CtrlUtilities::FormatDurationToMinuteWithLanguage(float duration)
{
    const int seconds = Engine::ToInt(duration);
    return Translate("ui_duration_to_minute", seconds % 3600 / 60, TwoDigits(seconds % 60));
}

std::string CtrlUtilities::FormatDiscount(float discount)
{
    // The discount is the part of the price still to pay: 0.75 gives -25, the percentage taken
    // off, for English and 7.5, in tenths, otherwise.
    return Engine::ToText(GameChannels::IsEnglish() ? (1 - discount) * -100 : discount * 10);
}

std::string CtrlUtilities::FormatNumber(int number)
{
    if (!GameChannels::IsEnglish())
    {
        // Whole division cuts the rest: 12999 passes 1 to the text here, and 12 to "ui_thousand"
        // in the English branch.
        return number < 10000 ? Engine::ToText(number) : Translate("ui_tenThousand", number / 10000);
    }
    return number < 1000      ? Engine::ToText(number)
           : number < 1000000 ? Translate("ui_thousand", number / 1000)
                              : Translate("ui_million", number / 1000000);
}

float CtrlUtilities::GetStringLength(std::string_view text)
{
    // Counts UTF-16 units, not bytes, so a character beyond U+FFFF counts as two.
    return static_cast<float>(Engine::Utf16Length(text));
}

bool CtrlUtilities::ContainsEmoji(std::string_view text)
{
    const auto isPlain = [](char16_t unit)
    {
        // The gap between the two ranges is that of the surrogates, so any character beyond U+FFFF
        // counts as emoji, while a symbol such as U+2764 counts as plain.
        return unit == 0 || unit == 9 || unit == 10 || unit == 13 || (unit >= 0x20 && unit <= 0xD7FF) ||
               (unit >= 0xE000 && unit <= 0xFFFD);
    };
    const std::u16string units = Engine::ToUtf16(text);
    return !std::all_of(units.begin(), units.end(), isPlain);
}

std::string CtrlUtilities::ReadTexture(const std::filesystem::path& path)
{
    Engine::Log::Info(Engine::Concat(" @ ! the texture path is + !!    ", path.string()));
    auto bytes = Engine::Files::Read(path);
    if (!bytes)
    {
        throw std::runtime_error(Engine::Concat("cannot read ", path.string()));
    }
    return std::move(*bytes);
}

Engine::Held<Engine::Texture2D> CtrlUtilities::GetTextureByByteStream(std::string_view data)
{
    return Engine::Texture2D::FromImage("bytes", data);
}

std::string CtrlUtilities::GetGraphicsDeviceTypeKey(int value)
{
    static const std::map<int, const char*> names = {{4, "Null"},   {8, "OpenGLES2"},   {11, "OpenGLES3"},
                                                     {16, "Metal"}, {17, "OpenGLCore"}, {21, "Vulkan"}};
    const auto found = names.find(value);
    // A number that is not in the table comes back as its own digits.
    return found == names.end() ? Engine::ToText(value) : found->second;
}

} // namespace Client

DESCRIBE(Client::CtrlUtilities)
{
    Constant("WHITE", Self::WHITE);
    Constant("GREEN", Self::GREEN);
    Constant("BLUE", Self::BLUE);
    Constant("PURPLE", Self::PURPLE);
    Constant("ORANGE", Self::ORANGE);
    Static("DistanceForXZ", &Self::DistanceForXZ);
    Static("LookRotationForXZ", &Self::LookRotationForXZ);
    Static("AngleForXZ", &Self::AngleForXZ);
    Static("CrossForXZ", &Self::CrossForXZ);
    Static("GenerateRandomPositionInCircle", &Self::GenerateRandomPositionInCircle);
    Static("FormatFloat", &Self::FormatFloat);
    Static("FormatFloatByRoundMode", &Self::FormatFloatByRoundMode);
    Static("FormatAttributesValue", &Self::FormatAttributesValue);
    Static("ConvertFloatArrayToIntArray", &Self::ConvertFloatArrayToIntArray);
    Static("RandomPOM1", &Self::RandomPOM1);
    Static("RemoveJsonDataByKey", &Self::RemoveJsonDataByKey);
    Static("ConvertJsondataToFloat", &Self::ConvertJsondataToFloat);
    Static("ConvertJsondataToDouble", &Self::ConvertJsondataToDouble);
    Static("GetBorderBoxColor", &Self::GetBorderBoxColor);
    Static("GetHeroBorder", &Self::GetHeroBorder);
    Static("GetNameColor", &Self::GetNameColor);
    Static("GetBorderBG", &Self::GetBorderBG);
    Static("GetHeroNameColor", &Self::GetHeroNameColor);
    Static("GetNameQuality", &Self::GetNameQuality);
    Static("GetEquipMaterialColor", &Self::GetEquipMaterialColor);
    Static("GetParticleFxScale", &Self::GetParticleFxScale);
    Static("ChangeObjectScale", &Self::ChangeObjectScale);
    Static("PlayDispappearedEffect", &Self::PlayDispappearedEffect);
    Static("GetClipLength", &Self::GetClipLength);
    Static("GetColorIdWithCode", &Self::GetColorIdWithCode);
    Static("GetSpecialEffectIdWithCode", &Self::GetSpecialEffectIdWithCode);
    Static("FormatDurationToMinute", &Self::FormatDurationToMinute);
    Static("FormatDurationToMinuteWithLanguage", &Self::FormatDurationToMinuteWithLanguage);
    Static("FormatDiscount", &Self::FormatDiscount);
    Static("FormatNumber", &Self::FormatNumber);
    Static("GetStringLength", &Self::GetStringLength);
    Static("ContainsEmoji", &Self::ContainsEmoji);
    Static("ReadTexture", &Self::ReadTexture);
    Static("GetTextureByByteStream", &Self::GetTextureByByteStream);
    Static("GetGraphicsDeviceTypeKey", &Self::GetGraphicsDeviceTypeKey);
    Static("ByteArrayToString", &Self::ByteArrayToString);
    Static("StringToByteArray", &Self::StringToByteArray);
    Static("ISSupportedAR", &Self::ISSupportedAR);
    // DistanceTo() is a member function, so a lambda wraps it; the plus sign turns that into a
    // plain function pointer like those registered above.
    Static(
        "DistanceForActors", +[](const TavGamePlay::Actor& attacker, const TavGamePlay::Actor& target)
                             { return attacker.DistanceTo(target); });
}
