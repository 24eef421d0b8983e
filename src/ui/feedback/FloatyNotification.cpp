/*
 * Turns scores into coloured floating texts. The constructors build the finished rich text at
 * once, while the plain number is kept beside it, so that a handler can still tell a loss from a
 * gain. A colour is looked for in the id of the scoring definition first, and the sign of the
 * value decides when the id gives none.
 */
#include "ui/feedback/FloatyNotification.h"

#include "foundation/extensions/Strings.h"
#include "model/scoring/ScoreColors.h"
#include "model/scoring/ScoreEventMessage.h"
#include "services/config/Settings.h"

namespace merivo {

void FloatyNotification::Describe(TypeBuilder<FloatyNotification>& type) {
    type.Implements<IFloatyNotificationOverride>().Refers(&FloatyNotification::prototype);
}

// The event must have a definition, since it is dereferenced here.
FloatyScoreNotification::FloatyScoreNotification(const ScoreEventMessage& scoreEvent)
    : FloatyScoreNotification(scoreEvent.Description(), scoreEvent.Score(), scoreEvent.Location(),
                              DetermineColorByDefinition(*scoreEvent.Definition())) {}

FloatyScoreNotification::FloatyScoreNotification(const std::string& text, int value,
                                                 std::optional<EventLocation> location, std::optional<Color> color)
    : FloatyNotification(CreateScoreText(text, value, color), std::move(location)), score(value) {}

// A plus is added by hand, the minus comes with the number: 10 gives "Friendly +10", -5 gives
// "Friendly -5" and 0 gives "Friendly 0".
std::string FloatyScoreNotification::CreateScoreText(const std::string& text, int value,
                                                     std::optional<Color> overrideColor) {
    const Color32 color = DetermineColorByValue(value, overrideColor);
    // Red, green and blue only, so alpha is dropped. The array has no terminating zero, and a
    // channel may itself be 0, hence the explicit length below.
    const char bytes[] = {static_cast<char>(color.r), static_cast<char>(color.g), static_cast<char>(color.b)};
    return WrapWithTagParam(text + (value > 0 ? " +" : " ") + std::to_string(value), "color",
                            "#" + ToHex({bytes, sizeof bytes}));
}

Color FloatyScoreNotification::DetermineColorByValue(int score, std::optional<Color> overrideColor) {
    if (overrideColor) return *overrideColor;
    auto& colors = Settings::Get<ScoreColors>();
    return score > 0 ? colors.positive : score < 0 ? colors.negative : colors.neutral;
}

std::optional<Color> FloatyScoreNotification::DetermineColorByDefinition(const ScoringDefinition& definition) {
    auto& colors = Settings::Get<ScoreColors>();
    const std::pair<std::string_view, Color> kinds[] = {
        {".Gain", colors.positive}, {".Loss", colors.negative}, {".Neutral", colors.neutral}};
    // The first match wins, so an id with both ".Gain" and ".Loss" in it counts as a gain.
    for (auto& [word, color] : kinds)
        if (Contains(definition.Id(), word, StringComparison::OrdinalIgnoreCase)) return color;
    return {};
}

Color ScoreExtensions::GetColor(const ScoringDefinition& definition) {
    return FloatyScoreNotification::DetermineColorByValue(
        definition.Value(), FloatyScoreNotification::DetermineColorByDefinition(definition));
}

}
