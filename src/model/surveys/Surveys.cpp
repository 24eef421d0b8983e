/*
 * Reads the surveys of the content and decides which of them to offer to the learner. Initialize
 * fills the shared list with the active ones, and SurveysReadyToTake filters that list by
 * requirements, by what was shown before and by a countdown. The last two are kept in the
 * learner's global variables under keys built from SurveyBaseKey, so they don't depend on the
 * loaded document.
 */
#include "model/surveys/Surveys.h"

#include "engine/core/PerRun.h"
#include "engine/records/XmlConverter.h"
#include "foundation/logging/Log.h"
#include "services/backend/IPersistentVariables.h"
#include "services/backend/User.h"
#include "services/config/App.h"

namespace merivo {

using SurveyList = std::vector<Ref<ProjectSurvey>>;

namespace {

struct SurveyDocument {
    static void Describe(TypeBuilder<SurveyDocument>& type) {
        type.Named("Surveys").Field("ProjectSurvey", &SurveyDocument::surveys).Unwrapped().SkipsBadItems();
    }
    SurveyList surveys;
};
PerRun<SurveyList> activeSurveys;

Ref<IPersistentData> Variables() { return User::Variables()->Global(); }

}

void ProjectSurvey::Describe(TypeBuilder<ProjectSurvey>& type) {
    type.Field("IsActive", &ProjectSurvey::isActive)
        .Field("Icon", &ProjectSurvey::icon)
        .Field("Name", &ProjectSurvey::name)
        .Field("Title", &ProjectSurvey::title)
        .Field("Description", &ProjectSurvey::description)
        .Field("UnlockRequirements", &ProjectSurvey::unlockRequirements)
        .Field("ButtonText", &ProjectSurvey::buttonText)
        .Field("Link", &ProjectSurvey::link)
        .Field("IsRejectable", &ProjectSurvey::isRejectable);
}

// The stored state hangs on this text: with another format, company, product or resource id, a
// survey counts as new. The result looks like "Surveys.Company.Product.id", to which the callers
// add ".HasBeenShown" or ".NotificationCounter".
std::string ProjectSurvey::SurveyBaseKey() const {
    return "Surveys." + App::Info::CompanyName() + "." + App::Info::ProductName() + "." + resourceId;
}

bool ProjectSurvey::HasBeenShown() const { return Variables()->GetBool(SurveyHasBeenShownUserVariableKey()); }

void ProjectSurvey::MarkAsShown() { Variables()->SetBool(SurveyHasBeenShownUserVariableKey(), true); }

int ProjectSurvey::NotificationCounter() {
    std::string key = SurveyNotificationCounterUserVariableKey();
    // With nothing stored, 1 - 1 gives 0, so the very first call already lets the survey through.
    // The next one gets -1 and starts again at notificationInterval.
    int counter = Variables()->GetInt(key, 1) - 1;
    if (counter < 0) counter = notificationInterval;
    Variables()->SetInt(key, counter);
    return counter;
}

/// Documents may have something before the list, and may lack its end.
SurveyList Surveys::DeserializeFromXml(const std::string& text) {
    size_t start = text.find("<Surveys");
    if (start == text.npos) throw XmlException("The text has no <Surveys>.");
    std::string list(std::count(text.begin(), text.begin() + start, '\n'), '\n'); // keeps the numbers of the lines
    list += text.substr(start);
    if (list.find("</Surveys>") == list.npos) list += "</Surveys>";
    const size_t first = list.find('>') + 1, last = list.rfind("</Surveys>");
    // If the opening tag lacks its '>', the first one found is that of the closing tag, and first
    // lies behind last; the check keeps the subtraction from wrapping around.
    std::string content = first < last ? list.substr(first, last - first) : "";
    // Only the logged copy loses its line breaks; the parser gets the list with them.
    for (size_t at; (at = content.find("\r\n")) != content.npos;) content.erase(at, 2);
    Console::Log("SURVEY: " + content);
    return XmlConverter::Deserialize<SurveyDocument>(list)->surveys;
}

Promise<> Surveys::Initialize(const std::string& serializedSurveysData) {
    Console::Log(Log::Message(TypeOf<ProjectSurvey>(), "Surveys downloaded! Parsing surveys data..."));
    // Emptied before the parsing, so that no survey of the earlier document is left when that
    // throws.
    activeSurveys->clear();
    *activeSurveys = DeserializeFromXml(serializedSurveysData);
    std::erase_if(*activeSurveys, [](auto& survey) { return !survey->isActive; });
    return Promise<>::Resolved();
}

SurveyList Surveys::GetAllSurveys() { return *activeSurveys; }

// The order of the checks matters, because NotificationCounter writes a new count at each call. It
// runs last, so only surveys that are unlocked and not yet shown count down, and neither an
// offline call nor one with ignoreCounter uses up a step. A survey without requirements is not
// offered, since any_of is false for an empty list.
SurveyList Surveys::SurveysReadyToTake(bool ignoreCounter) {
    SurveyList ready;
    if (App::State::IsOffline()) return ready;
    for (auto& survey : *activeSurveys)
        if (std::ranges::any_of(survey->unlockRequirements, [](auto& each) { return each->RequirementsAreMet(); }) &&
            !survey->HasBeenShown() && (ignoreCounter || survey->NotificationCounter() < 1))
            ready.push_back(survey);
    return ready;
}

}
