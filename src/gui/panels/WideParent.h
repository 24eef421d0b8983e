#pragma once

#include "engine/scene/SceneObject.h"

namespace merivo {

/// On wide screens its object stands elsewhere: in the layout of another parent, which is there only then.
class WideParent final : public Component {
    TYPE(WideParent, Component)
    static void Describe(TypeBuilder<WideParent>& type);

protected:
    void Started() override;

private:
    Ref<SceneObject> parent;
};

}
