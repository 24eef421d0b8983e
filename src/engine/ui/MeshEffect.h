#pragma once

#include "engine/ui/Graphic.h"

namespace merivo {

/// Changes the mesh of the graphic beside it after it was built. Several run in the order of the components.
class MeshEffect : public Component {
    TYPE(MeshEffect, Component)

public:
    virtual void Modify(MeshBuilder& mesh) = 0;

protected:
    void SetDirty();
    void Enabled() override { SetDirty(); }
    void Disabled() override { SetDirty(); }
};

/// Draws the graphic once more behind itself.
class Shadow : public MeshEffect {
    TYPE(Shadow, MeshEffect)
    static void Describe(TypeBuilder<Shadow>& type);

public:
    const Color& GetColor() const { return color; }
    void SetColor(Color value);
    Vector2 Distance() const { return distance; }

    void Modify(MeshBuilder& mesh) override;

protected:
    Color color{0, 0, 0, 0.5f};
    Vector2 distance{1, -1};
};

/// The same in all four diagonal directions.
class Outline final : public Shadow {
    TYPE(Outline, Shadow)

public:
    void Modify(MeshBuilder& mesh) override;
};

}
