/*
 * Declares a component that walks to and fro between two placed objects, and an empty one that
 * serves as a mark.
 */
#pragma once

#include "engine/scene/SceneObject.h"

namespace merivo::portrait {

/// Paces between two objects.
class DropSpawnerController final : public Component {
    TYPE(DropSpawnerController, Component)
    static void Describe(TypeBuilder<DropSpawnerController>& type);

public:
    void HandleSpawnerMovement();
    void CheckBoundries();
    void ChangeDirection() { isGoingRight = !isGoingRight; }
    // Local x values are compared, so both must lie in the same parent space as the spawner, the
    // left one at the smaller x.
    const Ref<SceneObject>& TargetBoundry() const { return isGoingRight ? rightBoundry : leftBoundry; }

protected:
    void Update() override { HandleSpawnerMovement(); }

private:
    Ref<SceneObject> leftBoundry, rightBoundry;
    float speed = 0;
    bool isGoingRight = true;
};

/// Marks an object that falls.
class DropIcon final : public Component {
    TYPE(DropIcon, Component)
};

}
