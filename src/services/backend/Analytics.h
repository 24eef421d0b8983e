#pragma once

#include "services/config/Settings.h"

namespace merivo {

/// The run that an event belongs to.
struct AnalyticsContext {
    int playthroughId = 0, scheduleId = 0;
    std::string scenarioToken;
};

/// Which choices of the learner are sent. Those who send them ask.
class AnalyticsSettings : public SettingsAsset {
    TYPE(AnalyticsSettings, SettingsAsset)
    static void Describe(TypeBuilder<AnalyticsSettings>& type);

public:
    bool trackDialogNodeSelection = true, trackMinigameSelections = true;
};

/// Sends events about the learner's run to the event service. Nobody waits for them, and one that doesn't arrive is
/// lost.
class Analytics {
public:
    enum class ValueTypes { None = 0, Positive = 1, Neutral = 2, Negative = 3 };

    /// Base of what an event can carry: its described fields.
    class EventData : public Shared {
        TYPE(EventData, Shared)
    };
    // Include services/backend/AnalyticsEvents.h.
    class ScoreEventData;
    class SurveyMinigameEventData;
    struct ScheduleEvent;

    /// Of the current playthrough; 0 and "na" outside a run.
    static AnalyticsContext DefaultContext();

    // Without a context it is the default one.
    static void FireScheduleEvent(const std::string& eventName, Ref<EventData> eventData);
    static void FireScheduleEvent(const AnalyticsContext& context, const std::string& eventName,
                                  Ref<EventData> eventData);
    /// The value's sign says whether it is positive, unless the type is None.
    static void FireScoreEvent(const std::string& id, const std::string& scoreType, int value, ValueTypes valueType,
                               const std::string& contextType, const std::string& context,
                               const std::string& description);
    static void FireScoreEvent(const AnalyticsContext& analyticsContext, const std::string& id,
                               const std::string& scoreType, int value, ValueTypes valueType,
                               const std::string& contextType, const std::string& context,
                               const std::string& description);
    static void AnswerSurvey(const std::string& minigameId, std::vector<std::string> answers);
    static void AnswerSurvey(const AnalyticsContext& context, const std::string& minigameId,
                             std::vector<std::string> answers);

    /// One page outside the app, opened once.
    class Survey {
    public:
        static const std::string& Url();
        static void SetUrl(std::string url);
        static bool IsRequired();
        static void SetRequired(bool value);
        static void Open();
        static void Reset();
    };
};

}
