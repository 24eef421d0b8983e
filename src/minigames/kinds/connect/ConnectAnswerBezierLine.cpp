/*
 * Draws a curve between two halves and follows them while they move. Init sets the ends, the
 * handles and the colour, and draws at once without waiting for the next frame. Update goes on
 * until both connection points have about the same x.
 */
#include "minigames/kinds/connect/ConnectAnswerBezierLine.h"

#include "minigames/kinds/connect/ConnectMinigameElementControl.h"
#include "minigames/kinds/connect/ConnectTextButton.h"

namespace merivo::portrait {

void ConnectAnswerBezierLine::Describe(TypeBuilder<ConnectAnswerBezierLine>& type) {
    type.Field("bezierLineStroke", &ConnectAnswerBezierLine::bezierLineStroke)
        .Field("bezierStrokeFill", &ConnectAnswerBezierLine::bezierStrokeFill)
        .Refers(&ConnectAnswerBezierLine::connectTextButtonA)
        .Refers(&ConnectAnswerBezierLine::connectTextButtonB);
}

void ConnectAnswerBezierLine::Init(Ref<ConnectTextButton> buttonA, Ref<ConnectTextButton> buttonB, Color color) {
    connectTextButtonA = std::move(buttonA);
    connectTextButtonB = std::move(buttonB);
    constexpr float offset = ConnectMinigameElementControl::HandleOffsetX;
    // The handles point towards each other, which is right only if buttonA is the one on the left.
    for (auto& stroke : {bezierLineStroke, bezierStrokeFill}) stroke->UpdateHandles({offset, 0}, {-offset, 0});
    bezierStrokeFill->UiLineRenderer()->SetColor(color);
    isAnimating = true;
    Update();
}

void ConnectAnswerBezierLine::Update() {
    if (!isAnimating || !connectTextButtonA || !connectTextButtonB) return;
    const Vector2 from = connectTextButtonA->ConnectionPoint(), to = connectTextButtonB->ConnectionPoint();
    // The flag is cleared before the line is drawn, so the frame in which the halves meet still
    // gets its curve.
    isAnimating = !Approximately(from.x, to.x);
    if (from == bezierLineStroke->Start() && to == bezierLineStroke->End()) return;
    for (auto& stroke : {bezierLineStroke, bezierStrokeFill}) stroke->UpdateLine(from, to);
}

}
