/*
 * Small stateless helpers for numbers, texts, scene objects, files and colours. Texts are taken
 * apart into characters and put together again as UTF-8 wherever they are cut, counted or
 * reversed, so that no letter is split between its bytes. The colour readers share FromBytes,
 * which is told where each component stands in the digits.
 */
#include "minigames/portrait/Util.h"

#include <charconv>

#include "engine/files/Files.h"
#include "engine/solid/MeshRenderer.h"
#include "engine/text/Utf8.h"
#include "engine/time/Clock.h"
#include "foundation/extensions/Strings.h"
#include "npc/characters/Character.h"

namespace merivo::portrait {

// Numbers

float Util::ClampAngle(float angle, float min, float max) {
    // Takes off one turn at most: 370 becomes 10, but 800 becomes 440 and is then clamped. min
    // must not be above max, as std::clamp demands.
    if (angle < -360) angle += 360;
    if (angle > 360) angle -= 360;
    return std::clamp(angle, min, max);
}

float Util::PingPong(float value, float min, float max) {
    const float length = max - min;
    if (length <= 0) return min;
    // The place within one trip there and back, which is twice the length. floor keeps it from
    // going negative for negative values. Between 0 and 3, a value of 5 has place 5 and gives 3 -
    // |5 - 3| = 1. The value counts from min, so 0 gives min itself.
    const float place = value - std::floor(value / (2 * length)) * 2 * length;
    return min + length - std::abs(place - length);
}

Vector3 Util::BezierCube3(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3, float t) {
    // The cubic curve sorted by powers of t: it gives p0 at 0 and p3 at 1. t isn't clamped, so the
    // curve runs on outside that range.
    return p0 + (p1 - p0) * (3 * t) + (p0 - p1 * 2 + p2) * (3 * t * t) + (p1 * 3 - p2 * 3 + p3 - p0) * (t * t * t);
}

// Texts

static std::string TwoDigits(int number) {
    // The sign is set aside first, or it would count as a digit: -5 becomes "-05".
    const std::string digits = std::to_string(std::abs(number));
    return (number < 0 ? "-" : "") + std::string(digits.size() < 2 ? "0" : "") + digits;
}

// Minutes aren't split into hours: 3725 seconds give "62 :05".
std::string Util::ConvertSecondsToTimer(int sec) { return TwoDigits(sec / 60) + " :" + TwoDigits(sec % 60); }

std::string Util::TrimEngineCloneName(std::string_view name) {
    // Cuts at the first bracket: "Tile (Clone)" becomes "Tile". Without a bracket, find gives npos
    // and substr keeps the whole name.
    return std::string(Trim(name.substr(0, name.find('('))));
}

std::string Util::RemoveBrackets(std::string_view text) {
    const auto trimmed = Trim(text);
    // The size is asked first because front() and back() need at least one character.
    const bool isInBrackets = trimmed.size() > 1 && trimmed.front() == '[' && trimmed.back() == ']';
    if (!isInBrackets) return std::string(text);
    const auto characters = ToCharacters(text);
    return ToUtf8(characters.substr(1, characters.size() - 2));
}

std::optional<std::string> Util::StringCutoff(const std::optional<std::string>& text, int maxWidth) {
    if (!text) {
        Console::Error("Attempting to StringCutoff null");
        return {};
    }
    const auto characters = ToCharacters(*text);
    // A negative width would turn into a huge size_t without this floor.
    const size_t width = static_cast<size_t>(std::max(maxWidth, 0));
    return characters.size() < width ? *text : ToUtf8(characters.substr(0, width)) + "...";
}

std::string Util::PadStringRight(std::string_view text, int colWidth) {
    // Counted as a signed number, so a text wider than the column gives a negative one and no
    // padding instead of wrapping around.
    const int missing = colWidth - static_cast<int>(ToCharacters(text).size());
    return std::string(text) + std::string(std::max(missing, 0), ' ');
}

std::string Util::ReverseString(std::string_view text) {
    auto characters = ToCharacters(text);
    std::ranges::reverse(characters);
    return ToUtf8(characters);
}

std::string Util::SeparateChars(std::string_view text) {
    auto characters = ToCharacters(text);
    // Works from the back, so an insertion doesn't move the places still to come: "1234567" gets a
    // blank at 4, then at 1. Stopping at 3 avoids a blank in front.
    for (size_t end = characters.size(); end > 3; end -= 3) characters.insert(end - 3, 1, ' ');
    return ToUtf8(characters);
}

std::string Util::CashifyScore(int score, bool addValuePrefix) {
    // Widened first, since the lowest int has no positive counterpart. The sign stays out of the
    // grouping, where it would count as a digit.
    const std::string digits = SeparateChars(std::to_string(std::abs(static_cast<int64_t>(score))));
    // Zero takes the plus: "+ 0".
    if (addValuePrefix) return (score < 0 ? "- " : "+ ") + digits;
    return (score < 0 ? "-" : "") + digits;
}

std::string Util::AppendCurrancyPostfix(std::string_view, std::string_view currancy) {
    return std::string(currancy.empty() ? "kr" : currancy);
}

std::string Util::RgbToHex(Color32 color) {
    const char bytes[]{static_cast<char>(color.r), static_cast<char>(color.g), static_cast<char>(color.b)};
    // The length is given because the bytes don't end in a zero, and black consists of nothing
    // else.
    return ToHex({bytes, sizeof bytes});
}

void Util::Log(const std::string& text, Color color) {
    Console::Log(RichTextColorStartTag(color) + text + RichTextColorEndTag());
}

// Scene objects

Ref<SceneObject> Util::GetChild(const SceneObject& parent, std::string_view name) {
    // Of several children with this name the first one wins.
    auto found = std::ranges::find(parent.Children(), name, [](auto& child) -> auto& { return child->Name(); });
    return found == parent.Children().end() ? nullptr : *found;
}

Ref<SceneObject> Util::FindDeepChild(const SceneObject& parent, std::string_view name) {
    // Looks near before it goes deep, at each level anew; the parent itself is no candidate.
    if (auto found = parent.Find(name)) return found;
    for (auto& child : parent.Children())
        if (auto found = FindDeepChild(*child, name)) return found;
    return {};
}

// Goes to the bottom of one child before it looks at the next. If A holds an X and a sibling X
// follows A, this finds the X within A, while FindDeepChild finds the sibling.
Ref<SceneObject> Util::FindDeepChildDepthFirst(const SceneObject& parent, std::string_view name) {
    for (auto& child : parent.Children()) {
        if (child->Name() == name) return child;
        if (auto found = FindDeepChildDepthFirst(*child, name)) return found;
    }
    return {};
}

void Util::DeleteChildren(const SceneObject& parent, bool immediate) {
    // Goes through a copy, because destroying a child may change the list itself.
    for (auto& child : std::vector(parent.Children())) immediate ? DestroyNow(child) : Destroy(child);
}

void Util::TurnRing(SceneObject& ring) {
    constexpr float degreesPerSecond = 300;
    // Scaled by the frame time, so the speed doesn't hang on the frame rate: at 60 frames a second
    // it is 5 degrees each.
    ring.SetLocalRotation(ring.LocalRotation() * Quaternion::Euler({0, 0, -degreesPerSecond * Clock::DeltaTime()}));
}

bool Util::HasTag(std::string_view tag, Character& character) { return character.Tags().Contains(tag); }

void Util::SetMeshRendererMaterialsArray(MeshRenderer& renderer, const std::vector<Ref<Material>>& newMaterials) {
    renderer.SetMaterials(newMaterials);
}

// The action is taken by value and so lives in the coroutine until the wait is over. A reference
// could outlast its caller's object.
Routine Util::WaitAndExecute(float sec, Action<> action) {
    co_await Wait::Seconds(sec);
    action();
}

// Files

Ref<Texture> Util::LoadTextureFromPath(const std::string& filePath) {
    auto file = Files::Exists(filePath) ? Files::Read(filePath) : std::nullopt;
    if (!file) return {};
    auto texture = New<Texture>();
    texture->Decode(*file);
    return texture;
}

void Util::SaveTextureToPath(const Texture& texture, const std::string& fileName, FileExtentions extention) {
    // extention decides only the encoding; the file name is used as it is given.
    Files::Write(fileName, extention == FileExtentions::Jpg ? texture.EncodeJpeg() : texture.EncodePng());
}

// Colours

static Color FromBytes(std::string_view hex, std::array<size_t, 4> order) {
    // order gives the places of red, green, blue and alpha. A component whose place lies behind
    // the end keeps its 1, which makes six digits opaque.
    std::array<float, 4> parts{1, 1, 1, 1};
    for (size_t i = 0; i < 4 && order[i] < hex.size(); i++) {
        const auto pair = hex.substr(order[i], 2);
        uint8_t byte = 0;
        auto [end, problem] = std::from_chars(pair.data(), pair.data() + pair.size(), byte, 16);
        // from_chars is content with one good digit, so "1G" would pass as 1 if the end weren't
        // checked as well.
        if (problem != std::errc() || end != pair.data() + 2)
            throw FormatException("\"" + std::string(hex) + "\" is no colour.");
        parts[i] = byte / 255.0f;
    }
    return {parts[0], parts[1], parts[2], parts[3]};
}

Color ColorUtility::HexToArgb(std::string_view hex) {
    if (hex.size() != 8) throw FormatException("\"" + std::string(hex) + "\" is no colour with alpha.");
    // Alpha stands in front here: in "80FF0000", red is read at 2 as FF and alpha at 0 as 80,
    // about 0.5.
    return FromBytes(hex, {2, 4, 6, 0});
}

Color ColorUtility::FromHexString(std::string hex) {
    // Removes each mark wherever it stands, not just in front.
    for (std::string_view mark : {"0x", "#"})
        for (size_t at = hex.find(mark); at != hex.npos; at = hex.find(mark, at)) hex.erase(at, mark.size());
    if (hex.size() < 6) return Color::Black();
    // Alpha is read only from exactly eight digits; with seven, or more than eight, the first six
    // count and the rest is dropped.
    return FromBytes(std::string_view(hex).substr(0, hex.size() == 8 ? 8 : 6), {0, 2, 4, 6});
}

}
