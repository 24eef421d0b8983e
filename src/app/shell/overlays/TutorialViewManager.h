#pragma once

#include "binding/Observable.h"
#include "binding/scene/IInitializable.h"
#include "engine/input/PointerHandlers.h"
#include "ui/components/XuiMovable.h"

namespace merivo {

/// Shows new learners how things work: a slide for each picture of the content whose name begins with "tutorial".
class TutorialViewManager final : public ObservableComponent, public IInitializable, public IDrag, public IEndDrag {
    TYPE(TutorialViewManager, ObservableComponent)
    static void Describe(TypeBuilder<TutorialViewManager>& type);

public:
    static constexpr std::string_view ResourceId = "tutorial";
    static bool HasSlides();

    void Initialize() override;
    /// From the first slide.
    void Show();
    /// After the last one the tutorial is over, and the learner has seen it.
    void NextSlide();
    int CurrentSlideIndex() const { return currentSlideIndex; }
    bool CanGoBack() const;
    void PreviousSlide();

    void OnDrag(PointerData&) override {}
    bool WantsDrag(const PointerData& data) const override;
    /// A finger turns the slides, too.
    void OnEndDrag(PointerData& data) override;

protected:
    void Started() override;

private:
    void DownloadAndSetSlides();
    void GoToStart();
    void OnSlideChanged(int index) { currentSlideIndex.Set(this, index); }

    Ref<XuiMovableSlideShow> slideShow;
    Ref<XuiMovable> slideTemplate;
    Ref<XuiShowable> panel;
    IntObservable currentSlideIndex{-1, DependentProperties{"CanGoBack"}};
};

}
