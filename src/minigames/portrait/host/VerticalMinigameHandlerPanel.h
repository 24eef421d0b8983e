#pragma once

#include "engine/input/Unread.h"
#include "gui/panels/FullscreenPanelSlideshow.h"
#include "minigames/framework/MinigameHandlerPanel.h"
#include "minigames/portrait/pages/QuestionPanel.h"

namespace merivo::portrait {

/// Plays elements of all kinds in pages that fill an upright screen. While one is played, the next one lies ready in
/// another slot of the slide show, so that going on only slides there.
///
/// Which page plays an element is the element's own affair: see `MinigameElementBase::PageName`.
class VerticalMinigameHandlerPanel final : public MinigameHandlerPanel<MinigameElementBase> {
    TYPE(VerticalMinigameHandlerPanel, MinigameHandlerPanel<MinigameElementBase>)
    static void Describe(TypeBuilder<VerticalMinigameHandlerPanel>& type);

public:
    MinigameStage Stage() const override { return MinigameStage::Pages; }
    bool CanPlay(const Ref<MinigameElementBase>& element) const override;
    void ForceQuit() override;

    /// The button that goes on.
    void OnContinueClicked();
    void OnAutoContinue();

    const Ref<QuestionPanel>& CurrentQuestionPanel() const { return currentQuestionPanel; }
    const Ref<QuestionPanel>& PreloadedPanel() const { return preloadedPanel; }
    std::string ContinueText() const { return continueText; }
    bool IsContinueButtonEnabled() const { return isContinueButtonEnabled; }
    Ref<MinigameElementBase> GetNextMinigame() const { return Minigamer::NextElement(); }
    void HandleProgressBar() { currentIndex++; }
    /// For pages with several answers. Nothing counts them yet.
    void RegisterExternalProgress() {}
    /// Hears of each element that is shown.
    Action<Ref<MinigameElementBase>> onShowQuestion;

protected:
    void OnAwake() override;
    void Started() override { UpdateThemeColors(); }
    void OnPopulate(const Ref<MinigameElementBase>& element) override;
    /// Also those without a page: the log tells which one is missing, and the series ends.
    bool ShouldHandleFilter(const Ref<MinigameElementBase>& input) override { return input && IsForThisHost(*input); }
    void OnBecameHidden() override;

private:
    /// Once.
    void UpdateThemeColors();
    /// The marks of elements choose among panels. Here they only keep special hosts to what is theirs.
    bool IsForThisHost(const MinigameElementBase& element) const {
        return layout == MinigameLayout::Default || LayoutFilterGeneric(element);
    }
    struct OwnTemplate {
        std::string_view field, page;
        Ref<SceneObject> VerticalMinigameHandlerPanel::* member;
    };
    static const std::vector<OwnTemplate>& OwnTemplates();
    Ref<SceneObject> FindOwnTemplate(const MinigameElementBase& element) const;
    /// None when there is no such page.
    Ref<SceneObject> GetMinigamePanelFor(const Ref<MinigameElementBase>& element) const;
    /// Builds its page in the slot after the present one.
    void Preload(const Ref<MinigameElementBase>& element);
    void PreloadNext(const Ref<QuestionPanel>& shown);
    void ShowPreloadedQuestion(bool snap);
    void OnSlideChanged(const Ref<QuestionPanel>& page, const Ref<QuestionPanel>& left);
    /// Stops it, and destroys it once that is done.
    static void Leave(const Ref<QuestionPanel>& page);
    void UnloadAllPanels();

    /// It does something else from now on.
    void MarkContinueButton(Unread::Kind kind);
    void OnContinueButtonUpdate(const ContinueButtonUpdate& update, Unread::Kind kind = Unread::Kind::Question);
    void OnQuestionComplete(const Result& result);
    void LetGoOn();
    void HandleAutoContinue();
    /// No page of this host comes after the present one.
    bool IsLastElement() const {
        auto next = GetNextMinigame();
        return !next || !IsForThisHost(*next);
    }
    void Deliver(const Result& result);

    // Pages of its own. Without one, it has that which the element names.
    Ref<SceneObject> blanksMinigameElementTemplate, bubblesImageMinigameElementTemplate,
        bubblesTextMinigameElementTemplate, choiceChainMinigameElementTemplate, codeInputMinigameElementTemplate,
        connectMinigameElementTemplate, dialogueMinigameElementTemplate, hotspotMinigameElementTemplate,
        imageCarouselMinigameElementTemplate, infoMinigameElementTemplate, multipleChoiceImagesMinigameElementTemplate,
        multipleChoiceTextMinigameElementTemplate, processStepMinigameElementTemplate,
        quickSwipeMinigameElementTemplate, rankingMinigameElementTemplate, storybookMinigameElementTemplate,
        surveyMinigamePlaceholderTemplate, trueFalseMinigameElementTemplate, userInputMinigameElementTemplate;

    std::vector<Ref<UiRect>> contentTransforms; ///< the slots, each a slide of the show
    Ref<FullscreenPanelSlideshow> slideShow;
    Ref<SceneObject> continueButton;

    bool hasThemeColors = false;
    Ref<QuestionPanel> preloadedPanel, currentQuestionPanel;
    Ref<MinigameElementBase> preloadedElement;           ///< also one that has no page
    Ref<QuestionPanel> lastQuestionPanel;                ///< the one before, which may still be seen
    Ref<QuestionPanel> unloadQuestionPanel;              ///< goes when the next page comes
    Result currentResult;                                ///< what the page has said last
    std::optional<ContinueButtonUpdate> preloadedUpdate; ///< what the next page wants of the button
    int currentIndex = 0;                                ///< how many pages of this series were shown
    bool isBeginning = false, allowAutoContinue = false, hasClickedContinue = false;
    StringObservable continueText;
    BoolObservable isContinueButtonEnabled;
    BoolObservable hasPage; ///< what lies behind the pages is there with them
};

}
