/*
 * Describes the fields of the survey kinds and handles how a survey appears: what it takes from
 * the leader of its group, and whether it has already been spawned once. That last flag lives in
 * the user's schedule under a key built from the app and the survey's id.
 */
#include "minigames/kinds/survey/SurveyMinigames.h"

#include "services/backend/IPersistentVariables.h"
#include "services/backend/PersistentDataClient.h"
#include "services/backend/User.h"
#include "services/config/App.h"

namespace merivo {

void SurveyMinigameBase::Describe(TypeBuilder<SurveyMinigameBase>& type) {
    type.Field("Question", &SurveyMinigameBase::question)
        .Field("HasIntro", &SurveyMinigameBase::hasIntro)
        .Field("HasOutro", &SurveyMinigameBase::hasOutro)
        .Field("CanSkip", &SurveyMinigameBase::canSkip)
        .Field("SpawnChance", &SurveyMinigameBase::spawnChance)
        .Field("SpawnSingle", &SurveyMinigameBase::spawnSingle)
        .Field("SpawnOnlyOnce", &SurveyMinigameBase::spawnOnlyOnce);
}

// The question, the id and `spawnOnlyOnce` stay the survey's own, so members of one group can
// still differ in whether they come back.
void SurveyMinigameBase::PopulateFromGroupLeader(const SurveyMinigameBase& leader) {
    canSkip = leader.canSkip;
    hasIntro = leader.hasIntro;
    hasOutro = leader.hasOutro;
    spawnChance = leader.spawnChance;
    spawnSingle = leader.spawnSingle;
}

// With company "A", product "B" and id "q7" this gives
// "SurveyMinigames.A.B.q7.HasSpawnedOnlyOnce". If a part changes, flags stored before are no
// longer found.
std::string SurveyMinigameBase::SpawnKey() const {
    return "SurveyMinigames." + App::Info::CompanyName() + "." + App::Info::ProductName() + "." + resourceId +
           ".HasSpawnedOnlyOnce";
}

bool SurveyMinigameBase::HasSpawnedOnlyOnce() const {
    auto variables = User::Variables(); // none before the sign-in
    // Without variables the answer is false, so the survey counts as not yet spawned.
    return variables && variables->Schedule()->GetBool(SpawnKey());
}

void SurveyMinigameBase::MarkSpawnedOnlyOnce() { User::Variables()->Schedule()->SetBool(SpawnKey(), true); }

void SurveyMultipleChoiceMinigame::Describe(TypeBuilder<SurveyMultipleChoiceMinigame>& type) {
    type.Field("Answers", &SurveyMultipleChoiceMinigame::answers);
}

void SurveyRankingMinigame::Describe(TypeBuilder<SurveyRankingMinigame>& type) {
    type.Field("Answers", &SurveyRankingMinigame::answers);
}

void SurveySliderMinigame::Describe(TypeBuilder<SurveySliderMinigame>& type) {
    type.Field("From", &SurveySliderMinigame::from).Field("To", &SurveySliderMinigame::to);
}

}
