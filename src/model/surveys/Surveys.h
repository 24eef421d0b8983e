#pragma once

#include "model/scenarios/UnlockRequirements.h"
#include "services/texts/LocalizedString.h"

namespace merivo {

template <class T>
class Promise;

/// Invites the learner to answer questions on a web page. What the learner has seen of it is kept at the backend.
class ProjectSurvey : public ResourceData {
    TYPE(ProjectSurvey, ResourceData)
    static void Describe(TypeBuilder<ProjectSurvey>& type);

public:
    bool HasBeenShown() const;
    void MarkAsShown();
    /// Counts down with each call, and begins again after 0: 0, 3, 2, 1, 0, 3 …
    int NotificationCounter();
    int notificationInterval = 3; ///< where it begins again

    // Where the learner's variables have the above.
    std::string SurveyBaseKey() const;
    std::string SurveyHasBeenShownUserVariableKey() const { return SurveyBaseKey() + ".HasBeenShown"; }
    std::string SurveyNotificationCounterUserVariableKey() const { return SurveyBaseKey() + ".NotificationCounter"; }

    bool isActive = false, isRejectable = true;
    std::string icon;
    LocalizedString name, title, description, buttonText, link;
    std::vector<Ref<UnlockRequirementContainer>> unlockRequirements; ///< one of them must be met
};

/// The surveys of the content that are active.
class Surveys {
public:
    using ProjectSurvey = merivo::ProjectSurvey;
    static constexpr std::string_view ConsumerId = "A2521719-4534-4A79-9C79-7A8EF9957DA8";

    /// Takes those of a document in place of all before.
    static Promise<void> Initialize(const std::string& serializedSurveysData);
    /// Also those that aren't active.
    static std::vector<Ref<ProjectSurvey>> DeserializeFromXml(const std::string& serializedSurveysData);
    static std::vector<Ref<ProjectSurvey>> GetAllSurveys();
    /// Those to offer now. Each that is ready shows up at every fourth call only, unless the counter is ignored.
    static std::vector<Ref<ProjectSurvey>> SurveysReadyToTake(bool ignoreCounter);
};

}
