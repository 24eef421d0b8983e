/*
 * Checks the math by its effects, comparing within small tolerances because floats rarely come out
 * exact. Damping is run frame by frame; rotations and placements are applied to vectors and
 * points.
 */
#include <gtest/gtest.h>

#include "engine/math/Matrix.h"
#include "engine/math/SmoothDamp.h"

namespace merivo {

TEST(SmoothDampTest, ItComesCloseInItsTimeWithoutSwingingPastWhateverTheFrameRate) {
    for (float frame : {0.001f, 1 / 60.0f, 0.3f}) {
        float value = 10, speed = 0, last = 10;
        for (float time = 0; time < 3; time += frame) {
            // The speed is passed by reference and carries the movement from one frame to the
            // next.
            value = SmoothDamp(value, 2, speed, 0.5f, frame);
            EXPECT_LE(value, last);
            EXPECT_GE(value, 2);
            last = value;
        }
        EXPECT_NEAR(value, 2, 0.01);
    }
    float speed = 3;
    EXPECT_EQ(SmoothDamp(1, 5, speed, 0.5f, 0), 1) << "no time has passed";
    EXPECT_EQ(speed, 3);
}

TEST(MathTest, AnglesTurnAboutZThenXThenY) {
    Vector3 forward = Quaternion::Euler({0, 90, 0}) * Vector3{0, 0, 1};
    EXPECT_NEAR(forward.x, 1, 1e-5) << "positive yaw turns right";
    Vector3 right = Quaternion::Euler({0, 0, 90}) * Vector3{1, 0, 0};
    EXPECT_NEAR(right.y, 1, 1e-5) << "positive roll is counter-clockwise";

    // Several sets of angles can describe one rotation, so the rotations are compared and not the
    // numbers read back.
    for (Vector3 angles : {Vector3{20, 30, 40}, Vector3{300, 200, 100}, Vector3{0, 0, 270}}) {
        Vector3 read = Quaternion::Euler(angles).EulerAngles();
        EXPECT_NEAR(AngleBetween(Quaternion::Euler(read), Quaternion::Euler(angles)), 0, 0.1);
    }
}

TEST(MathTest, LookingTurnsForwardToTheTarget) {
    // Straight up and straight back are included because an upright reference gives no unique
    // sideways direction for the one and a half turn for the other.
    for (Vector3 target :
         {Vector3{1, 2, 3}, Vector3{-1, 0, 0}, Vector3{0, 0, -1}, Vector3{0, 1, 0}, Vector3{0.2f, -3, -1}}) {
        Vector3 forward = Quaternion::Looking(target) * Vector3{0, 0, 1};
        EXPECT_NEAR(Distance(forward, target.Normalized()), 0, 1e-4) << ToText(target);
    }
}

TEST(MathTest, AnInverseUndoesAPlacementAndAFlatOneHasNone) {
    Matrix placement = Matrix::Placing({1, 2, 3}, Quaternion::Euler({10, 20, 30}), {2, 0.5f, 4});
    Vector3 point{5, -6, 7};
    EXPECT_NEAR(Distance(placement.Inverse()->Point(placement.Point(point)), point), 0, 1e-4);
    // A scale of 0 along z loses that coordinate, so nothing could bring it back.
    EXPECT_FALSE(Matrix::Placing({}, {}, {1, 1, 0}).Inverse());
}

}
