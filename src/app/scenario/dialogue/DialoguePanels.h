#pragma once

#include "binding/Observable.h"
#include "binding/scene/IInitializable.h"
#include "dialogue/nodes/DialogNodeContext.h"
#include "engine/drawing/Sprite.h"
#include "engine/ui/Button.h"
#include "foundation/execution/Execute.h"
#include "gui/texts/RichTextRevealEffect.h"
#include "model/notifications/FeedbackEventMessage.h"
#include "ui/components/XuiMovable.h"

namespace merivo {

/// What an NPC says, and who it is.
class NpcDialoguePanel final : public ObservableComponent {
    TYPE(NpcDialoguePanel, ObservableComponent)
    static void Describe(TypeBuilder<NpcDialoguePanel>& type);

public:
    /// In all scenes.
    static void HidePanel();
    /// Whether lines can be skipped, and show it.
    static bool CanSkip();
    static void SetCanSkip(bool value);
    std::string Text() const { return text; }
    std::string DisplayName() const { return displayName; }
    bool ShowSkipIcon() const { return showSkipIcon; }
    /// The learner has read it. Where it can't be skipped, all of it is there at once.
    void SkipLine();

protected:
    void Created() override;
    void Update() override;

private:
    void HandleText(const DialogTextEvent& message);
    void HandleStart() { Say(""); }
    void HandleLineOver();
    void Hide();
    void Say(const std::string& line);
    void ShowWholeLine();

    /// The name and what else stands around a line, each at the side that suits English.
    std::vector<Ref<UiRect>> aroundLine;
    bool isReadFromRight = false;
    StringObservable text, displayName{"DisplayName"};
    Ref<RichTextRevealEffect> words;
    BoolObservable showSkipIcon;
    Ref<DialogNodeContext> line;
};

/// Feedback slides in for as long as it takes to read, also when the dialogue ends meanwhile, one text after another.
class DialogueFeedbackPanel final : public ObservableComponent {
    TYPE(DialogueFeedbackPanel, ObservableComponent)
    static void Describe(TypeBuilder<DialogueFeedbackPanel>& type);

public:
    void ShowFeedback(const std::string& feedback);
    /// What slides in and out.
    Ref<XuiMovable> Panel() const;
    std::string Body() const { return body; }
    Ref<Sprite> Logo() const { return logo; }

protected:
    void Created() override;
    void Started() override;

private:
    void HandleFeedback(const FeedbackEventMessage& message) { ShowFeedback(message.body); }
    void Hide();
    void Clear();
    void ShowNext();

    StringObservable body;
    SpriteObservable logo;
    BoolObservable isAboutQuiz; ///< which fills the screen
    std::vector<std::string> waiting;
};

/// Gives the learner something to think about. The dialogue goes on once the card is gone.
class DialogueReflectionPanel final : public XuiShowable {
    TYPE(DialogueReflectionPanel, XuiShowable)
    static void Describe(TypeBuilder<DialogueReflectionPanel>& type);

public:
    std::string ReflectionTitle() const { return reflectionTitle; }
    std::string ReflectionText() const { return reflectionText; }
    bool HasImage() const { return hasImage; }
    Ref<Sprite> Image() const { return image; }

protected:
    void OnAwake() override;

private:
    void HandleReflection(const DialogReflectionEvent& message);
    void HandleStart();
    void HandleEnd();
    void HandleContinue();
    void HandleHidden();

    StringObservable reflectionTitle, reflectionText;
    BoolObservable hasImage;
    SpriteObservable image;
    Ref<Button> continueButton;
    Ref<const DialogReflectionEvent> currentEvent; ///< none once it was read
};

/// The clock of a quick decision. It runs from the moment that the learner can see what there is to choose.
class DialogueQuickDecisionTimer final : public ObservableComponent, public IInitializable {
    TYPE(DialogueQuickDecisionTimer, ObservableComponent)
    static void Describe(TypeBuilder<DialogueQuickDecisionTimer>& type);

public:
    void Initialize() override;
    /// Whole seconds.
    std::string TimeLeftString() const { return timeLeftString; }
    /// From 1 to 0, and below once the time is up.
    float TimeLeftPercentage() const { return timeLeftPercentage; }

protected:
    void Update() override;

private:
    void HandleTimerStarted(const DialogEvent::QuickDecisionTimerStarted& message);
    void HandleSelected();
    void HandleEnd();
    void HandleShowStart();
    void HandleShowComplete();
    void ShowTime();

    Ref<XuiShowable> parent;
    StringObservable timeLeftString;
    FloatObservable timeLeftPercentage;
    BoolObservable isNearlyOver;
    Ref<DialogContext> dialogContext;
    float timeLeft = 0, totalTime = 0;
    bool readyToStart = false, isCountingDown = false;
};

}
