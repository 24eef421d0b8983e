#pragma once

#include <optional>

#include "engine/time/Routine.h"
#include "minigames/portrait/effects/BezierItem.h"

namespace merivo::portrait {

/// Sends copies of a template along one curve, one after the other.
class BezierSpawner final : public Component {
    TYPE(BezierSpawner, Component)
    static void Describe(TypeBuilder<BezierSpawner>& type);

public:
    /// Along the last path.
    void Run();
    /// Between the objects that it names.
    void RunUsingInspectorObjects();
    /// Without a handle, that of its object is taken, else the end itself.
    void SetEndpointsAndRun(Vector3 startPoint, Vector3 endPoint, std::optional<Vector3> startHandlePointOverride = {},
                            std::optional<Vector3> endHandlePointOverride = {});
    static Vector3 RandomizeHandlePosition(Vector3 handlePosition, Vector3 variance);

    const Ref<SceneObject>& Template() const { return itemTemplate; }
    void SetTemplate(Ref<SceneObject> value) { itemTemplate = std::move(value); }
    /// Hears of the first one that arrives.
    const Action<>& OnItemComplete() const { return onItemComplete; }
    void SetOnItemComplete(Action<> value) { onItemComplete = std::move(value); }
    /// Hears of each one that sets out.
    const Action<Ref<BezierItem>>& OnSpawnedItem() const { return onSpawnedItem; }
    void SetOnSpawnedItem(Action<Ref<BezierItem>> value) { onSpawnedItem = std::move(value); }

private:
    /// Goes on when the spawner is switched off.
    static Routine Spawn(Ref<BezierSpawner> spawner);
    void SpawnItem();
    void ItemDestroyed(const BezierItem& item);

    Curve speed, scale, rotationZ;
    int spawnAmount = 1;
    float spawnInterval = 0.1f;
    Ref<SceneObject> itemTemplate, parentSceneObject;
    Ref<SceneObject> startSceneObject, endSceneObject, startHandleSceneObject, endHandleSceneObject;
    bool randomizeHandleSpawn = false;
    Vector3 startHandleVariance, endHandleVariance;
    Event<> onRunEvent, onSequenceCompleteEvent; ///< the second is raised once, when none is under way any more
    Action<> onItemComplete;
    Action<Ref<BezierItem>> onSpawnedItem;

    Vector3 startVector3, endVector3, startHandleVector3, endHandleVector3;
    std::vector<Ref<BezierItem>> items; ///< on their way
};

}
