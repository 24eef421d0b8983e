#pragma once

#include <memory>

#include "engine/math/Color.h"
#include "engine/scene/Component.h"

namespace merivo {

class SolidDrawer;

/// A small world of its own below its object: cameras on it see what else stands there, in the light of the lamps
/// there, and nobody else does. Its light is computed for each picture, so it may change at any time.
class SolidStage final : public Component {
    TYPE(SolidStage, Component)
    static void Describe(TypeBuilder<SolidStage>& type);

public:
    /// The one that something stands on; none for the world that all others share.
    static Ref<SolidStage> Of(const SceneObject& object);

    /// Reaches everything on it from everywhere.
    const Color& AmbientColor() const { return ambientColor; }
    void SetAmbientColor(Color value) { ambientColor = value; }

    /// For whoever draws: what was made for this one.
    std::shared_ptr<SolidDrawer> drawer;

protected:
    void Enabled() override;
    void Disabled() override;
    void Free() override { drawer = nullptr; }

private:
    Color ambientColor{0.5f, 0.5f, 0.5f, 1};
};

}
