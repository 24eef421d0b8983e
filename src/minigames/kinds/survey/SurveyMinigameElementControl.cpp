/*
 * Runs a survey page by publishing promise events and completing the page when they are answered.
 * BeginShowMinigameInternal asks for the survey; Continue then passes the leader and the skip flag
 * to a following survey page, or asks for the outro when the group ends. A failed promise
 * completes the page as well, so the series goes on.
 */
#include "minigames/kinds/survey/SurveyMinigameElementControl.h"

#include "foundation/execution/Execute.h"
#include "minigames/kinds/survey/SurveyEvents.h"

namespace merivo::portrait {

void SurveyMinigameElementControl::Describe(TypeBuilder<SurveyMinigameElementControl>& type) {
    type.Refers(&SurveyMinigameElementControl::surveyGroupLeader)
        .Method("SkipSurvey", &SurveyMinigameElementControl::SkipSurvey);
}

// A page that leads its own group must be left without a leader; it enters itself when it is
// shown.
void SurveyMinigameElementControl::SetSurveyGroupLeader(const Ref<SurveyMinigameBase>& leader) {
    if (leader == Minigame())
        return Console::Error("A survey minigame element cannot have itself as a survey group leader", this);
    surveyGroupLeader = leader;
}

void SurveyMinigameElementControl::CompleteSurvey(const Ref<MinigameElementBase>& element) {
    QuestionComplete().Invoke(New<MinigameElementResult>(nullptr, element, 100.0f, false));
}

void SurveyMinigameElementControl::BeginShowMinigameInternal() {
    HideContinueButton();
    if (skipSurvey) {
        constexpr double atOnce = 0.01; // but not before the host has shown the page
        Execute::Delayed(atOnce, Bind(this, [this] { CompleteSurvey(); }));
        return;
    }
    auto survey = As<SurveyMinigameBase>(Minigame());
    if (!survey) {
        Console::Error("Unable to parse as survey minigame: " + (Minigame() ? Minigame()->ToText() : ""), this);
        return CompleteSurvey();
    }
    // No leader was handed over, so this survey is the first of its group.
    if (!surveyGroupLeader) surveyGroupLeader = survey;
    EventBus::Promise::Publish(New<ShowSurveyMinigame>(survey, surveyGroupLeader))
        .Then(
            this,
            [this](bool isAnswered) {
                // Continue carries the flag to the next page, which then completes without asking.
                // A failure leaves it unset, so the rest of the group is still shown.
                if (!isAnswered) skipSurvey = true;
                CompleteSurvey();
            },
            [this](const std::exception_ptr& problem) {
                Console::Exception(problem, this);
                CompleteSurvey();
            });
}

// True means that the page holds the series back until the outro is answered. The exchange lets
// that happen once, so a later call goes on to the base class.
bool SurveyMinigameElementControl::Continue(VerticalMinigameHandlerPanel& host,
                                            const Ref<QuestionPanel>& upcomingQuestion) {
    if (auto next = As<SurveyMinigameElementControl>(upcomingQuestion)) {
        if (skipSurvey) next->SkipSurvey();
        if (surveyGroupLeader) next->SetSurveyGroupLeader(surveyGroupLeader);
    } else if (surveyGroupLeader && !std::exchange(hasShownOutro, true)) {
        HideContinueButton();
        const Ref<Component> self(this); // the answer can end the series, and this page, inside the call
        EventBus::Promise::Publish(New<SurveyMinigameOutro>(surveyGroupLeader, skipSurvey))
            .Then(
                this, [this] { CompleteSurvey(surveyGroupLeader); },
                [this](const std::exception_ptr&) { CompleteSurvey(surveyGroupLeader); });
        return true;
    }
    return QuestionPanel::Continue(host, upcomingQuestion);
}

}
