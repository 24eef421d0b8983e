/*
 * Turns right and wrong answers into score events, and adds up what could be earned. Scoring an
 * answer and working out the maximum share one lookup, `FindDefinitions`, which returns the
 * fitting definitions of a single record and does not mix records. Where it finds nothing, the
 * settings supply a definition, so both paths end with at least one.
 */
#include "minigames/framework/MinigameScorer.h"

#include "engine/core/Exceptions.h"
#include "engine/log/Console.h"
#include "foundation/events/EventBus.h"
#include "minigames/framework/MinigameSettings.h"
#include "minigames/framework/content/MinigameContainer.h"
#include "model/scoring/ScoreEventMessage.h"
#include "services/backend/Analytics.h"

namespace merivo {

using Definitions = std::vector<Ref<ScoringDefinition>>;

/// A value that an author left empty names none, and keeps nobody from the next question.
static Definitions DefinitionsOf(const ResourceElement& holder) {
    Definitions found;
    for (auto& entry : holder.OptionalDatas().Entries()) {
        // The catch sits inside the loop, so an empty entry costs a warning and the entries after
        // it are still read.
        try {
            if (auto definition = entry->TryGetAs<Ref<ScoringDefinition>>()) found.push_back(*definition);
        } catch (const ArgumentNullException&) {
            Console::Warning("The score '" + entry->Name() + "' of '" + holder.resourceId + "' is empty.");
        }
    }
    return found;
}

/// Those that fit, from the innermost record that has any.
static Definitions FindDefinitions(bool correct, const MinigameElementBase* element, const ResourceElement* answer) {
    // The casts give the list one common pointer type. Either pointer may be null: an element that
    // is scored as a whole has no answer, and without an element there is no container to ask.
    for (const ResourceElement* holder :
         {answer, static_cast<const ResourceElement*>(element),
          static_cast<const ResourceElement*>(element ? element->Container() : nullptr)}) {
        if (!holder) continue;
        Definitions found = DefinitionsOf(*holder);
        // Zero fits neither side. Of 10, 0 and -5, a right answer keeps 10 and a wrong one keeps
        // -5. An answer that holds only 10 leaves nothing when it is wrong, so the search goes on
        // to the element.
        std::erase_if(found,
                      [correct](auto& each) { return !each || (correct ? each->Value() <= 0 : each->Value() >= 0); });
        if (!found.empty()) return found;
    }
    return {};
}

void MinigameScorer::ScoreAndTrackAnswer(bool correct, const Ref<MinigameElementBase>& currentElement,
                                         const Ref<ResourceElement>& answer, const EventLocation& eventLocation) {
    auto definitions = FindDefinitions(correct, currentElement.Get(), answer.Get());
    if (definitions.empty()) {
        // The settings never return null, which is what makes `front()` below valid.
        auto& settings = Settings::Get<MinigameSettings>();
        definitions.push_back(correct ? settings.GetCorrectDefinitionByElementType(currentElement)
                                      : settings.GetIncorrectDefinitionByElementType(currentElement));
    }
    for (auto& definition : definitions) EventBus::Publish(definition->CreateEvent(eventLocation));

    // The scores are already out by now, so this switch holds back the report alone.
    if (!Settings::Get<AnalyticsSettings>().trackMinigameSelections) return;
    auto& first = *definitions.front();
    auto type = first.Value() > 0 ? Analytics::ValueTypes::Positive : Analytics::ValueTypes::Negative;
    Analytics::FireScoreEvent(answer ? answer->resourceId : "na", first.Id(), first.Value(), type, "Minigame",
                              currentElement ? currentElement->resourceId : "na", "");
}

Ref<ScoringDefinition> MinigameExtensions::GetCorrectScoringDef(const Ref<MinigameElementBase>& element,
                                                                const Ref<ResourceElement>& answer) {
    auto found = FindDefinitions(true, element.Get(), answer.Get());
    return found.empty() ? Settings::Get<MinigameSettings>().GetCorrectDefinitionByElementType(element) : found.front();
}

int MinigameExtensions::GetMaxScore(const Ref<MinigameElementBase>& element,
                                    const std::optional<std::string>& scoreCategory) {
    int total = 0;
    if (!element) return total;
    for (auto& answer : element->ScoredAnswers()) {
        // Goes through the same choice as a right answer in play, and takes the first definition
        // where a record has several. Three answers worth 10 each in the wanted category make 30;
        // in another category they add nothing.
        auto definition = GetCorrectScoringDef(element, answer);
        if (!scoreCategory || definition->Category() == *scoreCategory) total += definition->Value();
    }
    return total;
}

int MinigameExtensions::GetMaxScore(const MinigameContainer& container,
                                    const std::optional<std::string>& scoreCategory) {
    int total = 0;
    for (auto& element : container.elements) total += GetMaxScore(element, scoreCategory);
    return total;
}

int MinigameExtensions::GetFullScore(const MinigameContainer& container) {
    int total = 0;
    for (auto& element : container.elements) total += element->FullScore();
    return total;
}

}
