#pragma once

#include "minigames/portrait/effects/BezierStroke.h"

namespace merivo::portrait {

class ConnectTextButton;

/// Joins two halves that belong together, wherever they move, until one lies above the other.
class ConnectAnswerBezierLine final : public Component {
    TYPE(ConnectAnswerBezierLine, Component)
    static void Describe(TypeBuilder<ConnectAnswerBezierLine>& type);

public:
    void Init(Ref<ConnectTextButton> buttonA, Ref<ConnectTextButton> buttonB, Color color);

protected:
    void Update() override;

private:
    Ref<BezierStroke> bezierLineStroke, bezierStrokeFill;
    Ref<ConnectTextButton> connectTextButtonA, connectTextButtonB; ///< the left one first
    bool isAnimating = false;
};

}
