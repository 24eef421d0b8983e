#pragma once

#include "binding/Command.h"
#include "engine/promises/Promise.h"
#include "engine/ui/LayoutElement.h"
#include "foundation/events/EventLocation.h"
#include "minigames/framework/MinigameResult.h"
#include "minigames/portrait/Util.h"
#include "minigames/portrait/pages/TimeBonus.h"

namespace merivo {

class AudioClip;
struct MediaElement;

namespace portrait {

class MediaPanel;
class VerticalMinigameHandlerPanel;

/// What a page wants of the button below it, which all pages share.
struct ContinueButtonUpdate {
    static void Describe(TypeBuilder<ContinueButtonUpdate>& type);

    bool isEnabled = false;
    std::string text;
};
using ContinueButtonUpdateEvent = Event<ContinueButtonUpdate>;

/// Base of the pages that play one element each. The host fills a page ahead of its time, shows it, and takes it away:
///
///     SetMinigame > BeginShowMinigame > EndShowMinigame > Continue … > StopMinigame > Unload
///
/// A page reads its element in `OnMinigameSet`, begins in `BeginShowMinigameInternal`, scores each answer with `Score`,
/// and ends with `Complete`.
class QuestionPanel : public ObservableComponent, public ITimeBonusHandler {
    TYPE(QuestionPanel, ObservableComponent)
    static void Describe(TypeBuilder<QuestionPanel>& type);

public:
    // The host's calls, in this order.
    void SetMinigame(const Ref<MinigameElementBase>& element);
    /// It becomes the page that is played.
    void BeginShowMinigame();
    /// It has arrived on the screen.
    virtual void EndShowMinigame() { isShown = true; }
    /// The learner pressed the button that goes on. True when the page takes that for a step of its own, such as
    /// checking the answer; the result comes later then.
    virtual bool Continue(VerticalMinigameHandlerPanel& host, const Ref<QuestionPanel>& upcomingQuestion);
    /// It is played no longer, but may still be seen.
    Promise<> StopMinigame(const std::vector<std::string>& upcomingDependencies = {});
    /// Nobody hears it any more, and what it has loaded may go. Its end brings this too.
    void Unload();

    const Ref<MinigameElementBase>& Minigame() const { return minigame; }
    /// The host goes on by itself when the page is complete.
    virtual bool ShouldAutoContinue() const { return shouldAutoContinue; }
    /// It hides what lies behind the pages.
    virtual bool HasGround() const { return true; }
    bool IsShown() const { return isShown; }
    bool IsPanelActive() const { return isPanelActive; }
    Event<Ref<MinigameElementResult>>& QuestionComplete() { return questionComplete; }
    ContinueButtonUpdateEvent& ContinueButtonUpdate() { return continueButtonUpdate; }

    // The question, spoken.
    void PlayAudio();
    void StopAudio();
    const Ref<ButtonCommand>& PlayAudioCommand();
    const Ref<ButtonCommand>& StopAudioCommand();
    bool HasAudio() const { return hasAudio; }
    bool CanPlaySound() const { return canPlaySound; }
    bool CanPauseSound() const { return canPauseSound; }

    // Time. Nothing gives the bonus yet.
    float TimeBonusGracePeriod() const override;
    float TimeBonusPeriod() const override;
    TimeBonusBehaviour GetTimeBonusConfig() const override { return TimeBonusBehaviour::None; }
    int GetTimeBonus(float timeSpent, int maxTimeBonus) const final;
    /// In seconds since the app started; none until the learner can answer.
    const std::optional<float>& GameStartTime() const { return gameStartTime; }

    std::optional<LocalizedString> GetErrorFeedback() const;
    /// What there may be articles about.
    virtual std::string GetWikiWords() const { return {}; }

    /// Where the score of an answer floats: over the middle of its button.
    static Vector2 GetEventPosition(const Component& button);

protected:
    virtual void OnMinigameSet() {}
    virtual void BeginShowMinigameInternal() = 0;
    virtual void StopMinigameInternal() {}
    virtual void OnUnload() {}
    /// Overrides call it.
    void OnDestroyed() override;
    void SetShouldAutoContinue(bool value) { shouldAutoContinue = value; }

    // The button that goes on.
    void ShowContinueButton(std::string text) { continueButtonUpdate.Invoke({true, std::move(text)}); }
    void HideContinueButton() { continueButtonUpdate.Invoke({}); }
    /// For pages that can be answered from the start. Keys may still be with the button, which led here: it would
    /// answer before anybody has looked, so they go to the answers.
    void ShowAnswerButton();
    /// For who has typed the answer: Enter gives it.
    void LeadKeysToButton();
    /// Keys that come from the button would begin with what is next to that.
    void BeginKeysAtTop();

    /// Each answer once, right or wrong.
    void Score(bool isCorrect, const EventLocation& location, const Ref<ResourceElement>& answer = {});
    void ScoreAbove(const Component& button, bool isCorrect, const Ref<ResourceElement>& answer = {}) {
        Score(isCorrect, EventLocation::Screen(GetEventPosition(button)), answer);
    }
    /// The element is answered, and one can go on. `Util::Percent(found, all)` counts.
    void Complete(float correctPercent);
    /// For elements without anything to answer: nobody gets stuck there. The log says which one it was.
    void CompleteEmpty(const std::string& whatIsMissing);

    /// The element as the kind that the page is for. Another one is reported, and none.
    template <class T>
    Ref<T> MinigameAs(const std::string& problem = {}) {
        auto element = As<T>(minigame);
        if (!element)
            Console::Error(problem.empty() ? GetType().Name() + " created without the correct data" : problem, this);
        return element;
    }
    /// What there is to see and to hear of a question. Without anything to see, its text spreads.
    void ShowMedia(const MediaElement& question, const Ref<MediaPanel>& panel, const Ref<LayoutElement>& text);
    /// The question has the room of the picture that there isn't, and larger letters. Pages needn't name it.
    static void SpreadText(const Ref<LayoutElement>& text);

    void InitializeAudio(const std::string& audioResourceId);
    void SetGameStartTimeToNow();
    void SetGameEndTimeToNow();

private:
    void InitializeGameStartTime();
    int NumAnswers() const { return minigame ? minigame->GetNumAnswers() : 0; }

    Ref<MinigameElementBase> minigame;
    Event<Ref<MinigameElementResult>> questionComplete;
    ContinueButtonUpdateEvent continueButtonUpdate;
    BoolObservable hasAudio, canPlaySound, canPauseSound;
    Ref<AudioClip> questionClip;
    Ref<ButtonCommand> playAudio, stopAudio;
    int audioPlayNumber = 0;
    bool shouldAutoContinue = false, isShown = false, isPanelActive = false, hasStarted = false, isUnloaded = false;
    std::optional<float> gameStartTime, gameEndTime;
};

}

}
