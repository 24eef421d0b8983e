/*
 * Turns two ends and two handles into a row of points and hands them to the polyline on the same
 * object. Each setter stores its pair and redraws at once. The other pair keeps what it held, so
 * changing both ends and handles draws twice.
 */
#include "minigames/portrait/effects/BezierStroke.h"

#include "minigames/portrait/Util.h"

namespace merivo::portrait {

void BezierStroke::Describe(TypeBuilder<BezierStroke>& type) {
    type.Needs<Polyline>()
        .Field("start", &BezierStroke::start)
        .Field("end", &BezierStroke::end)
        .Field("startHandle", &BezierStroke::startHandle)
        .Field("endHandle", &BezierStroke::endHandle)
        .Field("resolution", &BezierStroke::resolution)
        .Refers(&BezierStroke::uiLineRenderer);
}

const Ref<Polyline>& BezierStroke::UiLineRenderer() {
    if (!uiLineRenderer) uiLineRenderer = GetComponent<Polyline>();
    return uiLineRenderer;
}

void BezierStroke::UpdateLine(Vector2 startPoint, Vector2 endPoint) {
    start = startPoint;
    end = endPoint;
    Draw();
}

void BezierStroke::UpdateHandles(Vector2 startHandlePoint, Vector2 endHandlePoint) {
    startHandle = startHandlePoint;
    endHandle = endHandlePoint;
    Draw();
}

void BezierStroke::Draw() {
    // At least one piece, since the share below is divided by this number. The default of 20 gives
    // 21 points, at 0, 0.05 and so on up to 1.
    const int pieces = std::max(1, resolution);
    std::vector<Vector2> points;
    for (int i = 0; i <= pieces; i++)
        points.push_back(Util::BezierCube3(start, start + startHandle, end + endHandle, end,
                                           static_cast<float>(i) / static_cast<float>(pieces))
                             .Flat());
    points.back() = end; // the formula can miss it by a rounding
    UiLineRenderer()->SetPoints(std::move(points));
}

}
