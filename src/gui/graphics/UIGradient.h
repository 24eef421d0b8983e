#pragma once

#include "engine/ui/MeshEffect.h"

namespace merivo {

/// Finds out how far along a gradient a point lies.
class UIGradientUtils {
public:
    struct Matrix2x3 {
        float m00, m01, m02, m10, m11, m12;
        /// The minus belongs to it: the terms are stored to suit it.
        Vector2 operator*(Vector2 point) const {
            return {m00 * point.x - m01 * point.y + m02, m10 * point.x + m11 * point.y + m12};
        }
    };

    /// In degrees.
    static Vector2 RotationDir(float angle);
    /// So that the angle is what one sees, whatever the proportions.
    static Vector2 CompensateAspectRatio(const Rect& rect, Vector2 direction);
    /// From places in `rect` to shares of the way: y goes along the gradient, x across.
    static Matrix2x3 LocalPositionMatrix(const Rect& rect, Vector2 direction);
};

/// Tints the graphic beside it from one colour to another, at an angle: 0 goes up, 90 to the right.
class UIGradient final : public MeshEffect {
    TYPE(UIGradient, MeshEffect)
    static void Describe(TypeBuilder<UIGradient>& type);

public:
    void Modify(MeshBuilder& mesh) override;

    // What is written here shows once the graphic has another reason to change its mesh.
    Color color1 = Color::White(); ///< at the end of the way
    Color color2 = Color::White(); ///< where it begins
    float angle = 0;
    bool ignoreRatio = true; ///< whether the angle is that of a square which is stretched
};

}
