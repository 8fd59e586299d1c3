#pragma once

#include "engine/core/Asset.h"
#include "engine/core/Json.h"

namespace Engine
{
class Animator;
class Node;
class Texture2D;
} // namespace Engine

namespace Client
{

/// Small helpers that battle, data and screens share. Distances and directions lie on the ground plane:
/// height never counts. Each number helper has its own way of rounding, and battle results depend on it.
class CtrlUtilities
{
public:
    using Vector3 = Engine::Vector3;
    using Color = Engine::Color;

    static constexpr Color WHITE{1, 1, 1, 1};
    static constexpr Color GREEN{0.51171875f, 0.95703125f, 0.28515625f, 1};
    static constexpr Color BLUE{0.19921875f, 0.78515625f, 1, 1};
    static constexpr Color PURPLE{0.91796875f, 0.33984375f, 1, 1};
    static constexpr Color ORANGE{0.9765625f, 0.7265625f, 0.29296875f, 1};

    /// Cut down to `point` decimals.
    static float DistanceForXZ(Vector3 v1, Vector3 v2, int point);
    /// Looks from v2 towards v1.
    static Engine::Quaternion LookRotationForXZ(Vector3 v1, Vector3 v2);
    static float AngleForXZ(Vector3 v1, Vector3 v2);
    /// Only y is not zero; its sign tells on which side of v1 v2 lies.
    static Vector3 CrossForXZ(Vector3 v1, Vector3 v2);
    static Vector3 GenerateRandomPositionInCircle(Vector3 centre, float radius);

    /// Cut down towards minus infinity; `point` is 0 to 6.
    static float FormatFloat(float number, int point);
    /// Halves go to the even neighbour.
    static float FormatFloatByRoundMode(float number, int point);
    /// Format 1: whole, halves away from zero; 2 to 4: one to three decimals; else 0.
    static float FormatAttributesValue(float currentValue, int format);
    static std::vector<int> ConvertFloatArrayToIntArray(const std::vector<float>& values);
    /// -1 or +1.
    static float RandomPOM1();

    static void RemoveJsonDataByKey(Engine::Json data, std::string_view key);
    /// Throws std::invalid_argument when the value's text is no number.
    static float ConvertJsondataToFloat(const Engine::Json& data);
    static double ConvertJsondataToDouble(const Engine::Json& data);

    // By quality. Frames and colours of the first three count from 1 and throw std::out_of_range beyond their
    // table; the others take what is outside 1 to 14 for white.
    static std::string GetBorderBoxColor(int index);
    static std::string GetHeroBorder(int index);
    static Color GetNameColor(int index);
    static std::string GetBorderBG(int index);
    static Color GetHeroNameColor(int index);
    static std::string GetNameQuality(int index);
    static Color GetEquipMaterialColor(int level);

    static float GetParticleFxScale(float radius);
    /// Of an effect or a model, as it was made.
    static void ChangeObjectScale(Engine::Node* object, float scale);
    /// Lets an effect fade out, if it can, before it goes back to its pool.
    static void PlayDispappearedEffect(Engine::Node* effect);
    /// In seconds; 0 when there is no such clip.
    static float GetClipLength(const Engine::Animator* animator, std::string_view clip);
    /// An appearance code holds a colour, and from 1000000 on a special effect too.
    static int GetColorIdWithCode(int code);
    static int GetSpecialEffectIdWithCode(int code);

    /// "05:09", from one hour on "01:05:09".
    static std::string FormatDurationToMinute(float duration);
    /// The same in the player's language, without whole hours.
    static std::string FormatDurationToMinuteWithLanguage(float duration);
    /// What is left to pay as a share: "-20" per cent in English, "8" tenths in Chinese.
    static std::string FormatDiscount(float discount);
    /// Large numbers in thousands and millions, or in ten thousands.
    static std::string FormatNumber(int number);
    static float GetStringLength(std::string_view text);
    static bool ContainsEmoji(std::string_view text);

    static std::string ReadTexture(const std::filesystem::path& path);
    static Engine::Held<Engine::Texture2D> GetTextureByByteStream(std::string_view data);
    /// The name that tables and scripts have for a graphics interface.
    static std::string GetGraphicsDeviceTypeKey(int value);
    static std::string ByteArrayToString(std::string bytes) { return bytes; }
    static std::string StringToByteArray(std::string text) { return text; }
    static bool ISSupportedAR() { return false; }
};

} // namespace Client
