/*
 * Describes the fields of the swipe content and puts the answers of both sides together, either in
 * their order for scoring or shuffled for play.
 */
#include "minigames/kinds/swipe/SwipeMinigameElement.h"

#include "foundation/extensions/Sequences.h"

namespace merivo {

void SwipeMinigameElement::Describe(TypeBuilder<SwipeMinigameElement>& type) {
    type.Field("Question", &SwipeMinigameElement::question)
        .Field("IsImageAnswers", &SwipeMinigameElement::isImageAnswers)
        .Field("Left", &SwipeMinigameElement::left)
        .Field("Right", &SwipeMinigameElement::right)
        .Field("EnterDuration", &SwipeMinigameElement::enterDuration)
        .Field("TravelDuration", &SwipeMinigameElement::travelDuration)
        .Field("Interval", &SwipeMinigameElement::interval);
}

void SwipeMinigameElement::CompetenceAnswerBucket::Describe(TypeBuilder<CompetenceAnswerBucket>& type) {
    type.Field("Hint", &CompetenceAnswerBucket::hint).Field("Answers", &CompetenceAnswerBucket::answers);
}

// Searches the list from the front. IsRight asks only the right bucket, so an answer that is in
// both counts as right.
bool SwipeMinigameElement::CompetenceAnswerBucket::IsContained(const Ref<CompetenceAnswer>& answer) const {
    return std::ranges::find(answers, answer) != answers.end();
}

// The left answers come first, then the right ones, each in the order of its bucket.
std::vector<Ref<ResourceElement>> SwipeMinigameElement::ScoredAnswers() const {
    std::vector<Ref<ResourceElement>> all(left.answers.begin(), left.answers.end());
    all.insert(all.end(), right.answers.begin(), right.answers.end());
    return all;
}

std::vector<Ref<CompetenceAnswer>> SwipeMinigameElement::GetRandomizedAnswers() const {
    // This is a copy, so the buckets keep their own answers when the right ones are added and the
    // whole is shuffled.
    auto all = left.answers;
    all.insert(all.end(), right.answers.begin(), right.answers.end());
    return Randomized(all);
}

}
