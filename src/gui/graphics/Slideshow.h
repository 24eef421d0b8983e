#pragma once

#include "gui/graphics/BackgroundImage.h"

namespace merivo {

/// Shows pictures one after the other, over the whole screen: each fades in over the one before, and slowly moves away
/// from the eye while it is seen.
class Slideshow final : public Component {
    TYPE(Slideshow, Component)
    static void Describe(TypeBuilder<Slideshow>& type);

public:
    void StartSlideshow(int startImageIndex);
    void StartSlideshow() { StartSlideshow(0); }
    enum class Ending { Immediately, Completed };
    void StopSlideshow(Ending ending);
    void StopSlideshow() { StopSlideshow(Ending::Immediately); }

    bool IsActive() const { return isActive; }
    /// Whether the pictures are there; `StartSlideshow` makes them follow each other.
    void SetIsActive(bool value);
    const std::vector<Ref<Texture>>& Images() const { return images; }
    void SetImages(std::vector<Ref<Texture>> value) { images = std::move(value); }
    bool Zoom() const { return zoom; }
    void SetZoom(bool value) { zoom = value; }
    /// How much larger a picture is at first.
    float ZoomPercentage() const { return zoomPercentage; }
    void SetZoomPercentage(float value) { zoomPercentage = std::max(0.0f, value); }
    float SlideDuration() const { return slideDuration; }
    void SetSlideDuration(float seconds) { slideDuration = std::max(0.0f, seconds); }
    float TransitionDuration() const { return transitionDuration; }
    void SetTransitionDuration(float seconds) { transitionDuration = std::max(0.0f, seconds); }
    /// Whether the pictures take the pointer.
    bool RaycastTarget() const { return raycastTarget; }
    void SetRaycastTarget(bool value);

    /// Brings the next picture, and comes back by itself.
    void TransitionToNextImage(bool firstImage);
    int GetNextImageIndex() const;
    int GetNextImageComponentIndex() const { return 1 - imageComponentIndex; }

    enum class Corner { BottomLeft, TopLeft, TopRight, BottomRight };
    /// As a share of the screen.
    static Vector2 GetCornerPivot(Corner corner);
    Corner GetRandomCorner(bool excludeCurrentCorner) const;
    // Both lay a picture on top of the other one: in the middle, or held at a corner.
    static void InitRectTransform(BackgroundImage& image, Vector2 screenSize);
    static void InitZoomRectTransform(BackgroundImage& image, Corner corner, Vector2 zoomSize);
    static void SetAlpha(BackgroundImage& image, float alpha);
    static void SetParentAndAlign(SceneObject& child, SceneObject& parent);

protected:
    void Started() override;

private:
    void ZoomOut(BackgroundImage& image, bool isFirst);
    void FadeIn(BackgroundImage& image, bool isFirst);

    std::vector<Ref<BackgroundImage>> imageComponents = std::vector<Ref<BackgroundImage>>(2);
    Vector2 screenSize;
    bool autoStart = true, randomizeOrder = true, zoom = true;
    float zoomPercentage = 10, slideDuration = 5, transitionDuration = 0.5f;
    bool raycastTarget = true;
    std::vector<Ref<Texture>> images;

    bool isActive = false;
    int imageComponentIndex = 1, imageIndex = 0;
    Corner currentCorner = Corner::BottomLeft;
};

}
