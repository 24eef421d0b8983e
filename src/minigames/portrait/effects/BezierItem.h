#pragma once

#include "engine/events/Event.h"
#include "engine/math/Curve.h"
#include "engine/promises/Promise.h"
#include "engine/scene/SceneObject.h"

namespace merivo::portrait {

/// Carries its object along a curve in the world, and leaves it at the end.
class BezierItem final : public Component {
    TYPE(BezierItem, Component)
    static void Describe(TypeBuilder<BezierItem>& type);

public:
    /// The handles are points, too. `speed` tells how fast its time goes, and with its last key how much of that there
    /// is. A curve that is none stays at 1, for a second.
    Promise<> ConfigureAndRun(Vector3 startPosition, Vector3 endPosition, Vector3 startHandlePosition,
                              Vector3 endHandlePosition, const Curve& speedCurve = {}, const Curve& scaleCurve = {},
                              const Curve& rotationZCurve = {});

    Event<>& OnComplete() { return onComplete; }
    /// Otherwise only this component goes.
    bool DestroyObjectOnEnd() const { return destroyObjectOnEnd; }
    void SetDestroyObjectOnEnd(bool value) { destroyObjectOnEnd = value; }

protected:
    void Update() override;
    void Destroyed() override;

private:
    void Finish();

    Vector3 start, end, startHandle, endHandle;
    Curve speed, scale, rotationZ;
    float bezierTime = 0;
    bool isActive = false, destroyObjectOnEnd = true;
    Promise<> completePromise;
    Event<> onComplete;
};

}
