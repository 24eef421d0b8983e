/*
 * Runs an endless show on two image objects that take turns: one holds the picture being seen
 * while the other comes in above it. `Started` creates them, and `StartSlideshow` makes the first
 * call to `TransitionToNextImage`. That swaps the objects, sets the texture and starts either
 * `ZoomOut` or `FadeIn`, whose tween calls it again, so the chain keeps itself going. `isActive`
 * breaks the chain: once it is false, the next call returns without starting anything.
 */
#include "gui/graphics/Slideshow.h"

#include "engine/math/Random.h"
#include "engine/ui/Canvas.h"
#include "foundation/extensions/Enums.h"
#include "foundation/extensions/Sequences.h"

namespace merivo {

void Slideshow::Describe(TypeBuilder<Slideshow>& type) {
    using Step = void (Slideshow::*)();
    // `StartSlideshow` and `StopSlideshow` are overloaded, so the casts pick which form is
    // registered.
    type.Needs<UiRect>()
        .Field("screenSize", &Slideshow::screenSize)
        .Field("autoStart", &Slideshow::autoStart)
        .Field("randomizeOrder", &Slideshow::randomizeOrder)
        .Field("zoom", &Slideshow::zoom)
        .Field("zoomPercentage", &Slideshow::zoomPercentage)
        .Field("slideDuration", &Slideshow::slideDuration)
        .Field("transitionDuration", &Slideshow::transitionDuration)
        .Field("raycastTarget", &Slideshow::raycastTarget)
        .Field("images", &Slideshow::images)
        .Refers(&Slideshow::imageComponents)
        .Property("zoom", &Slideshow::Zoom, &Slideshow::SetZoom)
        .Property("zoomPercentage", &Slideshow::ZoomPercentage, &Slideshow::SetZoomPercentage)
        .Property("slideDuration", &Slideshow::SlideDuration, &Slideshow::SetSlideDuration)
        .Property("transitionDuration", &Slideshow::TransitionDuration, &Slideshow::SetTransitionDuration)
        .Property("raycastTarget", &Slideshow::RaycastTarget, &Slideshow::SetRaycastTarget)
        .Property("IsActive", &Slideshow::IsActive, &Slideshow::SetIsActive)
        .Method("StartSlideshow", static_cast<Step>(&Slideshow::StartSlideshow))
        .Method("StartSlideshow", static_cast<void (Slideshow::*)(int)>(&Slideshow::StartSlideshow),
                {"startImageIndex"})
        .Method("StopSlideshow", static_cast<Step>(&Slideshow::StopSlideshow));
}

// White rather than black, since `SetAlpha` changes alpha alone and the picture must appear
// untinted.
static constexpr Color transparent{1, 1, 1, 0};

// Runs from the present alpha to 1. The image is the tween's target, by which `StopSlideshow`
// finds it.
static Ref<Tween> TweenAlpha(const Ref<BackgroundImage>& image, float seconds) {
    return Tweens::To<float>(
        image, [image = image.Get()] { return image->GetColor().a; },
        [image = image.Get()](float alpha) { Slideshow::SetAlpha(*image, alpha); }, 1, seconds);
}

void Slideshow::Started() {
    // A scaler's reference size wins over the authored `screenSize`; the object's own size is used
    // if both are missing.
    if (auto scaler = Host().FindAbove<CanvasScaler>(Inactive::Include); scaler && scaler->ReferenceSize().x > 0)
        screenSize = scaler->ReferenceSize();
    if (screenSize == Vector2()) screenSize = Host().Rect()->Size();
    for (size_t i = 0; i < imageComponents.size(); i++) {
        auto& image = imageComponents[i];
        image = SceneObject::Create("Image" + std::to_string(i + 1), &Host())->AddComponent<BackgroundImage>();
        image->SetCatchesRays(raycastTarget);
        SetParentAndAlign(image->Host(), Host());
    }
    imageComponents[1]->SetColor(transparent);
    currentCorner = GetRandomCorner(false);
    if (randomizeOrder) images = Randomized(images);
    if (autoStart) StartSlideshow();
    // Also covers an automatic start that did nothing because there are no images.
    if (!autoStart || !isActive)
        for (auto& image : imageComponents) image->Host().SetActive(false);
}

void Slideshow::SetRaycastTarget(bool value) {
    if (std::exchange(raycastTarget, value) == value) return;
    for (auto& image : imageComponents)
        if (image) image->SetCatchesRays(value);
}

void Slideshow::SetIsActive(bool value) {
    if (std::exchange(isActive, value) == value) return;
    for (auto& image : imageComponents)
        if (image) image->Host().SetActive(value);
}

void Slideshow::StartSlideshow(int startImageIndex) {
    if (images.empty() || !imageComponents[0]) return;
    // Ends a running chain first, as two chains would swap the same two images against each other.
    StopSlideshow();
    SetIsActive(true);
    imageIndex = std::clamp(startImageIndex, 0, static_cast<int>(images.size()) - 1);
    imageComponents[imageComponentIndex]->SetColor(transparent);
    TransitionToNextImage(true);
}

void Slideshow::StopSlideshow(Ending ending) {
    if (!isActive) return;
    // Must come before the kills: if completing a tween runs its callback, `TransitionToNextImage`
    // then finds the show inactive and starts nothing new.
    SetIsActive(false);
    for (auto& image : imageComponents) {
        Tweens::Kill(image, ending == Ending::Completed);
        // The size tween of `ZoomOut` has the rectangle as its target, not the image, so both are
        // ended.
        Tweens::Kill(Ref(&image->Rect()), ending == Ending::Completed);
    }
}

void Slideshow::TransitionToNextImage(bool firstImage) {
    if (!isActive || images.empty()) return;
    imageComponentIndex = GetNextImageComponentIndex();
    auto& incoming = *imageComponents[imageComponentIndex];
    imageIndex %= static_cast<int>(images.size()); // the list may have got shorter
    incoming.SetTexture(images[imageIndex]);
    if (zoom) ZoomOut(incoming, firstImage);
    else FadeIn(incoming, firstImage);
    imageIndex = GetNextImageIndex();
}

int Slideshow::GetNextImageIndex() const {
    return imageIndex + 1 < static_cast<int>(images.size()) ? imageIndex + 1 : 0;
}

Vector2 Slideshow::GetCornerPivot(Corner corner) {
    switch (corner) {
        case Corner::BottomLeft:
            return {0, 0};
        case Corner::TopLeft:
            return {0, 1};
        case Corner::TopRight:
            return {1, 1};
        case Corner::BottomRight:
            return {1, 0};
    }
    ThrowUnknown("corner", corner);
}

Slideshow::Corner Slideshow::GetRandomCorner(bool excludeCurrentCorner) const {
    const int current = static_cast<int>(currentCorner);
    // One to three steps round the four corners reach any but the current one: from 2, three steps
    // give 5 % 4 = 1.
    return static_cast<Corner>(excludeCurrentCorner ? (current + Random::Range(1, 4)) % 4 : Random::Range(0, 4));
}

static void Place(BackgroundImage& image, Vector2 anchor, Vector2 size) {
    auto& rect = image.Rect();
    rect.SetAnchorMin(anchor);
    rect.SetAnchorMax(anchor);
    // With the pivot on the anchor, a change of size leaves that point where it is, so a zoomed
    // picture shrinks towards its corner.
    rect.SetPivot(anchor);
    rect.SetAnchoredPosition({});
    rect.SetSizeDelta(size);
    if (auto* parent = image.Host().Parent()) image.Host().SetSiblingIndex(static_cast<int>(parent->Children().size()));
}

void Slideshow::InitRectTransform(BackgroundImage& image, Vector2 screenSize) {
    Place(image, {0.5f, 0.5f}, screenSize);
}

void Slideshow::InitZoomRectTransform(BackgroundImage& image, Corner corner, Vector2 zoomSize) {
    Place(image, GetCornerPivot(corner), zoomSize);
}

void Slideshow::SetAlpha(BackgroundImage& image, float alpha) { image.SetColor(image.GetColor().WithAlpha(alpha)); }

void Slideshow::SetParentAndAlign(SceneObject& child, SceneObject& parent) {
    child.SetParent(&parent, Keep::LocalPlacement);
    child.SetLocalPosition({});
    if (auto* rect = child.Rect()) rect->SetAnchoredPosition({});
    child.SetLocalRotation({});
    child.SetLocalScale({1, 1, 1});
    child.SetLayer(parent.Layer());
}

void Slideshow::ZoomOut(BackgroundImage& image, bool isFirst) {
    const float transition = std::min(transitionDuration, slideDuration);
    // The share of the zoom left for the last stretch, so that the speed stays even. With 5 s, 0.5
    // s and 10 percent it is 0.1: the picture goes from 110 to 101 percent in 4.5 s, then to 100
    // in 0.5 s, both at 2 percent a second. A duration of 0 would divide by zero.
    const float rest = slideDuration > 0 ? transition / slideDuration : 1;
    auto sizeAt = [this](float share) { return screenSize * (1 + share * zoomPercentage * 0.01f); };
    auto shrink = [&](float share, float seconds) {
        return Tweens::To(Ref(&image.Rect()), &UiRect::SizeDelta, &UiRect::SetSizeDelta, sizeAt(share), seconds)
            ->SetEase(Ease::Linear);
    };
    currentCorner = GetRandomCorner(true);
    InitZoomRectTransform(image, currentCorner, sizeAt(1));
    SetAlpha(image, isFirst ? 1 : 0);
    auto sequence = Tweens::Sequence(Ref(&image));
    sequence->Append(shrink(rest, slideDuration - transition));
    if (!isFirst) sequence->Join(TweenAlpha(&image, transition)->SetEase(Ease::Linear));
    // Comes before the last shrink, so this picture still moves while the next one fades in over
    // it.
    sequence->AppendCallback(Bind(this, [this] { TransitionToNextImage(false); }));
    sequence->Append(shrink(0, transition));
}

void Slideshow::FadeIn(BackgroundImage& image, bool isFirst) {
    if (isFirst) { // something to fade in over
        auto& other = *imageComponents[GetNextImageComponentIndex()];
        // Placed before the incoming image, which therefore ends up above it.
        InitRectTransform(other, screenSize);
        SetAlpha(other, 1);
        other.SetTexture(images.back());
    }
    InitRectTransform(image, screenSize);
    SetAlpha(image, 0);
    // The picture waits unseen above the old one and fades in at the end of the interval: after
    // 4.5 s for 0.5 s by default. If the transition is longer than the slide, there is no wait.
    TweenAlpha(&image, transitionDuration)
        ->SetDelay(std::max(0.0f, slideDuration - transitionDuration))
        ->OnComplete(Bind(this, [this] { TransitionToNextImage(false); }));
}

}
