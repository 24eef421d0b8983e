#pragma once

#include "binding/Observable.h"
#include "engine/input/PointerHandlers.h"
#include "engine/promises/Promise.h"

namespace merivo {

class Button;
class Graphic;
class LayoutElement;
class Tween;

namespace portrait {

/// One picture of a carousel.
class CarouselImage final : public ObservableComponent {
    TYPE(CarouselImage, ObservableComponent)
    static void Describe(TypeBuilder<CarouselImage>& type);

public:
    void SetImage(const Ref<Sprite>& sprite);
    void SetOnClickAction(const Action<>& action);
    /// In the middle it is larger, before the others, and not dimmed.
    void SetIsSelected(bool value);
    /// Of its frame.
    void SetColor(Color color);

    Ref<Sprite> Image() const { return image; }
    /// What dims it while it isn't in the middle.
    const Ref<Graphic>& FadeImage() const { return fadeImage; }
    UiRect& RectTransform() const { return *Host().Rect(); }
    int index = 0; ///< of its answer

private:
    SpriteObservable image;
    Ref<Graphic> fadeImage;
    Ref<Button> button;
};

/// A strip of pictures without ends, to be dragged, flicked or stepped through. The one nearest to the middle is
/// selected.
class ImageCarousel final : public Component, public IBeginDrag, public IDrag, public IEndDrag {
    TYPE(ImageCarousel, Component)
    static void Describe(TypeBuilder<ImageCarousel>& type);

public:
    /// Resolves once they lie in their places.
    Promise<> SetSprites(const std::vector<Ref<Sprite>>& sprites);
    /// Lines them up, with the selected one in the middle.
    void UpdateLayout();
    /// Selects the picture that is nearest to the middle.
    void CheckSelected();

    const Ref<CarouselImage>& SelectedImage() const { return selectedImage; }
    /// -1 when there are no pictures.
    int SelectedIndex() const { return selectedImage ? selectedImage->index : -1; }
    /// Over the selected picture.
    Vector2 GetSelectedPosition() const;

    /// By so much to the right.
    void Move(float deltaX);
    void MoveBy(float distance, float time);
    void MoveTo(const Ref<CarouselImage>& target, float time);
    void MoveToIndex(int index, float time) { MoveTo(Find(index), time); }
    // What the arrows call. A finger that drags does nothing there.
    void GoLeft(const Ref<PointerData>& pointerEvent = {});
    void GoRight(const Ref<PointerData>& pointerEvent = {});

    /// Colours what was chosen, and shows the right one when that was another.
    void ShowFeedback(int correctIndex);

    bool WantsDrag(const PointerData& data) const override;
    void OnBeginDrag(PointerData& data) override;
    void OnDrag(PointerData& data) override;
    void OnEndDrag(PointerData& data) override;

protected:
    void Update() override;
    void RectChanged() override { UpdateLayout(); }

private:
    Vector2 Middle() const;
    static float X(const CarouselImage& image);
    static float Width(const CarouselImage& image);
    void Place(const CarouselImage& image, float x) const;
    Ref<CarouselImage> Find(int index) const;
    /// What has left at one end comes in at the other, one at a time.
    void WrapAround(float deltaX);
    void Flick(float speed);
    void Stop();

    Ref<CarouselImage> buttonTemplate;
    float padding = 20;
    float decelerationRate = 2;
    float clickToMoveTime = 0.1f;
    float moveToSideVelocity = 35;
    Ref<LayoutElement> parentLayoutElement;

    std::vector<Ref<CarouselImage>> images; ///< from left to right
    Ref<CarouselImage> selectedImage;
    Ref<Tween> glide;
    float glided = 0;
    std::vector<float> lastDeltas;
    float velocity = 0; ///< in units a frame
    bool useVelocity = false;
};

}

}
