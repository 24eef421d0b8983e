#pragma once

#include "engine/drawing/Palette.h"
#include "engine/drawing/Texture.h"
#include "engine/time/Tween.h"
#include "engine/ui/BuiltMesh.h"
#include "engine/ui/MeshBuilder.h"
#include "engine/ui/UiRect.h"

namespace merivo {

class Camera;
class Canvas;

/// What has changed about a graphic.
enum class Dirty { Vertices, Material, All };

/// Something that a canvas shows: it turns its rectangle into a mesh, at most once a frame, and only after a change.
/// Later siblings are drawn on top.
class Graphic : public Component {
    TYPE(Graphic, Component)
    static void Describe(TypeBuilder<Graphic>& type);

public:
    Color GetColor() const { return color; }
    virtual void SetColor(Color value);
    /// Whether the pointer meets it, whatever its alpha.
    bool CatchesRays() const { return catchesRays; }
    void SetCatchesRays(bool value) { catchesRays = value; }

    /// A second colour that everything is multiplied with; changing it leaves the mesh alone.
    const Color& Tint() const { return tint; }
    void SetTint(Color value);
    float TintAlpha() const { return tint.a; }
    void SetTintAlpha(float value) { SetTint(tint.WithAlpha(value)); }
    /// In the app's time, unless the tween is told otherwise. Without a duration the tint is there at once.
    Ref<Tween> CrossFade(Color tint, float seconds);
    Ref<Tween> CrossFadeAlpha(float alpha, float seconds);
    /// With all canvas groups above and the tint: 0 is invisible.
    float RenderedAlpha() const;

    /// The nearest one at or above the object.
    Ref<Canvas> GetCanvas() const;
    UiRect& Rect() const { return *Host().Rect(); }
    /// The rectangle, on whole pixels where the canvas is pixel-perfect.
    merivo::Rect PixelRect() const;

    /// What the uvs of the mesh refer to; plain white unless a subclass knows better.
    virtual Ref<Texture> GetTexture() const { return Texture::White(); }
    /// Asked for points inside the rectangle, given in pixels of the screen.
    virtual bool HitTest(Vector2 point, const Camera* camera) const;

    /// For masks: the corners of its shape when that is convex and, but for its texture, fully covered.
    virtual bool GetOutline(std::vector<Vector2>& corners) const;

    void SetDirty(Dirty what = Dirty::All);
    /// Inside the call, when there is a change to show.
    void RebuildNow();
    /// Starts with an empty mesh. An exception is logged and leaves it empty.
    virtual void BuildMesh(MeshBuilder& mesh);
    const BuiltMesh& Mesh() const { return mesh; }

protected:
    // Overrides call these.
    void Enabled() override;
    void Disabled() override;
    virtual void MeshBuilt() {}

    /// How many pixels a unit covers on the screen. A mesh that was built with it is built again when it has changed.
    float PixelsPerUnit() const;
    /// The pixels behind the texture; none once somebody else has destroyed it.
    virtual std::shared_ptr<Picture> FindPicture() const;

private:
    friend class DisplayList;
    friend class UiPainter;

    /// Follows the scale of the canvas and the object once they rest: whatever grows or shrinks for a moment keeps its
    /// mesh. False while they don't.
    bool FollowScale(float pixelsPerWorldUnit);
    float ScaleOnScreen() const;
    void Keep(const MeshBuilder& built);

    Paint color;
    Color tint = Color::White();
    bool catchesRays = true;

    BuiltMesh mesh;
    bool hasDirtyVertices = true, hasDirtyMaterial = true, isQueued = false;
    mutable bool usesScale = false;
    mutable float builtScale = 0;
    float seenScale = 0;
};

}
