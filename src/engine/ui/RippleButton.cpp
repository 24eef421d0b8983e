/*
 * On a press, adds a child to the button's background that draws a growing disc around the pressed
 * place. Two tweens drive the disc's radius and alpha, and the end of the second destroys the
 * child, so several presses can have waves running side by side. Each change of the radius
 * rebuilds the mesh, where the disc is cut to the background's outline.
 */
#include "engine/ui/RippleButton.h"

#include "engine/drawing/Camera.h"
#include "engine/ui/LayoutElement.h"

namespace merivo {

namespace {

/// A disc that grows until it covers its background, and is gone then.
class Ripple final : public Graphic {
    TYPE(Ripple, Graphic)
    static void Describe(TypeBuilder<Ripple>& type) { type.Refers(&Ripple::background); }

public:
    void Start(const Ref<Graphic>& over, Vector2 from, Color color, float endAlpha, float seconds) {
        background = over;
        center = from;
        SetCatchesRays(false);
        SetColor(color);
        Ref<Ripple> self = this;
        float farthest = 0;
        // The farthest corner is the last to be covered: in a rectangle of 200 by 100, a press at
        // the centre needs a radius of 112, one in a corner 224.
        for (Vector2 corner : over->Rect().Rect().Corners()) farthest = std::max(farthest, Distance(from, corner));
        Tweens::To(self, &Ripple::Radius, &Ripple::SetRadius, farthest, seconds)->SetUnscaled();
        Tweens::To<float>(
            self, [self] { return self->GetColor().a; },
            [self](float alpha) { self->SetColor(self->GetColor().WithAlpha(alpha)); }, endAlpha, seconds)
            ->SetUnscaled()
            ->OnComplete([self] { Destroy(&self->Host()); });
    }
    float Radius() const { return radius; }
    void SetRadius(float value) {
        radius = value;
        SetDirty(Dirty::Vertices);
    }

    void BuildMesh(MeshBuilder& mesh) override {
        constexpr int Steps = 48;
        std::vector<Vector2> shape, outline;
        for (int i = 0; i < Steps; i++) {
            float angle = 2 * Pi * static_cast<float>(i) / Steps;
            shape.push_back(center + Vector2{std::cos(angle), std::sin(angle)} * radius);
        }
        if (!background || !background->GetOutline(outline)) return;
        // Each edge cuts along its whole endless line, so an outline must be convex to be filled
        // entirely.
        for (size_t i = 0; i < outline.size() && !shape.empty(); i++)
            shape = Cut(shape, outline[i], outline[(i + 1) % outline.size()]);
        // A disc cut by straight lines stays convex, so a fan around its first corner fills it.
        // Fewer than three corners give no triangle.
        for (int i = 0; i < static_cast<int>(shape.size()); i++) {
            mesh.AddVertex(shape[i], GetColor(), {0.5f, 0.5f});
            if (i > 1) mesh.AddTriangle(0, i - 1, i);
        }
    }

private:
    /// What lies to the right of the line: outlines go clockwise.
    static std::vector<Vector2> Cut(const std::vector<Vector2>& shape, Vector2 from, Vector2 to) {
        // The edge turned by a right angle to its right: going up from (0, 0) to (0, 10) gives
        // (10, 0).
        Vector2 inwards{to.y - from.y, from.x - to.x};
        std::vector<Vector2> rest;
        for (size_t i = 0; i < shape.size(); i++) {
            Vector2 a = shape[i], b = shape[(i + 1) % shape.size()];
            float start = Dot(a - from, inwards), end = Dot(b - from, inwards);
            if (start >= 0) rest.push_back(a);
            // The signs differ here, so the divisor is never zero. With 3 at the start and -1 at
            // the end, the crossing lies at three quarters of the way.
            if ((start >= 0) != (end >= 0)) rest.push_back(a + (b - a) * (start / (start - end)));
        }
        return rest;
    }

    Ref<Graphic> background;
    Vector2 center;
    float radius = 0;
};

}

void RippleButton::Describe(TypeBuilder<RippleButton>& type) {
    type.Field("highlight", &RippleButton::highlight)
        .Field("rippleColor", &RippleButton::rippleColor)
        .Field("rippleAlphaStart", &RippleButton::startAlpha)
        .Field("rippleAlphaEnd", &RippleButton::endAlpha)
        .Field("rippleSeconds", &RippleButton::seconds);
}

Color RippleButton::StateTint() const {
    bool isLit = highlight == RippleHighlight::Hovered || (highlight == RippleHighlight::Pressed && IsPressed());
    // A button that takes no input keeps its usual tint even if it should never light up.
    return isLit || !TakesInput() ? Button::StateTint() : Colors().normal;
}

void RippleButton::OnPointerDown(PointerData& data) {
    Button::OnPointerDown(data);
    auto background = Background();
    // A wave that is invisible at both ends isn't worth an object.
    if (!background || !TakesInput() || (startAlpha <= 0 && endAlpha <= 0)) return;
    auto place = background->Rect().ScreenToLocal(data.position, data.pressCamera.Get());
    if (!place) return;

    auto ripple = SceneObject::Create("Ripple", &background->Host())->AddComponent<Ripple>();
    ripple->Host().AddComponent<LayoutElement>()->SetIgnoresLayout(true);
    ripple->Host().SetSiblingIndex(0); // below the label
    auto& rect = ripple->Rect();
    // With the pivot and the size of the background, both share one coordinate space. The pressed
    // place and the outline, which are measured in the background, can then be used in the ripple
    // unchanged.
    rect.SetPivot(background->Rect().Pivot());
    FillParent(rect);
    ripple->Start(background, *place, Color(rippleColor).WithAlpha(startAlpha), endAlpha, seconds);
}

}
