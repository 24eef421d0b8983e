#pragma once

#include "engine/ui/Image.h"
#include "minigames/framework/MinigameHandlerPanel.h"
#include "minigames/framework/landscape/AnswerList.h"
#include "minigames/framework/landscape/MediaElementView.h"
#include "minigames/kinds/hotspot/HotspotMinigameElement.h"

namespace merivo {

/// A place of the picture that can be found. It can't be seen before.
class SelectableHotspotAnswer final : public SelectableListAlternative<Ref<HotspotAnswer>> {
    TYPE(SelectableHotspotAnswer, SelectableListAlternative<Ref<HotspotAnswer>>)
    static void Describe(TypeBuilder<SelectableHotspotAnswer>& type);

public:
    bool IsCircleShape() const { return isCircleShape; }
    void Place();
    void ShowFound();
    /// That nobody has found it.
    void ShowHint();
    void CancelHint();

protected:
    void OnInitialize() override;
    void OnDataSet() override;
    void Update() override;

private:
    BoolObservable isCircleShape;
    Ref<Tween> appearing;
};

/// The picture, with its places. Clicks beside them are heard here.
class HotspotSelectionView final : public AnswerList<Ref<HotspotAnswer>, SelectableHotspotAnswer>,
                                   public IPointerClick {
    using Base = AnswerList<Ref<HotspotAnswer>, SelectableHotspotAnswer>;
    TYPE(HotspotSelectionView, Base)
    static void Describe(TypeBuilder<HotspotSelectionView>& type);

public:
    IEngineEvent<>& OnBackgroundClicked() { return onBackgroundClicked; }
    void OnPointerClick(PointerData&) override { onBackgroundClicked.Invoke(); }

    /// Counts one click more.
    void SetNumberOfSelectedString();
    /// Those that nobody has found, after a moment.
    void ShowTheCorrectOnes();
    /// Takes all marks away, also those that would still come.
    void CancelShowCorrect();
    /// Makes the frame as wide as the picture.
    void SetWidth(float aspectRatio);

protected:
    void OnBeforePopulate() override;
    void OnAfterPopulate() override;

private:
    Ref<RichTextUi> numberOfAnswersText;
    Ref<Image> frame;
    Ref<Tween> textTweener; ///< the counter's last swing
    Ref<IDeferredExecution> hints;
    int answersCount = -1;
    Event<> onBackgroundClicked;
};

/// Lets the learner find places in a picture, with as many clicks as there are places.
class HotspotPanel : public MinigameHandlerPanel<HotspotMinigameElement> {
    TYPE(HotspotPanel, MinigameHandlerPanel<HotspotMinigameElement>)
    static void Describe(TypeBuilder<HotspotPanel>& type);

public:
    bool ValidateElement(const Ref<HotspotMinigameElement>& element, std::string& error) override;
    void OnPopulate(const Ref<HotspotMinigameElement>& element) override;
    void ForceQuit() override { Progress(true); }

    virtual void OnSelected(const Ref<SelectableHotspotAnswer>& region);
    virtual void OnBackgroundClicked();
    /// Lets the learner go on when all clicks are used.
    virtual void PublishResult();
    /// Ends the element.
    void Progress(bool quit);
    float GetCorrectPercent() const;

protected:
    void OnAwake() override;

private:
    bool HasClicksLeft() const;

    Ref<MediaElementView> mediaElementView;
    Ref<HotspotSelectionView> hotspotSelectionView;
    Ref<Button> continueButton;
    std::vector<Ref<HotspotAnswer>> places, selectedAnswers;
    int clickCounter = 0;
};

}
