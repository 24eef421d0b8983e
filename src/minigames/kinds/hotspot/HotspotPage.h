#pragma once

#include "minigames/kinds/hotspot/HotspotMinigameElement.h"
#include "minigames/portrait/pages/QuestionPanel.h"

namespace merivo {

class Image;
class PointerData;
class Sprite;

namespace portrait {

class HotspotCorrectAnswerFeedback;
class HotspotIncorrectAnswerFeedback;
class RemainingAnswersIndicator;

/// Base of the pages that ask for places in a picture. There are as many taps as places to find, and a tap beside them
/// all is a miss. Where a picture never comes, all taps miss.
class HotspotPage : public QuestionPanel {
    TYPE(HotspotPage, QuestionPanel)
    static void Describe(TypeBuilder<HotspotPage>& type);

public:
    struct CorrectHotspot {
        static void Describe(TypeBuilder<CorrectHotspot>& type);
        Ref<merivo::Graphic> graphic; ///< catches the taps, and can't be seen
        Ref<HotspotAnswer> answer;
    };

    void OnClickCorrect(const Ref<PointerData>& eventData);
    void OnClickBackground();
    /// Not while there is no picture yet, nor on the way out.
    bool TakesTaps() const { return element && !isLoading && !isDone && (IsPanelActive() || !IsShown()); }
    const Ref<HotspotMinigameElement>& Element() const { return element; }
    std::string QuestionText() const { return questionText; }
    /// Of width to height.
    float ImageAspectRatio() const { return imageAspectRatio; }
    /// Those not found yet.
    const std::vector<CorrectHotspot>& CorrectHotspots() const { return correctHotspots; }

protected:
    HotspotPage() = default;
    void OnMinigameSet() override;
    void BeginShowMinigameInternal() override;
    void OnUnload() override;

    /// What a place is scored by when it was found; none for the element itself.
    virtual Ref<ResourceElement> GetScoredAnswer(const Ref<HotspotAnswer>& answer) const = 0;
    /// All taps are used.
    virtual void EndGame(float correctPercent, bool hasMissed) = 0;
    void ShowNotFoundHotspots();

private:
    void SetImageCallback(const Ref<Sprite>& sprite);
    void AddRegion(const Ref<HotspotAnswer>& answer);
    /// Whether no tap can miss the places.
    bool IsFilled() const;
    void ShowProgress();
    void CheckCompleted();

    Ref<Image> image;
    Ref<HotspotCorrectAnswerFeedback> correctFeedbackTemplate;
    Ref<HotspotIncorrectAnswerFeedback> incorrectFeedbackTemplate;
    Ref<RemainingAnswersIndicator> footerText;

    StringObservable questionText;
    FloatObservable imageAspectRatio;
    BoolObservable showImageNotFound;
    Ref<HotspotMinigameElement> element;
    std::vector<CorrectHotspot> correctHotspots;
    int numRequired = 0, numFound = 0, numMissed = 0;
    bool isLoading = false, isDone = false;
};

}

}
