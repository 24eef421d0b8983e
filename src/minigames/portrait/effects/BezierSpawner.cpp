/*
 * Sends copies of a template one after another along a curve from a start to an end point.
 * RunUsingInspectorObjects and SetEndpointsAndRun fill the same four points and end in Run, whose
 * routine spawns one item per interval. SpawnItem reads the points anew, so a later start also
 * redirects what an earlier routine still has to spawn. An item lies in `items` until it arrives,
 * and the arrival that empties the list fires the completion event.
 */
#include "minigames/portrait/effects/BezierSpawner.h"

#include "engine/math/Random.h"
#include "foundation/execution/Execute.h"

namespace merivo::portrait {

void BezierSpawner::Describe(TypeBuilder<BezierSpawner>& type) {
    type.Field("speed", &BezierSpawner::speed)
        .Field("scale", &BezierSpawner::scale)
        .Field("rotationZ", &BezierSpawner::rotationZ)
        .Field("spawnAmount", &BezierSpawner::spawnAmount)
        .Field("spawnInterval", &BezierSpawner::spawnInterval)
        .Field("template", &BezierSpawner::itemTemplate)
        .Field("parentSceneObject", &BezierSpawner::parentSceneObject)
        .Field("startSceneObject", &BezierSpawner::startSceneObject)
        .Field("endSceneObject", &BezierSpawner::endSceneObject)
        .Field("startHandleSceneObject", &BezierSpawner::startHandleSceneObject)
        .Field("endHandleSceneObject", &BezierSpawner::endHandleSceneObject)
        .Field("randomizeHandleSpawn", &BezierSpawner::randomizeHandleSpawn)
        .Field("startHandleVariance", &BezierSpawner::startHandleVariance)
        .Field("endHandleVariance", &BezierSpawner::endHandleVariance)
        .Field("onRunEvent", &BezierSpawner::onRunEvent)
        .Field("onSequenceCompleteEvent", &BezierSpawner::onSequenceCompleteEvent)
        .Refers(&BezierSpawner::onItemComplete)
        .Refers(&BezierSpawner::onSpawnedItem)
        .Refers(&BezierSpawner::items)
        .Method("Run", &BezierSpawner::Run)
        .Method("RunUsingInspectorObjects", &BezierSpawner::RunUsingInspectorObjects);
}

void BezierSpawner::RunUsingInspectorObjects() {
    // All four objects must be set here; unlike in SetEndpointsAndRun, no handle has a fallback.
    startVector3 = startSceneObject->Position();
    endVector3 = endSceneObject->Position();
    startHandleVector3 = startHandleSceneObject->Position();
    endHandleVector3 = endHandleSceneObject->Position();
    Run();
}

void BezierSpawner::SetEndpointsAndRun(Vector3 startPoint, Vector3 endPoint,
                                       std::optional<Vector3> startHandlePointOverride,
                                       std::optional<Vector3> endHandlePointOverride) {
    auto choose = [](const std::optional<Vector3>& given, const Ref<SceneObject>& object, Vector3 otherwise) {
        // The given point wins, then the object's place, then the endpoint itself, which is the
        // case that the messages below announce.
        return given ? *given : object ? object->Position() : otherwise;
    };
    if (!startHandlePointOverride && !startHandleSceneObject)
        Console::Warning(
            "Start handle not set in inspector, and not supplied to start method. Will just use the "
            "start point.",
            this);
    if (!endHandlePointOverride && !endHandleSceneObject)
        Console::Log("End handle not set in inspector, and not supplied to start method. Will just use the end point.",
                     this);
    startVector3 = startPoint;
    endVector3 = endPoint;
    startHandleVector3 = choose(startHandlePointOverride, startHandleSceneObject, startPoint);
    endHandleVector3 = choose(endHandlePointOverride, endHandleSceneObject, endPoint);
    Run();
}

void BezierSpawner::Run() {
    // An inactive spawner fires no event and spawns nothing.
    if (!IsActiveAndEnabled()) return;
    onRunEvent.Invoke();
    Execute::Routine(Spawn(this));
}

Vector3 BezierSpawner::RandomizeHandlePosition(Vector3 handlePosition, Vector3 variance) {
    // The range goes to both sides: a handle at 100 with a variance of 20 lands between 80 and
    // 120.
    auto around = [](float value, float range) { return value + Random::Range(-range, range); };
    return {around(handlePosition.x, variance.x), around(handlePosition.y, variance.y),
            around(handlePosition.z, variance.z)};
}

Routine BezierSpawner::Spawn(Ref<BezierSpawner> spawner) {
    // The Ref is asked again after each wait, so the routine ends when the spawner is gone. Three
    // items at an interval of 0.2 seconds start at about 0, 0.2 and 0.4.
    for (int i = 0; spawner && i < spawner->spawnAmount; i++) {
        spawner->SpawnItem();
        co_await Wait::Seconds(spawner->spawnInterval);
    }
}

void BezierSpawner::SpawnItem() {
    auto object = Instantiate(itemTemplate, parentSceneObject.Get());
    object->SetPosition(startVector3);
    object->SetRotation({});
    // The size that the item's own Update begins with, so that the template's size isn't seen
    // before it.
    const float size = scale.keys.empty() ? 1 : scale(0);
    object->SetLocalScale({size, size, size});
    auto item = object->AddComponent<BezierItem>();
    auto handle = [this](Vector3 point, Vector3 variance) {
        return randomizeHandleSpawn ? RandomizeHandlePosition(point, variance) : point;
    };
    item->ConfigureAndRun(startVector3, endVector3, handle(startHandleVector3, startHandleVariance),
                          handle(endHandleVector3, endHandleVariance), speed, scale, rotationZ)
        .Then(this,
              [this, item = item.Get()] {
                  // Only one arrival calls it, since it is emptied right after. The copy keeps the
                  // action alive should the call replace the member.
                  const Action<> arrived = onItemComplete;
                  arrived();
                  onItemComplete = {};
                  ItemDestroyed(*item);
              })
        .MarkHandled();
    onSpawnedItem(item);
    // In time for the arrival, as an item finishes only in a later Update.
    items.push_back(item);
}

void BezierSpawner::ItemDestroyed(const BezierItem& item) {
    std::erase_if(items, [&](auto& each) { return each.Get() == &item; });
    if (!items.empty()) return;
    onSequenceCompleteEvent.Invoke();
    // Listeners hear of one completion only; for the next run they have to be added again.
    onSequenceCompleteEvent.Clear();
}

}
