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
    auto divide = [&](float number) { return (number < 0 ? number - half : number + half) / slant; };
    return Vector2{divide(mine.b * theirs.c - theirs.b * mine.c), divide(theirs.a * mine.c - mine.a * theirs.c)};
}

void Line::AddIfIntersect(const Line& line, const Line& other, std::vector<Vector2>& resultCollection) {
    if (auto point = line.IntersectWith(other)) resultCollection.push_back(*point);
}

std::vector<Vector2> Line::GetIntersections(const Rect& rect) const {
    Vector2 min = rect.Min(), max = rect.Max();
    const Vector2 corners[] = {min, {max.x, min.y}, max, {min.x, max.y}, min};
    std::vector<Vector2> points;
    for (int i = 0; i < 4; i++) AddIfIntersect(*this, {corners[i], corners[i + 1]}, points);
    return points;
}

}
