#pragma once

#include "model/records/ResourceReferences.h"
#include "services/config/Settings.h"

namespace merivo {

class MinigameElementBase;

/// What answers are worth where the content doesn't say it.
class MinigameSettings final : public SettingsAsset {
    TYPE(MinigameSettings, SettingsAsset)
    static void Describe(TypeBuilder<MinigameSettings>& type);

public:
    /// By the ids of scoring definitions.
    struct FallbackDefinitions {
        static void Describe(TypeBuilder<FallbackDefinitions>& type);

        ScoringDefinitionReference multipleChoiceCorrect{"Minigames.MultipleChoice.Correct"},
            multipleChoiceIncorrect{"Minigames.MultipleChoice.Incorrect"}, hotSpotCorrect{"Minigames.Hotspot.Correct"},
            hotSpotIncorrect{"Minigames.Hotspot.Incorrect"}, rankingCorrect{"Minigames.Ranking.Correct"},
            rankingIncorrect{"Minigames.Ranking.Incorrect"}, trueFalseCorrect{"Minigames.TrueFalse.Correct"},
            trueFalseIncorrect{"Minigames.TrueFalse.Incorrect"}, swipeCorrect{"Minigames.Swipe.Correct"},
            swipeIncorrect{"Minigames.Swipe.Incorrect"}, bubblesCorrect{"Minigames.Bubbles.Correct"},
            bubblesIncorrect{"Minigames.Bubbles.Incorrect"};
    };

    // There always is one. When the content lacks it, it is made with the default score.
    Ref<ScoringDefinition> GetCorrectDefinitionByElementType(const Ref<MinigameElementBase>& element);
    Ref<ScoringDefinition> GetIncorrectDefinitionByElementType(const Ref<MinigameElementBase>& element);
    /// The group that its answers are scored in.
    static std::string ResolveScoreName(const Ref<MinigameElementBase>& element);

    /// The mark of elements whose answers stay in their order.
    const std::string& GetNoneRandomizedName() const { return nonRandomBoolName; }

    void SetMultipleChoiceDefinitions(const ScoringDefinition& correct, const ScoringDefinition& incorrect);
    void SetHotspotDefinitions(const ScoringDefinition& correct, const ScoringDefinition& incorrect);
    void SetRankingDefinitions(const ScoringDefinition& correct, const ScoringDefinition& incorrect);
    void SetTrueFalseDefinitions(const ScoringDefinition& correct, const ScoringDefinition& incorrect);
    void SetSwipeDefinitions(const ScoringDefinition& correct, const ScoringDefinition& incorrect);
    void SetBubblesDefinitions(const ScoringDefinition& correct, const ScoringDefinition& incorrect);

    FallbackDefinitions fallbackDefinitions;
    int defaultScoreIfDefinitionDoesNotExist = 10;
    std::string nonRandomBoolName = "NonRandomized";

private:
    struct ElementKind;
    static const ElementKind* KindOf(const Ref<MinigameElementBase>& element);
    Ref<ScoringDefinition> MakeDefinition(const Ref<MinigameElementBase>& element, const char* suffix, int sign);
};

}
