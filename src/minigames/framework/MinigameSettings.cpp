/*
 * Finds the definition that scores an answer when its content offers none. The score group of the
 * element picks a row in a fixed table, the row points to a pair of fallback fields, and the id in
 * the field is looked up. When there is no row or the id leads nowhere, a definition is built from
 * the default score. The setters write to the same fields, so the next lookup follows them.
 */
#include "minigames/framework/MinigameSettings.h"

#include "minigames/framework/content/MinigameElementBase.h"

#include "foundation/extensions/Strings.h"
#include "model/scoring/ScoringDefinition.h"

namespace merivo {

using Fallbacks = MinigameSettings::FallbackDefinitions;

// Holds pointers to members and not the references themselves. One static table can therefore
// serve any settings object, and sees the ids that it holds at the time of the call.
struct MinigameSettings::ElementKind {
    std::string_view group;
    ScoringDefinitionReference Fallbacks::*correct, Fallbacks::*incorrect;
};

const MinigameSettings::ElementKind* MinigameSettings::KindOf(const Ref<MinigameElementBase>& element) {
    static constexpr ElementKind kinds[]{
        {"Multiple Choice", &Fallbacks::multipleChoiceCorrect, &Fallbacks::multipleChoiceIncorrect},
        {"Hotspot", &Fallbacks::hotSpotCorrect, &Fallbacks::hotSpotIncorrect},
        {"Ranking", &Fallbacks::rankingCorrect, &Fallbacks::rankingIncorrect},
        {"TrueFalse", &Fallbacks::trueFalseCorrect, &Fallbacks::trueFalseIncorrect},
        {"Swipe", &Fallbacks::swipeCorrect, &Fallbacks::swipeIncorrect},
        {"Bubbles", &Fallbacks::bubblesCorrect, &Fallbacks::bubblesIncorrect}};
    // The names must match exactly, spaces and case included: "Multiple Choice" has a row,
    // "MultipleChoice" has none. A null element resolves to "Score", which has no row either, so
    // it gets null here and a made definition later.
    const std::string group = ResolveScoreName(element);
    for (auto& kind : kinds)
        if (kind.group == group) return &kind;
    return nullptr;
}

void MinigameSettings::Describe(TypeBuilder<MinigameSettings>& type) {
    type.Field("fallbackDefinitions", &MinigameSettings::fallbackDefinitions)
        .Field("defaultScoreIfDefinitionDoesNotExist", &MinigameSettings::defaultScoreIfDefinitionDoesNotExist)
        .Field("nonRandomBoolName", &MinigameSettings::nonRandomBoolName);
}

void Fallbacks::Describe(TypeBuilder<FallbackDefinitions>& type) {
    type.Field("multipleChoiceCorrect", &FallbackDefinitions::multipleChoiceCorrect)
        .Field("multipleChoiceIncorrect", &FallbackDefinitions::multipleChoiceIncorrect)
        .Field("hotSpotCorrect", &FallbackDefinitions::hotSpotCorrect)
        .Field("hotSpotIncorrect", &FallbackDefinitions::hotSpotIncorrect)
        .Field("rankingCorrect", &FallbackDefinitions::rankingCorrect)
        .Field("rankingIncorrect", &FallbackDefinitions::rankingIncorrect)
        .Field("trueFalseCorrect", &FallbackDefinitions::trueFalseCorrect)
        .Field("trueFalseIncorrect", &FallbackDefinitions::trueFalseIncorrect)
        .Field("swipeCorrect", &FallbackDefinitions::swipeCorrect)
        .Field("swipeIncorrect", &FallbackDefinitions::swipeIncorrect)
        .Field("bubblesCorrect", &FallbackDefinitions::bubblesCorrect)
        .Field("bubblesIncorrect", &FallbackDefinitions::bubblesIncorrect);
}

std::string MinigameSettings::ResolveScoreName(const Ref<MinigameElementBase>& element) {
    return element ? element->ScoreGroup() : "Score";
}

// Only the id loses its white space. "Multiple Choice" with ".Correct" becomes
// "Minigames.MultipleChoice.Correct", the same id that the fallback field starts with, while the
// group itself is passed on unchanged.
Ref<ScoringDefinition> MinigameSettings::MakeDefinition(const Ref<MinigameElementBase>& element, const char* suffix,
                                                        int sign) {
    std::string group = ResolveScoreName(element);
    // With zero, right and wrong answers would be worth the same. The 10 is written back to the
    // setting, so it stays for later calls.
    if (defaultScoreIfDefinitionDoesNotExist == 0) defaultScoreIfDefinitionDoesNotExist = 10;
    // The sign comes from the caller alone. A default of -10 still gives 10 for a right answer and
    // -10 for a wrong one.
    return New<ScoringDefinition>("Minigames." + RemoveWhiteSpace(group) + suffix, group, group,
                                  sign * std::abs(defaultScoreIfDefinitionDoesNotExist));
}

Ref<ScoringDefinition> MinigameSettings::GetCorrectDefinitionByElementType(const Ref<MinigameElementBase>& element) {
    auto* kind = KindOf(element);
    // The row is checked first, because its member pointer can't be read without one. Both a
    // missing row and an id that isn't found end as null, and lead to the made definition.
    auto found = kind ? ScoringDefinition::TryGet((fallbackDefinitions.*kind->correct).ResourceId()) : nullptr;
    return found ? found : MakeDefinition(element, ".Correct", 1);
}

Ref<ScoringDefinition> MinigameSettings::GetIncorrectDefinitionByElementType(const Ref<MinigameElementBase>& element) {
    auto* kind = KindOf(element);
    auto found = kind ? ScoringDefinition::TryGet((fallbackDefinitions.*kind->incorrect).ResourceId()) : nullptr;
    return found ? found : MakeDefinition(element, ".Incorrect", -1);
}

// `Kind` goes into the name of the method and `field` into those of the members, and they are
// separate because their case differs: Hotspot and hotSpot make `SetHotspotDefinitions`, which
// writes `hotSpotCorrect` and `hotSpotIncorrect`. Only the ids are kept, so a definition must
// still be found by its id when an answer is scored, or a made one takes its place.
#define SET_DEFINITIONS(Kind, field)                                                       \
    void MinigameSettings::Set##Kind##Definitions(const ScoringDefinition& correct,        \
                                                  const ScoringDefinition& incorrect) {    \
        fallbackDefinitions.field##Correct = ScoringDefinitionReference(correct.Id());     \
        fallbackDefinitions.field##Incorrect = ScoringDefinitionReference(incorrect.Id()); \
    }
SET_DEFINITIONS(MultipleChoice, multipleChoice)
SET_DEFINITIONS(Hotspot, hotSpot)
SET_DEFINITIONS(Ranking, ranking)
SET_DEFINITIONS(TrueFalse, trueFalse)
SET_DEFINITIONS(Swipe, swipe)
SET_DEFINITIONS(Bubbles, bubbles)
#undef SET_DEFINITIONS

}
