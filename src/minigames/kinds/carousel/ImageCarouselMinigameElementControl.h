/*
 * Declares the page that joins a picture carousel to a shuffled list of answers and turns a button
 * press into a score. Two flags steer it: spritesReady ends the wait before the start, and
 * hasAnswered separates the press that answers from the one that goes on.
 */
#pragma once

#include "minigames/kinds/carousel/ImageCarouselMinigameElement.h"
#include "minigames/portrait/pages/QuestionPanel.h"

namespace merivo::portrait {

class ImageCarousel;
class MediaPanel;
class QuestionAnswer;

/// The learner brings one of several pictures to the middle, and answers with the button that goes on.
class ImageCarouselMinigameElementControl final : public QuestionPanel {
    TYPE(ImageCarouselMinigameElementControl, QuestionPanel)
    static void Describe(TypeBuilder<ImageCarouselMinigameElementControl>& type);

public:
    const ImageCarousel& Carousel() const { return *imageCarousel; }
    /// In the order of the pictures.
    const std::vector<Ref<QuestionAnswer>>& Answers() const { return answers; }
    bool HasAnswered() const { return hasAnswered; }
    const Ref<ImageCarouselMinigameElement>& Element() const { return element; }
    std::string QuestionText() const { return questionText; }

    // Returns true when the press was used up here, by answering or because the pictures are still
    // loading. Once answered, the base class decides.
    bool Continue(VerticalMinigameHandlerPanel& host, const Ref<QuestionPanel>& upcomingQuestion) override;
    float TimeBonusGracePeriod() const override { return QuestionPanel::TimeBonusGracePeriod() + 0.5f; }
    TimeBonusBehaviour GetTimeBonusConfig() const override { return TimeBonusBehaviour::GameDelayedStart; }
    std::string GetWikiWords() const override { return questionText; }

protected:
    void OnMinigameSet() override;
    void BeginShowMinigameInternal() override;
    void OnDestroyed() override;

private:
    void LoadPictures();
    void Begin();
    void OfferKeys();

    Ref<MediaPanel> mediaPanel;
    Ref<ImageCarousel> imageCarousel;
    Ref<LayoutElement> questionLayoutElement;
    StringObservable questionText;
    // Shuffled once per minigame. The index of a carousel picture points into this list, so its
    // order must not change afterwards.
    std::vector<Ref<QuestionAnswer>> answers;
    bool hasAnswered = false;
    bool spritesReady = false; ///< or there won't be any
    bool wasDestroyedInPlay = false;
    Ref<ImageCarouselMinigameElement> element;
};

}
