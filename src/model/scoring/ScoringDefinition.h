#pragma once

#include <optional>

#include "engine/promises/Promise.h"
#include "services/texts/LocalizedString.h"

namespace merivo {

class EventLocation;
class ScoreEventMessage;

/// What one kind of action of the learner is worth.
class ScoringDefinition : public Shared {
    TYPE(ScoringDefinition, Shared)
    static void Describe(TypeBuilder<ScoringDefinition>& type);

public:
    static constexpr std::string_view ConsumerId = "E4C50A1D-714F-463A-ACE2-B04A3B27F217";

    /// Takes the definitions of a document in place of those before. Rejected when there are none.
    static Promise<> Initialize(const std::string& serializedText);

    // By id, whatever its case. `Get` throws when there is none.
    static Ref<ScoringDefinition> TryGet(const std::string& id);
    static Ref<ScoringDefinition> Get(const std::string& id);
    // By exact resource id. These throw before the definitions were loaded.
    static Ref<ScoringDefinition> TryGetByResourceId(const std::string& resourceId);
    static Ref<ScoringDefinition> GetByResourceId(const std::string& resourceId);
    static std::vector<Ref<ScoringDefinition>> GetAll();

    ScoringDefinition() = default;
    /// For what the content lacks; it logs a warning.
    ScoringDefinition(std::string id, std::string category, std::string group, int value);
    [[deprecated("Do not use this.")]] static void SuppressNextDefinitionCreationWarning();

    const std::string& Id() const { return id; }
    const std::string& Category() const { return category; }
    const std::string& Group() const { return group; }
    int Value() const { return value; }
    const std::string& ResourceId() const { return resourceId; }
    const std::vector<LocalizedString>& DisplayNames() const { return displayNames; }
    /// One of its own names by chance; else the text of its id, of a part of the id ("Dialog" for "Dialog.Gain"), or of
    /// its category.
    std::string DisplayName() const;

    // What to publish when the learner has done it.
    Ref<ScoreEventMessage> CreateEvent(std::string descriptionOverride = {});
    Ref<ScoreEventMessage> CreateEvent(std::optional<EventLocation> eventLocation,
                                       std::string descriptionOverride = {});

    bool operator==(const ScoringDefinition& other) const;
    /// The same for equal ones.
    size_t GetHashCode() const;
    std::string ToText() const override;

private:
    std::string id, category, group, resourceId;
    int value = 0;
    std::vector<LocalizedString> displayNames;
    mutable std::string displayNameToken; ///< the one that had a text the last time
};

}
