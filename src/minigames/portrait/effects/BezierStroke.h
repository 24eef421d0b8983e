#pragma once

#include "engine/ui/Polyline.h"

namespace merivo::portrait {

/// Draws a curve between two points with the polyline of its object.
class BezierStroke final : public Component {
    TYPE(BezierStroke, Component)
    static void Describe(TypeBuilder<BezierStroke>& type);

public:
    void UpdateLine(Vector2 startPoint, Vector2 endPoint);
    /// Each as seen from its end.
    void UpdateHandles(Vector2 startHandlePoint, Vector2 endHandlePoint);
    void ClearLine() { UiLineRenderer()->SetPoints({}); }

    Vector2 Start() const { return start; }
    Vector2 End() const { return end; }
    Vector2 StartHandle() const { return startHandle; }
    Vector2 EndHandle() const { return endHandle; }
    const Ref<Polyline>& UiLineRenderer();

private:
    void Draw();

    Vector2 start, end, startHandle, endHandle;
    int resolution = 20; ///< how many straight pieces it is made of
    Ref<Polyline> uiLineRenderer;
};

}
