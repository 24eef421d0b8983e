/*
 * Carries one answer to its button: what to show, whether it is right and, where there is one, its
 * record and scoring. Nothing changes it after construction.
 */
#pragma once

#include "minigames/framework/content/MinigameAnswers.h"
#include "model/scoring/ScoringDefinition.h"

namespace merivo::portrait {

/// An answer as a button offers it.
class QuestionAnswer final : public Shared {
    TYPE(QuestionAnswer, Shared)
public:
    // Text and resource are handed over separately, so an answer can exist without a record.
    QuestionAnswer(Ref<merivo::CompetenceAnswer> answer, std::string resourceId, MediaElement alternative,
                   bool isCorrect, Ref<merivo::ScoringDefinition> scoreDefinition = {})
        : answer(std::move(answer)),
          resourceId(std::move(resourceId)),
          alternative(std::move(alternative)),
          isCorrect(isCorrect),
          scoreDefinition(std::move(scoreDefinition)) {}
    // Reads the record, which therefore must not be null.
    explicit QuestionAnswer(const Ref<merivo::CompetenceAnswer>& answer, bool isCorrect = false)
        : QuestionAnswer(answer, answer->resourceId, answer->alternative, isCorrect) {}

    /// For answers that only their order or their pair makes right.
    static std::vector<Ref<QuestionAnswer>> ForAll(const std::vector<Ref<merivo::CompetenceAnswer>>& answers) {
        std::vector<Ref<QuestionAnswer>> all;
        // Missing records are skipped, so the result can be shorter than the input: from a, none,
        // b come two answers, and b has index 1. None of them is marked as correct.
        for (auto& answer : answers)
            if (answer) all.push_back(New<QuestionAnswer>(answer));
        return all;
    }

    /// The record, for the scorer; none for pages that make their answers up.
    const Ref<merivo::CompetenceAnswer>& CompetenceAnswer() const { return answer; }
    const std::string& AnswerResourceId() const { return resourceId; }
    const MediaElement& Alternative() const { return alternative; }
    bool IsCorrect() const { return isCorrect; }
    const Ref<merivo::ScoringDefinition>& ScoringDefinition() const { return scoreDefinition; }

private:
    // The namespace is needed, because inside the class the bare name means the method above.
    Ref<merivo::CompetenceAnswer> answer;
    std::string resourceId;
    MediaElement alternative;
    bool isCorrect;
    Ref<merivo::ScoringDefinition> scoreDefinition;
};

}
