/*
 * Defines the records that Analytics fills and sends: an envelope, and the score or survey data it
 * carries. Analytics.h merely declares them, so whoever creates one needs this header.
 */
#pragma once

#include "services/backend/Analytics.h"

namespace merivo {

/// What the event service gets.
struct Analytics::ScheduleEvent {
    static void Describe(TypeBuilder<ScheduleEvent>& type);
    // Has no value when the context's scenario token is empty.
    std::optional<std::string> scenarioId;
    int scheduleId = 0, playthroughId = 0, userId = 0;
    std::string eventName;
    Ref<EventData> eventData;
};

class Analytics::ScoreEventData : public EventData {
    TYPE(ScoreEventData, EventData)
    static void Describe(TypeBuilder<ScoreEventData>& type);

public:
    std::string id, scoreType;
    int value = 0;
    // A word such as "positive", made from the value's sign, or "none"; not the number of the
    // enum.
    std::string valueType;
    std::optional<std::string> contextType, context, description;
};

class Analytics::SurveyMinigameEventData : public EventData {
    TYPE(SurveyMinigameEventData, EventData)
    static void Describe(TypeBuilder<SurveyMinigameEventData>& type);

public:
    std::string minigameResourceId;
    std::vector<std::string> answer;
};

}
