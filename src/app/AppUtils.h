/*
 * Small helpers for the app: a range that documents can fill, clearing away children, percentages,
 * bursts of dots and shades of a colour. The bursts all end in BlingMaster under one particle
 * name, either at a position, at the mouse or fitted to a rectangle.
 */
#pragma once

#include "engine/math/Color.h"
#include "engine/math/Random.h"
#include "engine/scene/SceneObject.h"
#include "ui/feedback/BlingMaster.h"

namespace merivo {

/// Both ends included.
struct FloatRange {
    float min = 0, max = 0;

    float RandomWithin() const { return Random::Range(min, max); }
    std::string ToText() const { return "(" + Value(min).ToText() + "/" + Value(max).ToText() + ")"; }
    static void Describe(TypeBuilder<FloatRange>& type) {
        type.Field("min", &FloatRange::min).Field("max", &FloatRange::max);
    }
};

class Utils {
public:
    static void DestroyChildren(const SceneObject& parent) {
        // Walks a copy of the list, so the loop does not depend on it staying the same while
        // children are destroyed.
        for (auto& child : std::vector(parent.Children())) Destroy(child);
    }
    /// 0 of nothing.
    static float GetPercentage(float currentValue, float maxValue) {
        // The test for a zero maximum keeps the division from giving infinity or NaN. Nothing is
        // clamped: 30 of 120 gives 25, and 150 of 100 gives 150.
        return currentValue == 0 || maxValue == 0 ? 0 : currentValue / maxValue * 100;
    }
};

}

// What other rooms have under the same name, for other things.
namespace merivo::app {

/// Bursts of dots in the product's manner.
class BlingExtensions {
public:
    static void BlingMervDots(const SceneObject& target, Color color) { Play(target.Position(), false, color); }
    // The position is left empty, as the flag asks for the mouse instead.
    static void BlingMervDotsAtMouse(Color color) { Play({}, true, color); }
    static void BlingMervDotsOnRectUI(const UiRect& rect, Color color, BlingMaster::EmitType emitType) {
        BlingMaster::PlayParticleAndFitToUiRect(Name, rect, emitType, BlingMaster::ScaleMethod::Default, 0, color);
    }

private:
    static constexpr const char* Name = "MervDots";
    static void Play(Vector3 position, bool atMouse, Color color) {
        BlingMaster::PlayParticle(Name, position, atMouse, BlingMaster::EmitType::UseFromParticle, color);
    }
};

/// Lighter and darker shades of a colour.
class ColorExtensions {
public:
    // Goes three tenths of the way to white, so a channel of 0.5 becomes 0.65; Dark takes it to
    // 0.35.
    static Color Bright(Color color) { return color + (Color::White() - color) * 0.3f; }
    static Color Dark(Color color) { return color + (Color::Black() - color) * 0.3f; }
};

}
