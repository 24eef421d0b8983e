#pragma once

#include "engine/events/Event.h"
#include "engine/ui/UiRect.h"

namespace merivo {

class Camera;

enum class CanvasMode {
    Overlay, ///< over the whole screen; places in the world are pixels of the screen
    Camera,  ///< fills the view of a camera, at a distance from it
    World    ///< stands in the scene like any other object
};

/// Shows the graphics below it. One without a canvas above it takes the size of the screen.
class Canvas final : public Component {
    TYPE(Canvas, Component)
    static void Describe(TypeBuilder<Canvas>& type);

public:
    /// Canvases below another one are drawn with it, and answer as it does.
    CanvasMode Mode() const { return Root().mode; }
    void SetMode(CanvasMode value);
    /// Higher ones are drawn on top and hit first. Below another canvas, one with 0 keeps its place among its siblings.
    int SortingOrder() const { return sortingOrder; }
    void SetSortingOrder(int value);
    /// Rectangles are moved to whole pixels before their meshes are built.
    bool IsPixelPerfect() const { return isPixelPerfect; }
    void SetPixelPerfect(bool value);

    void SetWorldCamera(const Ref<Camera>& value);
    /// What conversions between the screen and this canvas need: none for an overlay.
    Ref<Camera> ViewCamera() const;

    /// In its own units.
    Vector2 Size() const { return Root().Host().Rect()->Size(); }
    /// Comes before the layout.
    IEngineEvent<>& Resized() const { return Root().resized; }

    bool IsRoot() const;
    const Canvas& Root() const;
    /// Pixels for one unit of the canvas.
    float ScaleFactor() const { return Root().scaleFactor; }
    void SetScaleFactor(float value);
    /// The same for the world that the canvas stands in: 1 for an overlay.
    float PixelsPerWorldUnit() const;

    /// The engine's call: root canvases follow the screen.
    static void FitAll();

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void Destroyed() override;

private:
    friend class CanvasScaler;
    void Fit();

    CanvasMode mode = CanvasMode::Overlay;
    int sortingOrder = 0;
    bool isPixelPerfect = false;
    Ref<Camera> worldCamera;
    float planeDistance = 100;
    float scaleFactor = 1;
    mutable Event<> resized;
};

/// Keeps what a root canvas shows in proportion to the screen.
class CanvasScaler final : public Component {
    TYPE(CanvasScaler, Component)
    static void Describe(TypeBuilder<CanvasScaler>& type);

public:
    /// Zero keeps sizes in points: as large on every display.
    Vector2 ReferenceSize() const { return referenceSize; }
    void SetReferenceSize(Vector2 value) { referenceSize = value; }
    /// Screens where less than this would have room show everything smaller.
    void SetLeastSize(Vector2 value) { leastSize = value; }
    /// So many points a unit has at most, whatever the reference size asks for; 0 sets no limit. Beyond that larger
    /// screens show more in place of larger things.
    void SetLargestUnit(float value) { largestUnit = value; }
    /// 0 follows the width of the screen alone, 1 its height.
    float Match() const { return match; }
    void SetMatch(float value) { match = Clamp01(value); }

    float ScaleFor(Vector2 screen) const;

protected:
    void Enabled() override { GetComponent<Canvas>()->Fit(); }

private:
    Vector2 referenceSize{1920, 1080}, leastSize;
    float match = 0, largestUnit = 0;
};

}
