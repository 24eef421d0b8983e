#pragma once

#include <array>

#include "engine/drawing/RenderTexture.h"
#include "engine/math/Ray.h"
#include "engine/scene/Component.h"

namespace merivo {

/// Looks along the forward axis of its object, and draws what it sees to the screen or into a texture.
/// Points on the screen are in pixels from its lower left corner, points of the view go from 0 to 1.
class Camera final : public Component {
    TYPE(Camera, Component)
    static void Describe(TypeBuilder<Camera>& type);

public:
    /// The enabled one whose object has the tag "MainCamera", or none.
    static Ref<Camera> Main();

    /// None for the screen. Cameras with a texture draw first, so that what shows it has the picture of the same frame.
    const Ref<RenderTexture>& Target() const { return target; }
    void SetTarget(const Ref<RenderTexture>& value) { target = value; }
    /// Higher ones draw later, over the others.
    void SetDepth(float value) { depth = value; }
    /// Vertical, in degrees.
    float FieldOfView() const { return fieldOfView; }
    void SetFieldOfView(float value) { fieldOfView = value; }
    bool IsOrthographic() const { return isOrthographic; }
    void SetOrthographic(bool value) { isOrthographic = value; }
    /// Half the height of what an orthographic camera sees.
    float OrthographicSize() const { return orthographicSize; }
    void SetOrthographicSize(float value) { orthographicSize = value; }
    float Far() const { return far; }
    void SetRange(float newNear, float newFar) { near = newNear, far = newFar; }
    /// What the picture starts from. A clear one leaves what cameras before have drawn.
    const Color& Background() const { return background; }
    void SetBackground(Color value) { background = value; }

    Vector2 PixelSize() const;
    /// From the world to a cube from -1 to 1.
    Matrix Projection() const;

    // The third part of the result is the distance along the view, negative behind the camera.
    Vector3 WorldToViewport(Vector3 point) const;
    Vector3 WorldToScreen(Vector3 point) const;
    Ray ViewportRay(Vector2 point) const;
    Ray ScreenRay(Vector2 point) const;
    /// Left, right, down, up, near, far; their normals point into the view.
    std::array<Plane, 6> Planes() const;

    /// For points of a canvas: without a camera they are on the screen already.
    static Vector2 ToScreen(const Camera* camera, Vector3 point);

    /// The enabled ones, in the order in which they draw. Good until the next call.
    static const std::vector<Ref<Camera>>& All();

protected:
    void Enabled() override;
    void Disabled() override;

private:
    Matrix View() const;

    Ref<RenderTexture> target;
    float depth = 0;
    float fieldOfView = 60;
    bool isOrthographic = false;
    float orthographicSize = 5;
    float near = 0.3f, far = 1000;
    Color background = Color::Black();
};

}
