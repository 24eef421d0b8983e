#pragma once

#include "engine/drawing/Texture.h"
#include "engine/math/Random.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Routine.h"
#include "foundation/extensions/Sequences.h"

namespace merivo {

class Character;
class Material;
class MeshRenderer;

namespace portrait {

/// Small things that several pages need. What is of use to everybody is in `foundation/extensions/`.
class Util {
public:
    // Numbers

    /// What a page reports: whole per cents, cut towards zero; none of none is 0.
    static float Percent(int correct, int all) {
        return std::trunc(GetPercentage(static_cast<float>(correct), static_cast<float>(all)));
    }
    static float GetPercentage(float currentValue, float maxValue) {
        return currentValue == 0 || maxValue == 0 ? 0 : currentValue / maxValue * 100;
    }
    static float GetPercentageOf(float currentValue, float percentageValue) {
        return currentValue == 0 || percentageValue == 0 ? 0 : currentValue * percentageValue / 100;
    }
    /// 0 at `min` and 1 at `max`, and on beyond them.
    static float Normalize(float raw, float min, float max) { return (raw - min) / (max - min); }
    static bool IsBetween(float value, float min, float max) { return min <= value && value <= max; }
    /// One turn too far doesn't count.
    static float ClampAngle(float angle, float min, float max);
    /// Back and forth between the two as the value grows.
    static float PingPong(float value, float min, float max);
    static bool HasExceededLimit(float preScore, float postScore, float limit) {
        return postScore >= limit && preScore < limit;
    }
    static bool HasDeceededLimit(float preScore, float postScore, float limit) {
        return preScore >= limit && postScore < limit;
    }
    static Vector3 BezierCube3(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3, float t);

    // Texts, counted in characters

    /// "02 :05"
    static std::string ConvertSecondsToTimer(int sec);
    /// The name of a copy without what stands behind it in brackets.
    static std::string TrimEngineCloneName(std::string_view name);
    /// "[word]" without its brackets; all others as they are. With blanks around the brackets, the outer two go.
    static std::string RemoveBrackets(std::string_view text);
    /// None, and an error, when there is none.
    static std::optional<std::string> StringCutoff(const std::optional<std::string>& text, int maxWidth);
    static std::string PadStringRight(std::string_view text, int colWidth);
    static std::string ReverseString(std::string_view text);
    /// "1 234 567"
    static std::string SeparateChars(std::string_view text);
    /// "+ 1 500" with a prefix, else "1 500".
    static std::string CashifyScore(int score, bool addValuePrefix);
    static std::string AppendCurrancyPostfix(std::string_view text, std::string_view currancy);
    /// "FF8000"
    static std::string RgbToHex(Color32 color);
    static std::string RichTextColorStartTag(Color32 color) { return "<color=#" + RgbToHex(color) + ">"; }
    static std::string RichTextColorEndTag() { return "</color>"; }
    static void Log(const std::string& text, Color color);

    // Scene objects

    /// A direct child.
    static Ref<SceneObject> GetChild(const SceneObject& parent, std::string_view name);
    static Ref<SceneObject> GetChildByName(std::string_view childName, const SceneObject& parent) {
        return GetChild(parent, childName);
    }
    /// The children of each object come before those of its children.
    static Ref<SceneObject> FindDeepChild(const SceneObject& parent, std::string_view name);
    static Ref<SceneObject> FindDeepChildDepthFirst(const SceneObject& parent, std::string_view name);
    static void DeleteChildren(const SceneObject& parent, bool immediate);
    /// The ring that one sees while waiting. To be called once a frame.
    static void TurnRing(SceneObject& ring);
    static bool IsInLayerMask(const SceneObject& object, int mask) { return ((mask >> object.Layer()) & 1) != 0; }
    static bool HasTag(std::string_view tag, Character& character);
    static void SetMeshRendererMaterialsArray(MeshRenderer& renderer, const std::vector<Ref<Material>>& newMaterials);
    static Routine WaitAndExecute(float sec, Action<> action);

    // Lists

    template <class T>
    static void RandomizeList(std::vector<T>& list) {
        for (auto& item : list) std::swap(item, list[Random::Range(0, static_cast<int>(list.size()))]);
    }
    template <class T>
    static void RandomizeArrayList(std::vector<T>& list) {
        RandomizeList(list);
    }
    /// Towards the front.
    template <class T>
    static void MoveUp(std::vector<T>& list, size_t indexToMove) {
        if (indexToMove > 0 && indexToMove < list.size()) std::swap(list[indexToMove], list[indexToMove - 1]);
    }
    template <class T>
    static void MoveDown(std::vector<T>& list, size_t indexToMove) {
        if (indexToMove + 1 < list.size()) std::swap(list[indexToMove], list[indexToMove + 1]);
    }
    template <class T>
    static bool HasNullValues(const std::vector<T>& list) {
        return std::ranges::any_of(list, [](auto& item) { return !item; });
    }
    template <class T>
    static std::vector<Ref<T>> RemoveNullValues(std::vector<Ref<T>> list) {
        return Living(std::move(list));
    }

    // Files

    enum class FileExtentions { Png = 0, Jpg = 1 };
    /// None when there is no such file.
    static Ref<Texture> LoadTextureFromPath(const std::string& filePath);
    static void SaveTextureToPath(const Texture& texture, const std::string& fileName, FileExtentions extention);

    // What the app was built for.
    static constexpr bool IsOnMobile = true, IsOnAndroid = true, IsOnWindows = false, IsOnIos = false, IsEditor = false;
};

/// Colours as numbers and texts of other systems have them.
class ColorUtility {
public:
    static constexpr float c_inverse255 = 1.0f / 255;

    static Color From8BitRgb(int red, int green, int blue) {
        return {ToComponent(red), ToComponent(green), ToComponent(blue), 1};
    }
    static float Bit8IntColorComponentToEngineColorComponent(int color255) { return ToComponent(color255); }
    /// As it looks over a background.
    static Color FromRgbaToOpaqueRgb(Color color, Color backgroundColor) {
        return Lerp(backgroundColor, color, color.a).WithAlpha(1);
    }
    // Digits that are none throw a FormatException.
    /// "80FF0000" is a half transparent red.
    static Color HexToArgb(std::string_view hex);
    /// "#FF000080" is the same; without alpha it is opaque, and black with fewer than six digits.
    static Color FromHexString(std::string hex);
    /// Whether dark letters can be read on it.
    static bool IsLightColor(Color color) { return 1 - (0.299 * color.r + 0.587 * color.g + 0.114 * color.b) < 0.5; }

private:
    static float ToComponent(int color255) { return static_cast<float>(std::clamp(color255, 0, 255)) * c_inverse255; }
};

}

}
