#pragma once

#include "engine/math/Ray.h"
#include "engine/scene/SceneObject.h"

namespace merivo {

class Camera;
class MeshRenderer;
class Texture;

namespace portrait {

/// Makes the wall behind people as large as the camera's view, whatever shape the screen has.
class DynamicDialogBackground final : public Component {
    TYPE(DynamicDialogBackground, Component)
    static void Describe(TypeBuilder<DynamicDialogBackground>& type);

public:
    enum class Scalers {
        Uniform = 0, ///< in its own proportions
        PerAxis = 1  ///< in those of the view
    };
    /// What lies beyond the wall's proportions is cut off, so that nothing in the picture is stretched.
    static void Show(const Ref<Texture>& picture, MeshRenderer& wall);
    void FindScale();
    void UniformScale() { Grow({1, 1}, {left, right, bottom, top}); }
    void PerAxisScale();
    /// Whether the wall is the first thing that it meets.
    bool IsHit(const Ray& ray) const;

protected:
    void Started() override { FindScale(); }

private:
    static constexpr float Thickness = 0.01f;
    /// Grows along these axes until the rays through all of these points of the view meet it.
    void Grow(Vector2 axes, const std::vector<Vector3>& points);

    Scalers scaler = Scalers::Uniform;
    Ref<merivo::Camera> camera;
    Ref<SceneObject> background; ///< with a collider
    float precision = 1.1f, iterations = 100;
    Vector3 left{0, 0.5f, 0}, right{1, 0.5f, 0}, bottom{0.5f, 0, 0}, top{0.5f, 1, 0}; ///< of the view
};

}

}
