#pragma once

#include "model/records/ResourceData.h"
#include "model/scenarios/ScenarioPlayerData.h"

namespace merivo {

class ScenarioCategory;

class UnlockRequirement;

/// What the learner must have done with the scenarios that a requirement is about.
enum class PlaythroughRequirementType { Played = 0, Certified = 1, Perfected = 2 };

/// Requirements that must all be met.
class UnlockRequirementContainer : public ResourceData {
    TYPE(UnlockRequirementContainer, ResourceData)
    static void Describe(TypeBuilder<UnlockRequirementContainer>& type);

public:
    enum class RequirementOutcome { RequirementsMet = 0, RequirementsNotMet = 1, InvalidRequirements = 2 };

    /// That of the first requirement that isn't met.
    RequirementOutcome RequirementsAreMetAndValid() const;
    bool RequirementsAreMet() const { return RequirementsAreMetAndValid() == RequirementOutcome::RequirementsMet; }
    bool RequirementsAreValid() const {
        return RequirementsAreMetAndValid() != RequirementOutcome::InvalidRequirements;
    }
    /// 32 digits.
    std::string RequirementsHash() const;

    std::vector<Ref<UnlockRequirement>> requirements;
};

/// Something that the learner must have achieved before a part of the content appears.
class UnlockRequirement : public ResourceData {
    TYPE(UnlockRequirement, ResourceData)
public:
    using Outcome = UnlockRequirementContainer::RequirementOutcome;

    static DependencyType RequirementTypeAsDependencyType(PlaythroughRequirementType type);
    /// Different for requirements that ask for different things.
    virtual std::string GetHash() const = 0;
    /// Invalid when what it asks about doesn't exist, or when nobody knows how to check it.
    virtual Outcome Check() const { return Outcome::InvalidRequirements; }
};

class ScenarioUnlockRequirement : public UnlockRequirement {
    TYPE(ScenarioUnlockRequirement, UnlockRequirement)
    static void Describe(TypeBuilder<ScenarioUnlockRequirement>& type);

public:
    Outcome Check() const override;
    std::string GetHash() const override;

    std::string scenarioId;
    PlaythroughRequirementType requirementType = PlaythroughRequirementType::Played;
};

/// All scenarios of a category, without its sub-categories.
class ScenarioCategoryUnlockRequirement : public UnlockRequirement {
    TYPE(ScenarioCategoryUnlockRequirement, UnlockRequirement)
    static void Describe(TypeBuilder<ScenarioCategoryUnlockRequirement>& type);

public:
    Outcome Check() const override;
    std::string GetHash() const override;

    std::string scenarioCategoryId;
    PlaythroughRequirementType requirementType = PlaythroughRequirementType::Played;
};

// These look at all scenarios that the learner may play.

class NumberOfScenariosUnlockRequirement : public UnlockRequirement {
    TYPE(NumberOfScenariosUnlockRequirement, UnlockRequirement)
    static void Describe(TypeBuilder<NumberOfScenariosUnlockRequirement>& type);

public:
    Outcome Check() const override;
    std::string GetHash() const override;

    int numberOfScenarios = 0;
    PlaythroughRequirementType requirementType = PlaythroughRequirementType::Played;
};

class PercentageOfScenariosUnlockRequirement : public UnlockRequirement {
    TYPE(PercentageOfScenariosUnlockRequirement, UnlockRequirement)
    static void Describe(TypeBuilder<PercentageOfScenariosUnlockRequirement>& type);

public:
    Outcome Check() const override;
    std::string GetHash() const override;

    int percentageOfScenarios = 0;
    PlaythroughRequirementType requirementType = PlaythroughRequirementType::Played;
};

class NumberOfStarsUnlockRequirement : public UnlockRequirement {
    TYPE(NumberOfStarsUnlockRequirement, UnlockRequirement)
    static void Describe(TypeBuilder<NumberOfStarsUnlockRequirement>& type);

public:
    Outcome Check() const override;
    std::string GetHash() const override { return std::to_string(numberOfStars); }

    int numberOfStars = 0;
};

class PercentageOfStarsUnlockRequirement : public UnlockRequirement {
    TYPE(PercentageOfStarsUnlockRequirement, UnlockRequirement)
    static void Describe(TypeBuilder<PercentageOfStarsUnlockRequirement>& type);

public:
    Outcome Check() const override;
    std::string GetHash() const override { return std::to_string(percentageOfStars); }

    int percentageOfStars = 0;
};

}
