/*
 * Registers the kinds of elements, names their document fields and holds the logic that is too
 * long for the header. That logic is mostly about answers: counting the right ones, collecting
 * those that are scored, and mixing the cards of a swipe. Surveys add a flag that remembers
 * whether one has appeared, stored in the user's variables under a key made from its id.
 * `AddMinigameElements` has to run before documents with these kinds can be read.
 */
#include "minigames/framework/content/MinigameElements.h"

#include "engine/log/Console.h"
#include "foundation/extensions/Sequences.h"
#include "services/backend/OnlineVariablesClient.h"
#include "services/backend/PersistentDataClient.h"
#include "services/backend/User.h"
#include "services/config/App.h"

namespace merivo {

// A new kind needs an entry here besides its class. `MultipleChoiceMinigameElement` and
// `SurveyMinigameBase` are left out, as they only serve as bases and have protected constructors.
void AddMinigameElements() {
    Types::Add<HotspotRectangle, HotspotCircle>();
    Types::Add<MultipleChoiceTextMinigameElement, MultipleChoiceImagesMinigameElement, ImageCarouselMinigameElement>();
    Types::Add<BubblesMinigameElement, HotspotMinigameElement, RankingMinigameElement, SwipeMinigameElement>();
    Types::Add<TrueFalseMinigameElement, ConnectMinigameElement, ChoiceChainMinigameElement>();
    Types::Add<CodeInputMinigameElement, UserInputMinigameElement, BlanksMinigameElement>();
    Types::Add<InfoMinigameElement, DialogueMinigameElement>();
    Types::Add<SurveyMultipleChoiceMinigame, SurveyRankingMinigame, SurveySliderMinigame, SurveyFreeTextMinigame>();
}

// Has a name of its own because, inside the classes below, `CountCorrect` finds the member without
// parameters, which hides the free function.
static int CountCorrectIn(const std::vector<Ref<MultipleChoiceAnswer>>& answers) {
    return static_cast<int>(std::ranges::count_if(answers, [](auto& answer) { return answer && answer->isCorrect; }));
}

// The strings are the names in the documents. A member can be renamed freely, but changing its
// string cuts it off from content that already exists.
void MultipleChoiceMinigameElement::Describe(TypeBuilder<MultipleChoiceMinigameElement>& type) {
    type.Field("Question", &MultipleChoiceMinigameElement::question)
        .Field("NumCorrect", &MultipleChoiceMinigameElement::numCorrect)
        .Field("NumCorrectRequired", &MultipleChoiceMinigameElement::numCorrectRequired)
        .Field("Answers", &MultipleChoiceMinigameElement::answers);
}

int MultipleChoiceMinigameElement::CountCorrect() const { return CountCorrectIn(answers); }

// Keeps the order of the content, which matters when `FullScore` cuts the list to the number of
// answers asked for. Wrong answers and gaps are left out, so the list may be empty.
std::vector<Ref<ResourceElement>> MultipleChoiceMinigameElement::ScoredAnswers() const {
    std::vector<Ref<ResourceElement>> correct;
    for (auto& answer : answers)
        if (answer && answer->isCorrect) correct.push_back(answer);
    return correct;
}

// Names just what this kind adds; the question and the answers are named by the base class.
void MultipleChoiceImagesMinigameElement::Describe(TypeBuilder<MultipleChoiceImagesMinigameElement>& type) {
    type.Field("AnswerCount", &MultipleChoiceImagesMinigameElement::answerCount);
}

void BubblesMinigameElement::Describe(TypeBuilder<BubblesMinigameElement>& type) {
    type.Field("Question", &BubblesMinigameElement::question)
        .Field("NumCorrect", &BubblesMinigameElement::numCorrect)
        .Field("IsImageAnswers", &BubblesMinigameElement::isImageAnswers)
        .Field("NumCorrectRequired", &BubblesMinigameElement::numCorrectRequired)
        .Field("Answers", &BubblesMinigameElement::answers);
}

int BubblesMinigameElement::CountCorrect() const { return CountCorrectIn(answers); }

// With three right answers and `numCorrectRequired` at 2, text bubbles ask for 2 and pictures for
// 3. A required number of 0 means that none is set, and then both ask for 3.
int BubblesMinigameElement::GetNumAnswers() const {
    // Warns only where the ignored number would have made a difference. The warning comes with
    // every call, not once per element.
    if (isImageAnswers && numCorrectRequired != 0 && numCorrectRequired != CountCorrect())
        Console::Warning("Required num answers for bubbles images ignores NumCorrectRequired");
    // The required number is taken as it stands, even when it is higher than the count of right
    // answers.
    return !isImageAnswers && numCorrectRequired != 0 ? numCorrectRequired : CountCorrect();
}

void HotspotMinigameElement::Describe(TypeBuilder<HotspotMinigameElement>& type) {
    type.Field("Question", &HotspotMinigameElement::question)
        .Field("Answers", &HotspotMinigameElement::answers)
        .Field("NumCorrectRequired", &HotspotMinigameElement::numCorrectRequired);
}

void RankingMinigameElement::Describe(TypeBuilder<RankingMinigameElement>& type) {
    type.Field("Question", &RankingMinigameElement::question).Field("Answers", &RankingMinigameElement::answers);
}

// The two sides are fields with a structure of their own, whose parts
// `CompetenceAnswerBucket::Describe` names.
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

// Searches the list from the start, which costs time in proportion to its length. An empty bucket
// contains nothing.
bool SwipeMinigameElement::CompetenceAnswerBucket::IsContained(const Ref<CompetenceAnswer>& answer) const {
    return std::ranges::find(answers, answer) != answers.end();
}

// Each card has a side where it belongs, so all of them can earn points. The length equals
// `GetNumAnswers`, and `FullScore` therefore cuts nothing off: three cards on the left and two on
// the right give five.
std::vector<Ref<ResourceElement>> SwipeMinigameElement::ScoredAnswers() const {
    std::vector<Ref<ResourceElement>> all(left.answers.begin(), left.answers.end());
    all.insert(all.end(), right.answers.begin(), right.answers.end());
    return all;
}

// Mixes a copy, so the buckets stay as they are and `IsRight` can still tell where a card belongs.
std::vector<Ref<CompetenceAnswer>> SwipeMinigameElement::GetRandomizedAnswers() const {
    auto all = left.answers;
    all.insert(all.end(), right.answers.begin(), right.answers.end());
    return Randomized(all);
}

void TrueFalseMinigameElement::Describe(TypeBuilder<TrueFalseMinigameElement>& type) {
    type.Field("Question", &TrueFalseMinigameElement::question).Field("Answer", &TrueFalseMinigameElement::answer);
}

void ConnectMinigameElement::Describe(TypeBuilder<ConnectMinigameElement>& type) {
    type.Field("Question", &ConnectMinigameElement::question).Field("Answers", &ConnectMinigameElement::answers);
}

// The pairs are kept in the order of the document, and `GetNumAnswers` goes by their number.
void ChoiceChainMinigameElement::Describe(TypeBuilder<ChoiceChainMinigameElement>& type) {
    type.Field("IsImageAnswers", &ChoiceChainMinigameElement::isImageAnswers)
        .Field("Question", &ChoiceChainMinigameElement::question)
        .Field("AnswerPairs", &ChoiceChainMinigameElement::answerPairs);
}

void CodeInputMinigameElement::Describe(TypeBuilder<CodeInputMinigameElement>& type) {
    type.Field("Question", &CodeInputMinigameElement::question)
        .Field("Answer", &CodeInputMinigameElement::answer)
        .Field("Prefix", &CodeInputMinigameElement::prefix)
        .Field("Postfix", &CodeInputMinigameElement::postfix);
}

// The main answer and the alternatives are separate fields, so whoever checks an input has to look
// at both.
void UserInputMinigameElement::Describe(TypeBuilder<UserInputMinigameElement>& type) {
    type.Field("Question", &UserInputMinigameElement::question)
        .Field("Answer", &UserInputMinigameElement::answer)
        .Field("Alternatives", &UserInputMinigameElement::alternatives);
}

void BlanksMinigameElement::Describe(TypeBuilder<BlanksMinigameElement>& type) {
    type.Field("Statement", &BlanksMinigameElement::statement)
        .Field("IncorrectAnswers", &BlanksMinigameElement::incorrectAnswers)
        .Field("Image", &BlanksMinigameElement::image);
}

void InfoMinigameElement::Describe(TypeBuilder<InfoMinigameElement>& type) {
    type.Field("Info", &InfoMinigameElement::info);
}

void DialogueMinigameElement::Describe(TypeBuilder<DialogueMinigameElement>& type) {
    type.Field("DialogueId", &DialogueMinigameElement::dialogueId)
        .Field("Background", &DialogueMinigameElement::background);
}

// These fields hold for each kind of survey; the kinds name only their own additions further down.
void SurveyMinigameBase::Describe(TypeBuilder<SurveyMinigameBase>& type) {
    type.Field("Question", &SurveyMinigameBase::question)
        .Field("HasIntro", &SurveyMinigameBase::hasIntro)
        .Field("HasOutro", &SurveyMinigameBase::hasOutro)
        .Field("CanSkip", &SurveyMinigameBase::canSkip)
        .Field("SpawnChance", &SurveyMinigameBase::spawnChance)
        .Field("SpawnSingle", &SurveyMinigameBase::spawnSingle)
        .Field("SpawnOnlyOnce", &SurveyMinigameBase::spawnOnlyOnce);
}

// Copies values once, so later changes to the leader don't come through. The question stays the
// survey's own. `spawnOnlyOnce` stays too, which fits the stored flag: that one is kept for each
// survey by its id, not for the group.
void SurveyMinigameBase::PopulateFromGroupLeader(const SurveyMinigameBase& leader) {
    canSkip = leader.canSkip;
    hasIntro = leader.hasIntro;
    hasOutro = leader.hasOutro;
    spawnChance = leader.spawnChance;
    spawnSingle = leader.spawnSingle;
}

// For a survey with the id "s1" the key ends in ".s1.HasSpawnedOnlyOnce". Company and product keep
// the flags of different apps apart. Changing any part of the key, or the id, makes surveys that
// have already appeared look new.
std::string SurveyMinigameBase::SpawnKey() const {
    return "SurveyMinigames." + App::Info::CompanyName() + "." + App::Info::ProductName() + "." + resourceId +
           ".HasSpawnedOnlyOnce";
}

// Reads the stored flag alone and doesn't ask whether `spawnOnlyOnce` is set; the caller has to
// combine the two.
bool SurveyMinigameBase::HasSpawnedOnlyOnce() const { return User::Variables()->Schedule()->GetBool(SpawnKey()); }

// Must use the same key as the query above. Calling it again changes nothing, and nothing here
// ever sets the flag back.
void SurveyMinigameBase::MarkSpawnedOnlyOnce() { User::Variables()->Schedule()->SetBool(SpawnKey(), true); }

void SurveyMultipleChoiceMinigame::Describe(TypeBuilder<SurveyMultipleChoiceMinigame>& type) {
    type.Field("Answers", &SurveyMultipleChoiceMinigame::answers);
}

void SurveyRankingMinigame::Describe(TypeBuilder<SurveyRankingMinigame>& type) {
    type.Field("Answers", &SurveyRankingMinigame::answers);
}

// Both ends are only labels; no range of numbers is described here.
void SurveySliderMinigame::Describe(TypeBuilder<SurveySliderMinigame>& type) {
    type.Field("From", &SurveySliderMinigame::from).Field("To", &SurveySliderMinigame::to);
}

}
