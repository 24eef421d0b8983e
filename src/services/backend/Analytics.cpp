/*
 * Turns what happens in a run into JSON events and posts them to the event host. Calls without a
 * context fetch the default one; score and survey calls then fill a data object, and they end in
 * the FireScheduleEvent that takes a context, where the request is built and started. The Describe
 * methods name the fields of what is sent. The survey page stands apart from that: its state is
 * kept in one record per run, and opening it sends no event.
 */
#include "services/backend/Analytics.h"

#include "engine/core/PerRun.h"
#include "engine/device/Device.h"
#include "engine/log/Console.h"
#include "engine/records/JsonConverter.h"
#include "foundation/networking/HttpRequestHelper.h"
#include "services/backend/AnalyticsEvents.h"
#include "services/backend/Playthrough.h"
#include "services/backend/User.h"
#include "services/backend/replies/Product.h"
#include "services/config/App.h"
#include "services/config/DeploymentSettings.h"

namespace merivo {

namespace {

// wasOpened isn't tied to the url: setting another one leaves it as it was, so that a second page
// opens only after Reset.
struct SurveyPage {
    std::string url;
    bool isRequired = false, wasOpened = false;
};
PerRun<SurveyPage> survey;

// For the optional fields of the events: an empty text becomes no value at all.
std::optional<std::string> UnlessEmpty(const std::string& text) {
    return text.empty() ? std::nullopt : std::optional(text);
}

}

// The strings are the names in the record, whatever the members are called. Renaming a member
// changes nothing for the receiver, changing a string does.
void Analytics::ScheduleEvent::Describe(TypeBuilder<ScheduleEvent>& type) {
    type.Field("ScenarioId", &ScheduleEvent::scenarioId)
        .Field("ScheduleId", &ScheduleEvent::scheduleId)
        .Field("PlaythroughId", &ScheduleEvent::playthroughId)
        .Field("UserId", &ScheduleEvent::userId)
        .Field("EventName", &ScheduleEvent::eventName)
        .Field("EventData", &ScheduleEvent::eventData);
}

void Analytics::ScoreEventData::Describe(TypeBuilder<ScoreEventData>& type) {
    type.Field("Id", &ScoreEventData::id)
        .Field("ScoreType", &ScoreEventData::scoreType)
        .Field("Value", &ScoreEventData::value)
        .Field("ValueType", &ScoreEventData::valueType)
        .Field("ContextType", &ScoreEventData::contextType)
        .Field("Context", &ScoreEventData::context)
        .Field("Description", &ScoreEventData::description);
}

void Analytics::SurveyMinigameEventData::Describe(TypeBuilder<SurveyMinigameEventData>& type) {
    type.Field("MinigameResourceId", &SurveyMinigameEventData::minigameResourceId)
        .Field("Answer", &SurveyMinigameEventData::answer);
}

void AnalyticsSettings::Describe(TypeBuilder<AnalyticsSettings>& type) {
    type.Field("TrackDialogNodeSelection", &AnalyticsSettings::trackDialogNodeSelection)
        .Field("TrackMinigameSelections", &AnalyticsSettings::trackMinigameSelections);
}

// The order counts: a current run replaces the whole context and puts 0 for the schedule, so the
// schedule's id is filled in afterwards. The two don't depend on each other: without a run, but
// with a product whose schedule has the id 7, the result is playthrough 0, schedule 7 and "na".
AnalyticsContext Analytics::DefaultContext() {
    AnalyticsContext context{0, 0, "na"};
    if (auto& run = Playthrough::Current()) context = {run->Id(), 0, run->ScenarioToken()};
    if (auto product = App::Info::Product(); product && product->schedule) context.scheduleId = product->schedule->id;
    return context;
}

void Analytics::FireScheduleEvent(const std::string& eventName, Ref<EventData> eventData) {
    FireScheduleEvent(DefaultContext(), eventName, std::move(eventData));
}

void Analytics::FireScheduleEvent(const AnalyticsContext& context, const std::string& eventName,
                                  Ref<EventData> eventData) {
    const auto& settings = Settings::Get<DeploymentSettings>();
    // Filled by position, so this order has to be that of the members of ScheduleEvent. The
    // schedule comes before the playthrough here, the other way round than in AnalyticsContext; as
    // both are int, the compiler wouldn't notice a swap.
    ScheduleEvent event{UnlessEmpty(context.scenarioToken),
                        context.scheduleId,
                        context.playthroughId,
                        User::Id(),
                        eventName,
                        std::move(eventData)};
    // The path brings its own slash, so the host is expected without one at its end.
    auto request = HttpRequestHelper::Post(settings.eventHost + "/prod/scheduleevent", JsonConverter::Serialize(event));
    request->SetHeader("x-api-key", settings.eventKey);
    // No listener is attached, so neither the answer nor a failure gets back to the caller.
    request->Start();
}

void Analytics::FireScoreEvent(const std::string& id, const std::string& scoreType, int value, ValueTypes valueType,
                               const std::string& contextType, const std::string& context,
                               const std::string& description) {
    FireScoreEvent(DefaultContext(), id, scoreType, value, valueType, contextType, context, description);
}

void Analytics::FireScoreEvent(const AnalyticsContext& analyticsContext, const std::string& id,
                               const std::string& scoreType, int value, ValueTypes valueType,
                               const std::string& contextType, const std::string& context,
                               const std::string& description) {
    auto data = New<ScoreEventData>();
    data->id = id;
    data->scoreType = scoreType;
    data->value = value;
    // Of the type passed in, only None matters. A value of -3 sent as Positive goes out as
    // "negative", and 0 as "neutral"; with None it is "none" for whatever value.
    data->valueType = valueType == ValueTypes::None ? "none"
                      : value > 0                   ? "positive"
                      : value < 0                   ? "negative"
                                                    : "neutral";
    data->contextType = UnlessEmpty(contextType);
    data->context = UnlessEmpty(context);
    data->description = UnlessEmpty(description);
    FireScheduleEvent(analyticsContext, "Score", data);
}

void Analytics::AnswerSurvey(const std::string& minigameId, std::vector<std::string> answers) {
    AnswerSurvey(DefaultContext(), minigameId, std::move(answers));
}

void Analytics::AnswerSurvey(const AnalyticsContext& context, const std::string& minigameId,
                             std::vector<std::string> answers) {
    auto data = New<SurveyMinigameEventData>();
    data->minigameResourceId = minigameId;
    data->answer = std::move(answers);
    FireScheduleEvent(context, "PellamSurvey", data);
}

const std::string& Analytics::Survey::Url() { return survey->url; }
void Analytics::Survey::SetUrl(std::string url) { survey->url = std::move(url); }
bool Analytics::Survey::IsRequired() { return survey->isRequired; }
void Analytics::Survey::SetRequired(bool value) { survey->isRequired = value; }
// Lets Open show the page once more; the url and whether it is required stay.
void Analytics::Survey::Reset() { survey->wasOpened = false; }

// A survey that isn't required gets a warning and is opened all the same. Without a url it ends
// before wasOpened is set, so a later call, once there is a url, still opens the page. Further
// calls after that do nothing until Reset.
void Analytics::Survey::Open() {
    if (!survey->isRequired) Console::Warning("A survey has not been explictly required.");
    if (survey->url.empty()) return Console::Error("Survey.Url not set.");
    if (!std::exchange(survey->wasOpened, true)) Device::OpenUrl(survey->url);
}

}
