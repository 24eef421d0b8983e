#include "gui/graphics/Slideshow.h"

#include "engine/math/Random.h"
#include "engine/ui/Canvas.h"
#include "foundation/extensions/Sequences.h"

namespace merivo {

static constexpr std::array<Vector2, 4> corners{Vector2{0, 0}, {0, 1}, {1, 1}, {1, 0}};

void Slideshow::Describe(TypeBuilder<Slideshow>& type) {
    using Step = void (Slideshow::*)();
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

static void SetAlpha(BackgroundImage& image, float alpha) { image.SetColor(image.GetColor().WithAlpha(alpha)); }

static Ref<Tween> TweenAlpha(const Ref<BackgroundImage>& image, float seconds) {
    return Tweens::To<float>(
        image, [image = image.Get()] { return image->GetColor().a; },
        [image = image.Get()](float alpha) { SetAlpha(*image, alpha); }, 1, seconds);
}

void Slideshow::Started() {
    if (auto scaler = Host().FindAbove<CanvasScaler>(Inactive::Include); scaler && scaler->ReferenceSize().x > 0)
        screenSize = scaler->ReferenceSize();
    if (screenSize == Vector2()) screenSize = Host().Rect()->Size();
    for (size_t i = 0; i < imageComponents.size(); i++) {
        auto& image = imageComponents[i];
        image = SceneObject::Create("Image" + std::to_string(i + 1), &Host())->AddComponent<BackgroundImage>();
        image->Host().SetLayer(Host().Layer());
        image->SetCatchesRays(raycastTarget);
        image->SetColor(Color::White().WithAlpha(i == 0 ? 1 : 0));
    }
    currentCorner = Random::Range(0, 4);
    if (randomizeOrder) images = Randomized(images);
    if (autoStart) StartSlideshow();
    if (!isActive)
        for (auto& image : imageComponents) image->Host().SetActive(false);
}

void Slideshow::SetRaycastTarget(bool value) {
    raycastTarget = value;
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
    StopSlideshow();
    SetIsActive(true);
    imageIndex = std::clamp(startImageIndex, 0, static_cast<int>(images.size()) - 1);
    SetAlpha(*imageComponents[imageComponentIndex], 0);
    TransitionToNextImage(true);
}

void Slideshow::StopSlideshow(Ending ending) {
    if (!isActive) return;
    SetIsActive(false);
    for (auto& image : imageComponents) {
        Tweens::Kill(image, ending == Ending::Completed);
        Tweens::Kill(Ref(&image->Rect()), ending == Ending::Completed);
    }
}

void Slideshow::TransitionToNextImage(bool firstImage) {
    if (!isActive || images.empty()) return;
    imageComponentIndex = 1 - imageComponentIndex;
    auto& incoming = *imageComponents[imageComponentIndex];
    const int count = static_cast<int>(images.size());
    imageIndex %= count; // the list may have got shorter
    incoming.SetTexture(images[imageIndex]);
    if (zoom) ZoomOut(incoming, firstImage);
    else FadeIn(incoming, firstImage);
    imageIndex = (imageIndex + 1) % count;
}

Vector2 Slideshow::PickCorner() {
    currentCorner = (currentCorner + Random::Range(1, 4)) % 4; // never the same twice
    return corners[currentCorner];
}

void Slideshow::Place(BackgroundImage& image, Vector2 anchor, Vector2 size) const {
    auto& rect = image.Rect();
    rect.SetAnchorMin(anchor);
    rect.SetAnchorMax(anchor);
    rect.SetPivot(anchor);
    rect.SetAnchoredPosition({});
    rect.SetSizeDelta(size);
    image.Host().SetSiblingIndex(static_cast<int>(Host().Children().size()));
}

void Slideshow::ZoomOut(BackgroundImage& image, bool isFirst) {
    const float transition = std::min(transitionDuration, slideDuration);
    const float rest = slideDuration > 0 ? transition / slideDuration : 1;
    auto sizeAt = [this](float share) { return screenSize * (1 + share * zoomPercentage * 0.01f); };
    auto shrink = [&](float share, float seconds) {
        return Tweens::To(Ref(&image.Rect()), &UiRect::SizeDelta, &UiRect::SetSizeDelta, sizeAt(share), seconds)
            ->SetEase(Ease::Linear);
    };
    Place(image, PickCorner(), sizeAt(1));
    SetAlpha(image, isFirst ? 1 : 0);
    auto sequence = Tweens::Sequence(Ref(&image));
    sequence->Append(shrink(rest, slideDuration - transition));
    if (!isFirst) sequence->Join(TweenAlpha(&image, transition)->SetEase(Ease::Linear));
    sequence->AppendCallback(Bind(this, [this] { TransitionToNextImage(false); }));
    sequence->Append(shrink(0, transition));
}

void Slideshow::FadeIn(BackgroundImage& image, bool isFirst) {
    const Vector2 middle{0.5f, 0.5f};
    if (isFirst) { // something to fade in over
        auto& other = *imageComponents[1 - imageComponentIndex];
        Place(other, middle, screenSize);
        SetAlpha(other, 1);
        other.SetTexture(images.back());
    }
    Place(image, middle, screenSize);
    SetAlpha(image, 0);
    TweenAlpha(&image, transitionDuration)
        ->SetDelay(std::max(0.0f, slideDuration - transitionDuration))
        ->OnComplete(Bind(this, [this] { TransitionToNextImage(false); }));
}

}
