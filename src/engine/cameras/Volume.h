#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// Blurs the 3D view, for what lies before it.
struct DepthOfField {
    bool active = false;
    float strength = 0.6f; ///< 1 leaves no more than colours
    static void Describe(TypeBuilder<DepthOfField>& type);
};

/// Effects on the whole picture of the 3D view.
class Volume final : public Component {
    TYPE(Volume, Component)
    static void Describe(TypeBuilder<Volume>& type);

public:
    /// None for a volume without this effect.
    DepthOfField* GetDepthOfField() { return depthOfField ? &*depthOfField : nullptr; }

    /// How much the picture is to be blurred, by all enabled volumes; 0 for a sharp one.
    static float Blur();

protected:
    void Enabled() override;
    void Disabled() override;

private:
    std::optional<DepthOfField> depthOfField;
};

}
