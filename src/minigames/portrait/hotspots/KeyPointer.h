#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"

namespace merivo::portrait {

/// Points at places in a picture for who uses keys: arrows move the mark, and Enter taps where it is.
class KeyPointer final : public Component {
    TYPE(KeyPointer, Component)
    static void Describe(TypeBuilder<KeyPointer>& type);

protected:
    void Update() override;

private:
    void Move();
    void Tap(Vector2 position);

    Ref<SceneObject> mark;
    Vector2 place{0.5f, 0.5f}; ///< as shares of the picture
};

}
