#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// Fades out where one of the panels below another object comes to lie over a part of it: half a logo is worse than
/// none.
class GivesWay final : public Component {
    TYPE(GivesWay, Component)
    static void Describe(TypeBuilder<GivesWay>& type);

protected:
    void Update() override;

private:
    Ref<SceneObject> panels;
};

}
