/*
 * Moves its object along a cubic Bezier curve, with scale and z rotation read from their own
 * curves at the same time value. ConfigureAndRun sets all up and hands out a promise; Update
 * advances until the time passes the end of the speed curve, and Finish then fires the event,
 * resolves the promise and destroys the object or just the component.
 */
#include "minigames/portrait/effects/BezierItem.h"

#include "engine/time/Clock.h"
#include "minigames/portrait/Util.h"

namespace merivo::portrait {

void BezierItem::Describe(TypeBuilder<BezierItem>& type) {
    type.Field("destroyObjectOnEnd", &BezierItem::destroyObjectOnEnd)
        .Field("onComplete", &BezierItem::onComplete)
        .Refers(&BezierItem::completePromise);
}

Promise<> BezierItem::ConfigureAndRun(Vector3 startPosition, Vector3 endPosition, Vector3 startHandlePosition,
                                      Vector3 endHandlePosition, const Curve& speedCurve, const Curve& scaleCurve,
                                      const Curve& rotationZCurve) {
    auto orOne = [](const Curve& curve) { return curve.keys.empty() ? Curve::Linear(0, 1, 1, 1) : curve; };
    start = startPosition;
    end = endPosition;
    startHandle = startHandlePosition;
    endHandle = endHandlePosition;
    speed = orOne(speedCurve);
    scale = orOne(scaleCurve);
    rotationZ = orOne(rotationZCurve);
    bezierTime = 0;
    isActive = true;
    return completePromise = {};
}

void BezierItem::Update() {
    if (!isActive) return;
    constexpr float leastSpeed = 0.1f;
    const float duration = speed.Duration(), present = speed(bezierTime);
    const float share = duration > 0 ? bezierTime / duration : 1;
    Host().SetPosition(Util::BezierCube3(start, startHandle, endHandle, end, share));
    // A constant speed of 2 with its last key at 1 takes half a second. With a speed of 0 or less
    // the time would never reach the end, hence the least one.
    bezierTime += Clock::DeltaTime() * (present > 0 ? present : leastSpeed);
    // Some curves are longer than the way.
    auto valueOf = [&](const Curve& curve) {
        return bezierTime > duration ? curve.keys.back().value : curve(bezierTime);
    };
    const float size = valueOf(scale);
    Host().SetLocalScale({size, size, size});
    const Vector3 angles = Host().EulerAngles();
    Host().SetRotation(Quaternion::Euler({angles.x, angles.y, valueOf(rotationZ)}));
    if (bezierTime > duration) Finish();
}

void BezierItem::Finish() {
    // Must come before the destruction, or Destroyed would reject the promise as well.
    isActive = false;
    onComplete.Invoke();
    completePromise.Resolve();
    if (destroyObjectOnEnd) Destroy(&Host());
    else Destroy(this);
}

void BezierItem::Destroyed() {
    // Whoever waits for the end is told when the item goes while still on its way.
    if (isActive) completePromise.Reject(CancelledException());
}

}
