/*
 * Carries one scored action of the learner, built from a ScoringDefinition. The points are read
 * from the definition once, at construction, while its category, id and fallback name are asked
 * for at each call. An empty description stands for the definition's own name, which is why the
 * constructor that takes only a location passes an empty text on to the other one.
 */
#pragma once

#include "foundation/events/EventLocation.h"
#include "foundation/events/EventMessage.h"
#include "model/scoring/ScoringDefinition.h"

namespace merivo {

/// The learner did something that counts.
class ScoreEventMessage : public EventMessage {
    TYPE(ScoreEventMessage, EventMessage)
public:
    ScoreEventMessage(Ref<ScoringDefinition> definition, std::optional<EventLocation> location)
        : ScoreEventMessage(std::move(definition), std::string(), std::move(location)) {}
    explicit ScoreEventMessage(Ref<ScoringDefinition> definition, std::string description = {},
                               std::optional<EventLocation> location = {})
        : definition(std::move(definition)),
          score(this->definition->Value()),
          location(std::move(location)),
          description(std::move(description)) {}

    const Ref<ScoringDefinition>& Definition() const { return definition; }
    int Score() const { return score; }
    /// Where it happened, if that can be shown.
    const std::optional<EventLocation>& Location() const { return location; }
    /// What it is called on the screen.
    std::string Description() const { return description.empty() ? definition->DisplayName() : description; }
    /// "Score = [10 @ 'Service'] (Dialog.Friendly)"
    std::string ToText() const override {
        return "Score = [" + std::to_string(score) + " @ '" + definition->Category() + "'] (" + definition->Id() + ")";
    }

private:
    // Must stay declared before score: members are initialised in this order, and score reads
    // this->definition, since the parameter has been moved from by then.
    Ref<ScoringDefinition> definition;
    int score;
    std::optional<EventLocation> location;
    std::string description;
};

}
