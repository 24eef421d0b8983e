/*
 * Finds where two segments cross and where one meets the edges of a rectangle. Each segment
 * becomes a line equation, the ends of either are tested against the line of the other, and the
 * crossing is computed from the coefficients if neither segment lies wholly on one side.
 */
#include "foundation/extensions/Geometry.h"

namespace merivo {

namespace {

constexpr float Tiny = 1e-6f;

/// The endless line a·x + b·y + c = 0 through the points of a segment.
struct Equation {
    explicit Equation(const Line& line)
        : a(line.to.y - line.from.y),
          b(line.from.x - line.to.x),
          c(line.to.x * line.from.y - line.from.x * line.to.y) {}

    /// Whether both ends of the segment lie on the same side.
    bool HasOnOneSide(const Line& line) const {
        // The equation gives zero on the line and opposite signs on its two sides. An end within
        // Tiny of zero counts as touching, so segments that merely meet at an end still cross.
        float from = a * line.from.x + b * line.from.y + c, to = a * line.to.x + b * line.to.y + c;
        return std::abs(from) > Tiny && std::abs(to) > Tiny && (from < 0) == (to < 0);
    }

    float a, b, c;
};

}

std::optional<Vector2> Line::IntersectWith(const Line& other) const {
    Equation mine(*this), theirs(other);
    float slant = mine.a * theirs.b - theirs.a * mine.b;
    if (mine.HasOnOneSide(other) || theirs.HasOnOneSide(*this) || std::abs(slant) < Tiny) return {};

    float half = std::abs(slant) / 2;
    // With slant 4, the number 8 gives (8 + 2) / 4 = 2.5; with slant -4 it gives -2.5.
    auto divide = [&](float number) { return (number < 0 ? number - half : number + half) / slant; };
    return Vector2{divide(mine.b * theirs.c - theirs.b * mine.c), divide(theirs.a * mine.c - mine.a * theirs.c)};
}

void Line::AddIfIntersect(const Line& line, float x1, float y1, float x2, float y2,
                          std::vector<Vector2>& resultCollection) {
    if (auto point = line.IntersectWith({{x1, y1}, {x2, y2}})) resultCollection.push_back(*point);
}

std::vector<Vector2> Line::GetIntersections(const Rect& rect) const {
    Vector2 min = rect.Min(), max = rect.Max();
    std::vector<Vector2> points;
    AddIfIntersect(*this, min.x, min.y, max.x, min.y, points);
    AddIfIntersect(*this, max.x, min.y, max.x, max.y, points);
    AddIfIntersect(*this, max.x, max.y, min.x, max.y, points);
    AddIfIntersect(*this, min.x, max.y, min.x, min.y, points);
    return points;
}

}
