#pragma once

#include "engine/scene/Component.h"

namespace merivo {

class Camera;
class Canvas;
class CanvasScaler;
class UiRect;

/// Keeps an element of a canvas over a point of the world. While that is out of view the element stays at the edge, in
/// its direction. Layouts leave the element out.
class CanvasToWorldAnchor final : public Component {
    TYPE(CanvasToWorldAnchor, Component)
    static void Describe(TypeBuilder<CanvasToWorldAnchor>& type);

public:
    enum class AnchorType { Transform, Position };
    enum class UpdateLoop { Update, LateUpdate };

    const Ref<SceneObject>& WorldAnchor() const { return worldAnchor; }
    void SetWorldAnchor(const Ref<SceneObject>& value) { worldAnchor = value; }
    Vector3 WorldOffset() const { return worldOffset; }
    void SetWorldOffset(Vector3 value) { worldOffset = value; }
    /// Of the object that is followed. There must be one.
    Vector3 TargetWorldPosition() const { return worldAnchor->Position() + worldOffset; }
    /// Of the fixed point.
    Vector3 AnchoredWorldPosition() const { return anchoredWorldPosition + worldOffset; }
    /// In units of the canvas, for objects that are followed.
    Vector3 ScreenOffset() const { return Vector3(screenOffset); }
    void SetScreenOffset(Vector3 value) { screenOffset = value.Flat(); }
    /// The main one unless another was set.
    const Ref<Camera>& ProjectionCamera();
    void SetProjectionCamera(const Ref<Camera>& value) { projectionCamera = value; }

    /// In place of an object.
    void AnchorToWorldPosition(Vector3 worldPosition);
    void UnanchorFromWorldPosition() { anchoringType = AnchorType::Transform; }

    void UpdateAnchoredPosition();

    Ref<Canvas> GetCanvas() const;
    Ref<CanvasScaler> GetCanvasScaler() const;
    UiRect& RectTransform() const { return *Host().Rect(); }

protected:
    void Enabled() override;
    void Update() override;
    void LateUpdate() override;

private:
    /// Where the point is on the canvas: in pixels of the screen, or in the space of the parent for one that stands in
    /// the world.
    Vector3 GetBoundCanvasOrScreenPosition(Vector3 target, const Canvas& canvas) const;
    Vector3 WorldToScreenPosition(Vector3 target) const;
    Vector3 WorldToWorldSpaceCanvasPosition(Vector3 target) const;
    void SetPositionOnCanvas(Vector3 position, const Canvas& canvas);

    Ref<Camera> projectionCamera;
    AnchorType anchoringType = AnchorType::Transform;
    Ref<SceneObject> worldAnchor;
    Vector3 anchoredWorldPosition, worldOffset;
    Vector2 screenOffset;
    UpdateLoop updateLoop = UpdateLoop::Update;
    Ref<SceneObject> worldCanvasOriginOverride; ///< what a canvas in the world looks from, else the parent
};

}
