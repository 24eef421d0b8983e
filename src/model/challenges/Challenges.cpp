/*
 * Reads the challenges of the content from XML and finds them again by identifier or by resource
 * id. Initialize logs and passes the text to ParseChallengeData, which fills one shared list; both
 * lookups go through that list in the order of the document. The Describe functions tell the
 * converter which elements belong to which members.
 */
#include "model/challenges/Challenges.h"

#include "engine/core/PerRun.h"
#include "engine/records/XmlConverter.h"
#include "foundation/extensions/Strings.h"
#include "foundation/logging/Log.h"

namespace merivo {

namespace {

struct ChallengeList {
    static void Describe(TypeBuilder<ChallengeList>& type) {
        type.Named("Challenges").Field("Challenge", &ChallengeList::challenges).Unwrapped().SkipsBadItems();
    }
    std::vector<Ref<Challenge>> challenges;
};
PerRun<ChallengeList> allChallenges;

// The member to compare is passed in, so that both lookups share one loop. It also takes
// resourceId, as a pointer to a member of the base ResourceData converts to one of Challenge. When
// two challenges match, the earlier one is returned.
Ref<Challenge> Find(const std::string& text, std::string Challenge::* member) {
    for (auto& challenge : allChallenges->challenges)
        if (EqualsIgnoringCase((*challenge).*member, text)) return challenge;
    return {};
}

}

void ChallengeFeedback::Describe(TypeBuilder<ChallengeFeedback>& type) {
    type.Field("MinLimit", &ChallengeFeedback::minLimit).Field("Feedback", &ChallengeFeedback::feedback);
}

void PerfectDialogueChallengeTrigger::Describe(TypeBuilder<PerfectDialogueChallengeTrigger>& type) {
    type.Field("ScoreCategories", &PerfectDialogueChallengeTrigger::scoreCategories);
}

void ScoreCategoryChallengeTrigger::Describe(TypeBuilder<ScoreCategoryChallengeTrigger>& type) {
    type.Field("ScoreCategory", &ScoreCategoryChallengeTrigger::scoreCategory);
}

void Challenge::Describe(TypeBuilder<Challenge>& type) {
    // ResourceId is missing here because ResourceData describes it. NamedByClass belongs to the
    // field before it, the trigger, whose class can differ from challenge to challenge.
    type.Field("Identifier", &Challenge::identifier)
        .Field("Name", &Challenge::name)
        .Field("Description", &Challenge::description)
        .Field("Icon", &Challenge::icon)
        .Field("Feedbacks", &Challenge::feedbacks)
        .Field("Trigger", &Challenge::trigger)
        .NamedByClass()
        .Field("HasCombo", &Challenge::hasCombo)
        .Field("ComboCount", &Challenge::comboCount)
        .Field("ComboBonusScoreDefinition", &Challenge::comboBonusScoreDefinition)
        .Field("SingleUseCombo", &Challenge::singleUseCombo);
}

Promise<> Challenges::Initialize(const std::string& serializedChallengeData) {
    Console::Log(Log::Message(TypeOf<Challenge>(), "Challenges downloaded! Parsing challenge data..."));
    ParseChallengeData(serializedChallengeData);
    return Promise<>::Resolved();
}

void Challenges::ParseChallengeData(const std::string& challengeXml) {
    Console::Log(challengeXml);
    // Cleared before reading, so a document that cannot be read leaves no challenges instead of
    // those of the content before.
    allChallenges->challenges.clear();
    if (auto read = XmlConverter::Deserialize<ChallengeList>(challengeXml)) *allChallenges = std::move(*read);
}

Ref<Challenge> Challenges::TryGetByIdentifier(const std::string& identifier) {
    return Find(identifier, &Challenge::identifier);
}

Ref<Challenge> Challenges::TryGetByResourceId(const std::string& resourceId) {
    return Find(resourceId, &Challenge::resourceId);
}

}
