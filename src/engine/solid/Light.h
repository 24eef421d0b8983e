#pragma once

#include "engine/math/Color.h"
#include "engine/scene/Component.h"

namespace merivo {

/// Light from far away along the forward axis of its object: the sun, or a lamp of a studio. The first enabled one of a
/// scene casts shadows.
class Light final : public Component {
    TYPE(Light, Component)
    static void Describe(TypeBuilder<Light>& type);

public:
    const Color& GetColor() const { return color; }
    void SetColor(Color value) { color = value; }

    /// Reaches everything from everywhere.
    static Color AmbientColor();
    static void SetAmbientColor(Color value);

    /// The enabled ones on active objects.
    static const std::vector<Light*>& Shown();

protected:
    void Enabled() override;
    void Disabled() override;

private:
    Color color = Color::White();
};

/// The light that reaches everything from everywhere, for scenes that author it: from above and from below.
class AmbientLight final : public Component {
    TYPE(AmbientLight, Component)
    static void Describe(TypeBuilder<AmbientLight>& type);

public:
    struct Colors {
        Color sky{0.74f, 0.76f, 0.81f, 1}, ground{0.63f, 0.59f, 0.57f, 1};
        bool operator==(const Colors&) const = default;
    };
    /// What holds now.
    static const Colors& Present();

protected:
    void Enabled() override;

private:
    Color sky = Colors().sky, ground = Colors().ground;
};

}
