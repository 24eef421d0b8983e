/*
 * Draws the triangles of a 3D view into memory on the processor, eight pixels at a time, in tiles
 * of 64 by 32 that several threads can share. A picture goes through fixed steps: corners are
 * placed on the screen, triangles are grouped into chunks in drawing order, chunks are sorted into
 * tiles, stale tiles are drawn and compared with the last picture, and edges are smoothed round
 * whatever changed. Each step reads what the one before has finished, so their order matters.
 * Between pictures, the work object keeps colours, tiles with the room alone, and notes on where
 * the picture is still right, so that a small movement costs few tiles.
 */
#include "engine/solid/PixelDrawer.h"

#include <cstring>

#include "engine/core/Workers.h"
#include "engine/math/Wide.h"
#include "engine/solid/SoftEdges.h"
#include "engine/solid/SpritePixels.h"

namespace merivo {

namespace {

#define INLINE [[gnu::always_inline]] inline

// Eight pixels of a row.
typedef float Floats __attribute__((vector_size(32)));
typedef int32_t Ints __attribute__((vector_size(32)));
typedef uint32_t Words __attribute__((vector_size(32)));
constexpr int Lanes = 8;
// The same anywhere in memory.
typedef float LooseFloats __attribute__((vector_size(32), aligned(4), may_alias));
// Blocks of eight start at a triangle's first pixel, not at a multiple of eight, so these ask for
// an alignment of four bytes only. Being allowed to alias, they may also look at arrays of another
// type.
typedef int32_t LooseInts __attribute__((vector_size(32), aligned(4), may_alias));
typedef uint32_t LooseWords __attribute__((vector_size(32), aligned(4), may_alias));
constexpr Ints Steps = {0, 1, 2, 3, 4, 5, 6, 7};

/// What changes evenly across a triangle.
typedef float Four __attribute__((vector_size(16)));
typedef double FineFour __attribute__((vector_size(32)));

/// A point where it is in the picture.
struct Corner {
    float x, y, depth;
    float near;    ///< 1 / distance; 0 when it lies behind the camera, and the place is the one before that division
    Color32 color; ///< times its alpha
    float u, v, distance;
};

// The first three hide what lies behind them and write their depth. The other four blend with the
// colours below and only compare depths, so they have to come after everything solid.
enum class Surface { Plain, Mapped, Pictured, SeeThrough, Sprite, Shadow, Touch };

constexpr int TileWidth = 64, TileHeight = 32;

/// A part of the picture that fits into a processor's fastest memory. Each row has room for what reaches beyond it.
struct Tile {
    // A block may start at column 63 and then reaches column 70, hence eight more columns than the
    // tile shows.
    static constexpr int Stride = TileWidth + Lanes;
    uint32_t colors[TileHeight][Stride];
    float depths[TileHeight][Stride];
};
using Shaded = int32_t[TileHeight][Tile::Stride];

/// What is drawn of a tile, counted from its corner.
struct Frame {
    // Right and high are the first column and row that are no longer drawn.
    int left = 0, low = 0, right = TileWidth, high = TileHeight;
};

/// Triangles of one kind that follow each other.
struct Chunk {
    Surface surface;
    SolidView::Actors owner; ///< none when it stands still
    const Corner* corners;
    const uint32_t* indices; ///< none when the corners follow each other
    uint32_t count;
    const StillRoom::Floor* floor;
    const SpritePixels::Level* picture = nullptr;
    const std::deque<SpritePixels::Level>* levels = nullptr; ///< of the picture on a surface
    std::vector<Corner> cut;                                 ///< in place of those that reach behind the camera
    std::vector<std::vector<uint32_t>> tiles;

    // One list per tile holds both kinds of triangles: with this bit an index counts in `cut`,
    // without it in the chunk's own corners. The bit survives adding 1 or 2, so the other two
    // corners of a triangle are found the same way.
    static constexpr uint32_t IsCut = 1u << 31;
    const Corner& At(uint32_t index) const {
        return index & IsCut ? cut[index & ~IsCut] : corners[indices ? indices[index] : index];
    }
};

/// From places in the world to places in the picture.
struct Lens {
    Matrix projection;
    Vector2 half; ///< of the picture, in pixels

    // Takes a place before the division by w. With a half width of 400, x = 1 and w = 2 give 0.5 *
    // 400 + 400 = 600 pixels, and depth goes from -1..1 to 0..1. What lies before the near plane
    // is not divided: it keeps its raw place, and near = 0 marks it.
    Corner Finished(float x, float y, float z, float w, Color32 color, float u, float v) const {
        if (z < -w || w <= 0) return {x, y, z, 0, color, u, v, w};
        float near = 1 / w;
        return {x * near * half.x + half.x, y * near * half.y + half.y, z * near * 0.5f + 0.5f, near, color, u, v, w};
    }
    Corner Place(const Vector3& at, Color32 color, Vector2 uv) const {
        auto& m = projection.m;
        // The matrix is indexed by column first; the last column is added whole because a point
        // has w = 1.
        auto row = [&](int i) { return m[0][i] * at.x + m[1][i] * at.y + m[2][i] * at.z + m[3][i]; };
        return Finished(row(0), row(1), row(2), row(3), color, uv.x, uv.y);
    }
    /// As it was before it was finished.
    Vector3 Unfinished(const Corner& corner) const {
        // Finished left the raw place here, so there is nothing to undo.
        if (corner.near == 0) return {corner.x, corner.y, corner.depth};
        return Vector3{corner.x / half.x - 1, corner.y / half.y - 1, corner.depth * 2 - 1} * corner.distance;
    }
};

// Adding 0.5 rounds to the nearest: from 10 to 20 with a share of 0.25 is 12.5, which becomes 13.
// The share has to be between 0 and 1, or the result would not fit a byte.
Color32 Mixed(Color32 a, Color32 b, float share) {
    auto part = [share](int from, int to) {
        return static_cast<uint8_t>(static_cast<float>(from) + static_cast<float>(to - from) * share + 0.5f);
    };
    return {part(a.r, b.r), part(a.g, b.g), part(a.b, b.b), part(a.a, b.a)};
}

/// Adds what lies before the camera of a triangle that reaches behind it, as one or two triangles.
void Cut(const Corner* const (&triangle)[3], const Lens& lens, std::vector<Corner>& result) {
    // One plane cuts a triangle into at most four corners: three when a single corner is in sight,
    // four when two are.
    Corner left[4];
    int count = 0;
    // This is z + w: 0 on the near plane and positive beyond it. It changes evenly along an edge,
    // while places on the screen do not.
    auto before = [&](const Corner& corner) { return lens.Unfinished(corner).z + corner.distance; };
    for (int i = 0; i < 3; i++) {
        const Corner &from = *triangle[i], &to = *triangle[(i + 1) % 3];
        if (from.near > 0) left[count++] = from;
        if ((from.near > 0) == (to.near > 0)) continue;
        // With 3 at one end and -1 at the other, the edge crosses the plane at 3 / (3 + 1) = 0.75
        // of its length.
        float share = before(from) / (before(from) - before(to));
        Vector3 a = lens.Unfinished(from), at = a + (lens.Unfinished(to) - a) * share;
        float distance = from.distance + (to.distance - from.distance) * share;
        // Depth is set to exactly -distance instead of the computed z: rounding could leave that a
        // little before the plane, and Finished would then mark the new corner as behind the
        // camera.
        left[count++] = lens.Finished(at.x, at.y, -distance, distance, Mixed(from.color, to.color, share),
                                      from.u + (to.u - from.u) * share, from.v + (to.v - from.v) * share);
    }
    // A fan round the first corner: three corners give one triangle, four give two, and the
    // winding stays as it was.
    for (int i = 2; i < count; i++) result.insert(result.end(), {left[0], left[i - 1], left[i]});
}

/// What all triangles of a chunk need.
struct Paint {
    // Pixels have red in the lowest byte and alpha in the highest. The pointer is borrowed, so the
    // picture has to outlive the drawing.
    const uint32_t* map;
    float mapWidth, mapHeight;
    Vector3 shade;
    Rect limits;
};

// Lanes of a mask are 0 or -1, so it is enough to join them as four larger numbers and look
// whether a bit is set.
INLINE bool Any(const Ints& mask) {
    typedef int64_t Longs __attribute__((vector_size(32)));
    auto& parts = reinterpret_cast<const Longs&>(mask);
    return (parts[0] | parts[1] | parts[2] | parts[3]) != 0;
}

// Low has to come first: a comparison with what is no number is false and picks the limit.
// Conversions to int and reads from memory further on rely on the result being in range.
INLINE void Limit(Floats& value, float low, float high) {
    Floats lows = Floats{} + low, highs = Floats{} + high;
    value = value > lows ? value : lows; // also what is no number
    value = value < highs ? value : highs;
}

// Handles two bytes at a time, each with 8 free bits above it. The shares add up to 256, so a byte
// times them stays below 65536 and never spills into its neighbour. For example 100 and 200 with a
// share of 64 give (100 * 192 + 200 * 64) >> 8 = 125.
INLINE void Mix(Words& a, const Words& b, const Words& share) {
    constexpr uint32_t half = 0xff00ff;
    Words even = ((a & half) * (256 - share) + (b & half) * share) >> 8 & half;
    // These bytes were moved down before multiplying, so the product's upper half is already where
    // they belong and needs no shift.
    Words odd = ((a >> 8 & half) * (256 - share) + (b >> 8 & half) * share) & ~half;
    a = even | odd;
}

/// The light picture at these places, between its pixels.
INLINE void Sample(const Paint& paint, const Floats& u, const Floats& v, Words& result) {
    // A pixel's colour belongs to its middle, hence the half. In a map 256 wide, u = 0.5 is 127.5:
    // halfway between pixels 127 and 128.
    Floats x = u * paint.mapWidth - 0.5f, y = v * paint.mapHeight - 0.5f;
    // Stops short of the last column, since the pixel to the right is read as well. With a width
    // of 256 the limit is 254.99, so the pixels are 254 and 255 at most. The map needs at least
    // two pixels each way.
    Limit(x, 0, paint.mapWidth - 1.01f);
    Limit(y, 0, paint.mapHeight - 1.01f);
    // Whole numbers with 8 bits of fraction: the upper part tells the pixel, the lower eight bits
    // the share of the next one.
    Ints fineX = __builtin_convertvector(x * 256, Ints), fineY = __builtin_convertvector(y * 256, Ints);
    const auto width = static_cast<int32_t>(paint.mapWidth);
    Ints place = (fineY >> 8) * width + (fineX >> 8);
    Words right, up, upRight;
    // Reads for all eight lanes, also those outside the triangle, whose u and v may be anything.
    // The limits above keep these reads inside the map.
    for (int i = 0; i < Lanes; i++) {
        const uint32_t* from = paint.map + place[i];
        result[i] = from[0], right[i] = from[1], up[i] = from[width], upRight[i] = from[width + 1];
    }
    auto shareX = reinterpret_cast<const Words&>(fineX) & 255, shareY = reinterpret_cast<const Words&>(fineY) & 255;
    // First both rows are mixed from left to right, then the two results from low to high.
    Mix(result, right, shareX);
    Mix(up, upRight, shareX);
    Mix(result, up, shareY);
}

INLINE void Part(const Words& colors, int shift, Floats& result) {
    auto part = colors >> shift & 255;
    result = __builtin_convertvector(reinterpret_cast<const Ints&>(part), Floats);
}

INLINE void Pack(Floats& red, Floats& green, Floats& blue, Words& result) {
    // Conversion cuts off the fraction, so half is added first. The limit of 255.5 keeps the
    // result at 255 or less, so no colour runs into the next byte. Alpha stays 0 for the caller to
    // fill in.
    for (Floats* part : {&red, &green, &blue}) {
        *part += 0.5f;
        Limit(*part, 0, 255.5f);
    }
    Ints packed = __builtin_convertvector(red, Ints) | __builtin_convertvector(green, Ints) << 8 |
                  __builtin_convertvector(blue, Ints) << 16;
    result = reinterpret_cast<const Words&>(packed);
}

/// The first of each row whose middle lies beyond an edge.
INLINE void FirstPixels(const Floats& edge, const Frame& frame, Ints& result) {
    Floats place = edge - 0.5f;
    Limit(place, static_cast<float>(frame.left), static_cast<float>(frame.right));
    Ints whole = __builtin_convertvector(place, Ints);
    // A comparison gives -1 where it is true, so subtracting it rounds up. An edge at 10.7 has
    // place 10.2 and gives pixel 11, whose middle is 11.5; an edge at 10.5 gives pixel 10, whose
    // middle lies right on it. Cutting off rounds down here because the frame never starts below
    // 0.
    result = whole - (__builtin_convertvector(whole, Floats) < place);
}

// Goes through the rows from the lowest corner to the highest, finds the first and last pixel of
// each, and fills them in blocks of eight. The surface is known when this is compiled, so the
// tests for it cost nothing per pixel.
template <Surface surface>
INLINE void DrawTriangle(Tile& tile, Shaded& shaded, const Frame& frame, float tileX, float tileY, const Corner* a,
                         const Corner* b, const Corner* c, const Paint& paint) {
    // Sorts by height so that a is lowest and c highest. Only the pointers change places, not the
    // corners, which other tiles may be reading.
    if (b->y < a->y) std::swap(a, b);
    if (c->y < b->y) std::swap(b, c);
    if (b->y < a->y) std::swap(a, b);
    // A pixel belongs to the triangle that has its middle; on an edge that two share, both find the same.
    const float ax = a->x - tileX, ay = a->y - tileY, bx = b->x - tileX, by = b->y - tileY, cx = c->x - tileX,
                cy = c->y - tileY;
    // The same rule as for columns: from 3.2 to 6.5 the rows are 3, 4 and 5. Row 6 has its middle
    // exactly on the upper end and is left to the triangle above, so none is drawn twice or
    // missed.
    int row = static_cast<int>(std::ceil(std::max(ay - 0.5f, static_cast<float>(frame.low))));
    const int end = static_cast<int>(std::ceil(std::min(cy - 0.5f, static_cast<float>(frame.high))));
    if (row >= end) return;
    // Twice the area, with a sign: positive when b lies to the right of the long edge from a to c,
    // which then is the left border.
    const float x1 = bx - ax, y1 = by - ay, x2 = cx - ax, y2 = cy - ay, area = x1 * y2 - x2 * y1;
    // Without area there is nothing to fill, and the division by it below would fail.
    if (area == 0) return;
    // When a and b, or b and c, are equally high, one of the short slopes is infinite or no
    // number. No row that is drawn then chooses it. The long edge has a height, or there would
    // have been no rows.
    const float whole = x2 / y2, lower = x1 / y1, upper = (cx - bx) / (cy - by);

    // Beyond some depth of the triangle itself, colours change with the distance, not with the pixels.
    const float nearest = std::max({a->near, b->near, c->near}), farthest = std::min({a->near, b->near, c->near});
    constexpr bool hasPlace = surface != Surface::Plain && surface != Surface::SeeThrough;
    // At distances of 10 and 10.5 the ratio is 1.05: enough to bend a picture visibly, so its
    // places are corrected, while plain colours may stay uncorrected up to 1.1.
    const bool isDeep = nearest > farthest * (hasPlace ? 1.01f : 1.1f);
    // Places divided by the distance change evenly across the screen, and so does 1 / distance,
    // which travels along in the second part so that each pixel can undo the division. Depth has
    // been divided already and needs no scale.
    auto places = [&](const Corner& corner) {
        float scale = isDeep ? corner.near : 1;
        return Four{corner.depth, scale, corner.u * scale, corner.v * scale};
    };
    auto tints = [&](const Corner& corner) {
        float scale = isDeep ? corner.near : 1;
        return Four{static_cast<float>(corner.color.r), static_cast<float>(corner.color.g),
                    static_cast<float>(corner.color.b), 0} *
               scale;
    };
    const float share = 1 / area;
    Four place, placeX, placeY, tint, tintX, tintY;
    // Finds how much each value changes per pixel to the right and upwards, starting from corner
    // a. With corners at (0, 0), (10, 0) and (0, 10), a value that is 5 larger at the second gives
    // 5 * 10 / 100 = 0.5 per pixel to the right.
    auto spread = [&](const Four& first, const Four& second, const Four& third, Four& start, Four& alongX,
                      Four& alongY) {
        start = first;
        Four one = second - first, two = third - first;
        if (isDeep) {
            // Corners close to the camera lie far outside the picture: of long, thin triangles little would be left.
            FineFour fineOne = __builtin_convertvector(one, FineFour), fineTwo = __builtin_convertvector(two, FineFour);
            alongX = __builtin_convertvector((fineOne * y2 - fineTwo * y1) * share, Four);
            alongY = __builtin_convertvector((fineTwo * x1 - fineOne * x2) * share, Four);
            return;
        }
        one *= share, two *= share;
        alongX = one * y2 - two * y1;
        alongY = two * x1 - one * x2;
    };
    spread(places(*a), places(*b), places(*c), place, placeX, placeY);
    // Shadows and touches only darken what is there, so their tints stay unset and must not be
    // read below.
    if constexpr (surface != Surface::Shadow && surface != Surface::Touch)
        spread(tints(*a), tints(*b), tints(*c), tint, tintX, tintY);
    // Lanes outside the triangle, and rounding in steep ones, could give depths that none of its
    // corners has. Limiting to these keeps it from showing through its neighbours.
    const float lowest = std::min({a->depth, b->depth, c->depth}), highest = std::max({a->depth, b->depth, c->depth});
    // One alpha serves the whole triangle, taken from its lowest corner; it does not change
    // between corners as colours do.
    const uint32_t alpha = a->color.a;

    Ints firsts, lasts;
    for (const int start = row; row < end; row++) {
        // Borders are worked out for eight rows at once and then used one by one: with a start at
        // row 5, the next eight follow at row 13. Rows beyond the end may be among them but are
        // never used.
        const int lane = (row - start) % Lanes;
        if (lane == 0) {
            Floats rows = __builtin_convertvector(Steps + row, Floats) + 0.5f;
            Floats edge = (rows - ay) * whole + ax;
            // Rows below b follow the edge from a to b, the others the one from b to c.
            Floats other = rows < by ? (rows - ay) * lower + ax : (rows - by) * upper + bx;
            FirstPixels(area > 0 ? edge : other, frame, firsts);
            FirstPixels(area > 0 ? other : edge, frame, lasts);
        }
        const int first = firsts[lane], last = lasts[lane];
        const float y = static_cast<float>(row) + 0.5f - ay;
        // Blocks start at the triangle's own first pixel. The last may reach beyond the frame, up
        // to seven pixels; the mask leaves those as they are.
        for (int x = first; x < last; x += Lanes) {
            Ints lanes = Steps + x;
            Floats across = __builtin_convertvector(lanes, Floats) + (0.5f - ax);
            Floats depth = across * placeX[0] + (place[0] + y * placeY[0]);
            Limit(depth, lowest, highest);
            LooseFloats& known = reinterpret_cast<LooseFloats&>(tile.depths[row][x]);
            // At equal depth the later one wins, so the order of the chunks decides between
            // surfaces in the same place.
            Ints seen = (lanes < last) & (depth <= known);
            // Pixels that a shadow has already reached are left out: where triangles of shadows
            // overlap, the floor would otherwise be darkened twice.
            if constexpr (surface == Surface::Shadow) seen &= ~reinterpret_cast<LooseInts&>(shaded[row][x]);
            if (!Any(seen)) continue;

            Floats scale = Floats{} + 1;
            // Turns the interpolated 1 / distance back into the distance, which undoes the scale
            // of places and tints.
            if (isDeep) scale = 1 / (across * placeX[1] + (place[1] + y * placeY[1]));
            Floats u, v, red, green, blue;
            if constexpr (hasPlace) {
                u = (across * placeX[2] + (place[2] + y * placeY[2])) * scale;
                v = (across * placeX[3] + (place[3] + y * placeY[3])) * scale;
            }
            if constexpr (surface != Surface::Shadow && surface != Surface::Touch) {
                red = (across * tintX[0] + (tint[0] + y * tintY[0])) * scale;
                green = (across * tintX[1] + (tint[1] + y * tintY[1])) * scale;
                blue = (across * tintX[2] + (tint[2] + y * tintY[2])) * scale;
            }
            LooseWords& colors = reinterpret_cast<LooseWords&>(tile.colors[row][x]);
            Words result;
            if constexpr (surface == Surface::Plain) {
                Pack(red, green, blue, result);
                // Colours were multiplied by alpha when the corners were placed, so alpha is just
                // stored beside them.
                result |= alpha << 24;
            } else if constexpr (surface == Surface::Mapped) {
                Words light;
                Floats part;
                Sample(paint, u, v, light);
                // Light of 255 leaves the colour as it is; a red of 200 under light of 128 becomes
                // 100.
                Part(light, 0, part), red *= part * (1 / 255.0f);
                Part(light, 8, part), green *= part * (1 / 255.0f);
                Part(light, 16, part), blue *= part * (1 / 255.0f);
                Pack(red, green, blue, result);
                result |= 0xff000000u;
            } else if constexpr (surface == Surface::Pictured) {
                Words picture;
                Floats part, ground;
                Sample(paint, u, v, picture);
                // Where the picture lets through, the surface's own colour shows. This counts on
                // picture colours that are already times their alpha: red 64 with alpha 128 gives
                // (64 + 127) / 255, about 0.75 of the surface's red, and an empty pixel gives all
                // of it.
                Part(picture, 24, ground), ground = 255 - ground;
                Part(picture, 0, part), red *= (part + ground) * (1 / 255.0f);
                Part(picture, 8, part), green *= (part + ground) * (1 / 255.0f);
                Part(picture, 16, part), blue *= (part + ground) * (1 / 255.0f);
                Pack(red, green, blue, result);
                result |= 0xff000000u;
            } else {
                Floats below[4];
                // The loose vector is copied into an aligned one first, as Part takes no other.
                for (int i = 0; i < 4; i++) Part(Words(colors), i * 8, below[i]);
                if constexpr (surface == Surface::SeeThrough) {
                    // The new colour is already times its alpha, so only what is below has to be
                    // weakened. With alpha 128, a red of 100 over 200 becomes 100 + 200 * 0.498,
                    // about 200.
                    const float rest = 1 - static_cast<float>(alpha) / 255;
                    red += below[0] * rest, green += below[1] * rest, blue += below[2] * rest;
                    // What is covered cannot exceed 255 here: 255 * rest + alpha is 255 again, and
                    // the added half is cut off.
                    Ints covered = __builtin_convertvector(below[3] * rest + (static_cast<float>(alpha) + 0.5f), Ints);
                    Pack(red, green, blue, result);
                    result |= reinterpret_cast<const Words&>(covered) << 24;
                } else if constexpr (surface == Surface::Sprite) {
                    Words picture;
                    Floats part, cover;
                    Sample(paint, u, v, picture);
                    // The picture's alpha times that of the corners, still from 0 to 255. It
                    // decides how much remains of what is below.
                    Part(picture, 24, cover), cover *= static_cast<float>(alpha) / 255;
                    const Floats rest = 1 - cover * (1 / 255.0f);
                    Part(picture, 0, part), red = red * part * (1 / 255.0f) + below[0] * rest;
                    Part(picture, 8, part), green = green * part * (1 / 255.0f) + below[1] * rest;
                    Part(picture, 16, part), blue = blue * part * (1 / 255.0f) + below[2] * rest;
                    Ints covered = __builtin_convertvector(below[3] * rest + cover + 0.5f, Ints);
                    Pack(red, green, blue, result);
                    result |= reinterpret_cast<const Words&>(covered) << 24;
                } else if constexpr (surface == Surface::Shadow) {
                    Words light;
                    Floats sun;
                    Sample(paint, u, v, light);
                    // The highest byte of the light map says how much of the light here a shadow
                    // can take away. With a shade of 0.6 and a sun of 0.5, the floor keeps 1 + 0.5
                    // * (0.6 - 1) = 0.8 of its colour; with a sun of 0 it stays as it is.
                    Part(light, 24, sun);
                    Vector2 least = paint.limits.Min(), most = paint.limits.Max();
                    // Sample stops at the border of the whole map, not at that of this floor's
                    // part. Without this test a shadow that falls beside the floor would use light
                    // that belongs to something else.
                    Ints isOn = (u >= least.x) & (v >= least.y) & (u <= most.x) & (v <= most.y);
                    sun = isOn ? sun * (1 / 255.0f) : Floats{};
                    red = below[0] * (1 + sun * (paint.shade.x - 1));
                    green = below[1] * (1 + sun * (paint.shade.y - 1));
                    blue = below[2] * (1 + sun * (paint.shade.z - 1));
                    Pack(red, green, blue, result);
                    result |= colors & 0xff000000u;
                    // Remembered until the tile is done, across all its chunks, so shadows of
                    // different actors do not add up either.
                    reinterpret_cast<LooseInts&>(shaded[row][x]) |= seen;
                } else {
                    // A round spot: strongest where u and v are 0, and gone at a distance of 1. It
                    // is squared to fade softly: at u = 0.5 it is 0.75 * 0.75 = 0.56, which takes
                    // 0.56 * 0.65 = 37% of the red when alpha is 255. Blue loses most, so the spot
                    // looks warm.
                    Floats near = 1 - (u * u + v * v);
                    Limit(near, 0, 1);
                    near *= near * (static_cast<float>(alpha) / 255);
                    red = below[0] * (1 - near * 0.65f);
                    green = below[1] * (1 - near * 0.88f);
                    blue = below[2] * (1 - near);
                    Pack(red, green, blue, result);
                    result |= colors & 0xff000000u;
                }
            }
            // All eight are written back; those not seen get the value they had.
            colors = seen ? result : colors;
            // Surfaces that blend leave the depth alone, so that whatever is drawn after them is
            // compared with the solid things only.
            if constexpr (surface == Surface::Plain || surface == Surface::Mapped || surface == Surface::Pictured)
                known = seen ? depth : known;
        }
    }
}

// Shade and limits stay empty, as only shadows read them.
Paint PaintOf(const SpritePixels::Level& picture) {
    return {reinterpret_cast<const uint32_t*>(picture.colors.data()),
            static_cast<float>(picture.width),
            static_cast<float>(picture.height),
            {},
            {}};
}

/// As small as this triangle shows it.
Paint PaintOf(const std::deque<SpritePixels::Level>& levels, const Corner& a, const Corner& b, const Corner& c) {
    // Compares how far the places in the picture move with a step of one pixel on the screen, to
    // the right and upwards, and takes the larger. The area is divided out last, and is taken as
    // at least 0.01 so that very thin triangles do not divide by zero.
    const float x1 = b.x - a.x, y1 = b.y - a.y, x2 = c.x - a.x, y2 = c.y - a.y, area = x1 * y2 - x2 * y1;
    const auto width = static_cast<float>(levels[0].width), height = static_cast<float>(levels[0].height);
    const float u1 = (b.u - a.u) * width, u2 = (c.u - a.u) * width, v1 = (b.v - a.v) * height,
                v2 = (c.v - a.v) * height;
    const float across = std::hypot(u1 * y2 - u2 * y1, v1 * y2 - v2 * y1),
                up = std::hypot(u2 * x1 - u1 * x2, v2 * x1 - v1 * x2);
    const float shrinkage = std::max(across, up) / std::max(std::abs(area), 0.01f);
    // Each level stands for a halving: a shrinkage of 4 gives level 2, a shrinkage of 3 gives 1.58
    // and is rounded to 2 as well. Pictures shown larger than they are use level 0.
    const auto level = static_cast<size_t>(std::clamp(std::log2(std::max(shrinkage, 1.0f)), 0.0f, 16.0f) + 0.5f);
    return PaintOf(levels[std::min(level, levels.size() - 1)]);
}

template <Surface surface>
INLINE void DrawAll(Tile& tile, Shaded& shaded, const Frame& frame, float x, float y, const Chunk& chunk,
                    const std::vector<uint32_t>& triangles, const Paint& paint) {
    // Triangles are drawn in the order of the list, which is that of the chunk. Surfaces that
    // blend depend on it.
    for (uint32_t i : triangles) {
        const Corner &a = chunk.At(i), &b = chunk.At(i + 1), &c = chunk.At(i + 2);
        // Triangles of one chunk can differ much in size on the screen, so each chooses its own
        // level.
        if constexpr (surface == Surface::Pictured)
            DrawTriangle<surface>(tile, shaded, frame, x, y, &a, &b, &c, PaintOf(*chunk.levels, a, b, c));
        else DrawTriangle<surface>(tile, shaded, frame, x, y, &a, &b, &c, paint);
    }
}

WIDE void DrawPart(Tile& tile, Shaded& shaded, const Frame& frame, float x, float y, const Chunk& chunk,
                   const std::vector<uint32_t>& triangles, const Paint& paint) {
    // The kind is chosen once per chunk and tile, outside the loops, so that each kind has a loop
    // of its own.
    switch (chunk.surface) {
        case Surface::Plain:
            return DrawAll<Surface::Plain>(tile, shaded, frame, x, y, chunk, triangles, paint);
        case Surface::Mapped:
            return DrawAll<Surface::Mapped>(tile, shaded, frame, x, y, chunk, triangles, paint);
        case Surface::Pictured:
            return DrawAll<Surface::Pictured>(tile, shaded, frame, x, y, chunk, triangles, paint);
        case Surface::SeeThrough:
            return DrawAll<Surface::SeeThrough>(tile, shaded, frame, x, y, chunk, triangles, paint);
        case Surface::Sprite:
            return DrawAll<Surface::Sprite>(tile, shaded, frame, x, y, chunk, triangles, paint);
        case Surface::Shadow:
            return DrawAll<Surface::Shadow>(tile, shaded, frame, x, y, chunk, triangles, paint);
        case Surface::Touch:
            return DrawAll<Surface::Touch>(tile, shaded, frame, x, y, chunk, triangles, paint);
    }
}

/// Of surfaces that are seen from the side: they get a pale edge.
WIDE void PlaceAll(const Lens& lens, std::span<const DrawnPoint> points, Vector3 eye, Vector3 sky, Corner* result) {
    for (size_t i = 0; i < points.size(); i++) {
        const DrawnPoint& point = points[i];
        Color32 color = point.color;
        if (point.edge != 0) {
            Vector3 normal = Vector3{static_cast<float>(point.normal[0]), static_cast<float>(point.normal[1]),
                                     static_cast<float>(point.normal[2])} /
                             127;
            Vector3 ahead = eye - point.at;
            // 0 where the surface faces the eye, 1 where it is seen exactly from the side.
            float side = 1 - std::clamp(Dot(normal, ahead) / std::sqrt(Dot(ahead, ahead)), 0.0f, 1.0f);
            if (side > 0.25f) { // else nobody could see it
                // Grows with the power 3.5 of the side, so it stays close to the outline: at 0.5
                // it is about 0.09. Surfaces that look up get all of it, those that look sideways
                // or down 0.35.
                float rim = side * side * side * std::sqrt(side) * (0.35f + 0.65f * std::max(normal.y, 0.0f)) *
                            static_cast<float>(point.edge) / 127;
                auto lit = [rim](uint8_t part, float light) {
                    // Adds at most half of what is missing to 255: a part of 55 gains 100 at most,
                    // a part of 255 nothing. So the sum fits a byte as long as rim is not above 1.
                    float value = static_cast<float>(part);
                    return static_cast<uint8_t>(value + rim * std::min(light * 255, 127.5f - 0.5f * value) + 0.5f);
                };
                color = {lit(color.r, sky.x), lit(color.g, sky.y), lit(color.b, sky.z), color.a};
            }
        }
        // Comes after the pale edge, which reckons with full colours. Adding 127 rounds: 200 with
        // alpha 128 is 25727 / 255 = 100.
        if (color.a != 255) {
            auto part = [&](uint8_t value) { return static_cast<uint8_t>((value * color.a + 127) / 255); };
            color = {part(color.r), part(color.g), part(color.b), color.a};
        }
        result[i] = lens.Place(point.at, color, point.uv);
    }
}

}

struct PixelDrawer::Work {
    // With a new size nothing kept can be used. Empty `known` and `smoothed` make each tile count
    // as not yet drawn, and `isAnew` makes each report its whole place as changed. The kept room
    // is gone too, so a picture with Room::Use needs one with Room::Keep before it.
    void Fit(int newWidth, int newHeight) {
        if (newWidth == width && newHeight == height) return;
        width = newWidth;
        height = newHeight;
        // Rounded up, so that a rest has a tile too: a width of 100 needs two.
        across = (width + TileWidth - 1) / TileWidth;
        tileCount = static_cast<size_t>(across) * ((height + TileHeight - 1) / TileHeight);
        colors.resize(static_cast<size_t>(width) * height);
        smooth.resize(colors.size());
        softEdges.Fit(width, height);
        depths.clear();
        kept.clear();
        isAnew = true;
        known.assign(tileCount, {});
        smoothed.assign(tileCount, {});
    }

    /// What of a tile can be seen, or lies this close to that.
    IntRect Seen(size_t tile, std::span<const IntRect> hidden, int reach = 0) const {
        IntRect seen = PlaceOf(tile);
        for (auto& [x, y, columns, rows] : hidden) {
            // Makes what is hidden smaller on all sides, so a border of it is still drawn: with a
            // reach of 2, 100 by 50 pixels count as 96 by 46. What gets too small this way hides
            // nothing.
            const IntRect inner{x + reach, y + reach, columns - 2 * reach, rows - 2 * reach};
            if (inner.width > 0 && inner.height > 0) seen = Beside(seen, inner);
        }
        return seen;
    }
    /// Smooth edges need their neighbours.
    IntRect Needed(size_t tile, std::span<const IntRect> hidden) const { return Seen(tile, hidden, SoftEdges::Reach); }
    /// What is left of it when the other is taken away, as one rectangle.
    static IntRect Beside(const IntRect& rect, const IntRect& taken) {
        // Only a strip along a whole side can be taken away. From 64 by 32 pixels, a taken part of
        // the full width and the lowest 10 rows leaves 22 rows. A corner or a hole would leave no
        // rectangle, so everything is kept: more is drawn than needed, but nothing is missing.
        const IntRect common = Overlap(rect, taken);
        auto [x, y, width, height] = rect;
        if (common == rect) return {};
        if (common.width == width && common.height > 0) {
            if (common.y == y) return {x, y + common.height, width, height - common.height};
            if (common.y + common.height == y + height) return {x, y, width, height - common.height};
        } else if (common.height == height && common.width > 0) {
            if (common.x == x) return {x + common.width, y, width - common.width, height};
            if (common.x + common.width == x + width) return {x, y, width - common.width, height};
        }
        return rect;
    }

    /// People alone are so little work that waking the other threads would take longer than they save.
    static void Share(Room room, size_t count, const auto& job) {
        constexpr size_t little = 400; // tiles: most of a phone's screen, or a third of a large window
        // Jobs may run at the same time and in any order, so each must write only to places of its
        // own.
        if (room != Room::Use || count > little) return Workers::Get().Run(count, job);
        for (size_t i = 0; i < count; i++) job(i);
    }

    // Where everything is

    void PlaceCorners(const SolidWorld& world, const SolidView& view, const Camera& camera, Room room) {
        Vector3 eye = camera.Host().Position(), sky = world.Light().sky * 0.125f;
        auto& roomPoints = world.Room().Points();
        // Sized before the jobs start, since they write into it at the same time. Clusters out of
        // sight are not placed: their corners here are old or empty and must not be drawn.
        still.resize(roomPoints.size());
        moving.resize(view.Points().size());
        constexpr size_t each = 1024;
        // Rounded up: 2500 points make runs of 1024, 1024 and 452.
        const size_t runs = (moving.size() + each - 1) / each;
        // The kept tiles already contain the room, so its corners are not needed then.
        const size_t clusters = room == Room::Use ? 0 : view.SeenClusters().size();
        const size_t floors = view.Shadows().size();
        size_t shadowCount = 0;
        for (auto& [floor, first, count] : view.Shadows()) shadowCount += count;
        shadows.resize(shadowCount);
        // One row of numbers for three kinds of jobs: with 2 floors and 3 runs, 0 and 1 are
        // floors, 2 to 4 runs, and 5 is the first cluster.
        Share(room, floors + runs + clusters, [&](size_t i) {
            if (i < floors) return PlaceShadows(world, view, i);
            if (i -= floors; i < runs) {
                auto points = std::span(view.Points()).subspan(i * each);
                PlaceAll(lens, points.first(std::min(each, points.size())), eye, sky, &moving[i * each]);
                return;
            }
            auto& cluster = world.Room().Clusters()[view.SeenClusters()[i - runs].second];
            PlaceAll(lens, std::span(roomPoints).subspan(cluster.firstPoint, cluster.pointCount), eye, sky,
                     &still[cluster.firstPoint]);
        });
    }

    /// Along the sun onto the floor.
    void PlaceShadows(const SolidWorld& world, const SolidView& view, size_t index) {
        // The shadows before it tell where its own part starts. FindChunks adds up the same counts
        // in the same order, so both have to agree.
        size_t to = 0;
        for (size_t i = 0; i < index; i++) to += view.Shadows()[i].count;
        auto& [floor, first, count] = view.Shadows()[index];
        Vector3 sun = world.Light().lamps[0].towards;
        // Makes a corner for each index, not for each point, so these triangles need no indices
        // later.
        for (size_t i = first; i < first + count; i++) {
            Vector3 at = view.Points()[view.Indices()[i]].at;
            // How many steps along the sun's direction lead down to the floor: from a height of 2
            // with sun.y = 0.5 it is 4. The sun must not stand at the horizon, where sun.y is 0.
            float up = (at.y - floor->height) / sun.y;
            Vector3 below{at.x - sun.x * up, floor->height, at.z - sun.z * up};
            Vector2 onMap = floor->OnMap(below);
            // A little above the floor, as at the same height rounding would let the floor hide
            // parts of its shadow. The place on the map is found before that.
            below.y += 0.006f;
            shadows[to++] = lens.Place(below, {}, onMap);
        }
    }

    // What is drawn, in its order

    /// The triangles of a part of the view's indices. Those of shadows have corners of their own.
    void Add(const SolidView& view, Surface surface, const Corner* corners, size_t first, size_t count,
             const StillRoom::Floor* floor = nullptr) {
        // A multiple of three, so no triangle is split between chunks. 7500 indices of one owner
        // become 3072, 3072 and 1356.
        constexpr size_t most = 3 * 1024;
        for (size_t at = first, end = first + count, next; at < end; at = next) {
            // A chunk also ends where its owner does, since FindStaleTiles needs one set of actors
            // for each. The end has to lie beyond `at`, or the loop would not get on.
            auto [owner, ownersEnd] = view.OwnerAt(at);
            next = std::min({at + most, ownersEnd, end});
            // Chunks are used again in the next picture, so that their lists keep their memory.
            // That is why each field is set anew here, also those that are empty.
            if (chunkCount == chunks.size()) chunks.emplace_back();
            Chunk& chunk = chunks[chunkCount++];
            chunk.surface = surface;
            chunk.owner = owner;
            chunk.corners = floor ? corners + (at - first) : corners;
            chunk.indices = floor ? nullptr : &view.Indices()[at];
            chunk.count = static_cast<uint32_t>(next - at);
            chunk.floor = floor;
            chunk.picture = nullptr;
            chunk.levels = nullptr;
        }
    }
    void Add(const SolidView& view, const std::vector<Batch>& batches) {
        for (auto& batch : batches) {
            bool isSeeThrough = batch.look && batch.look->isSeeThrough;
            const bool hasPicture = batch.look && batch.look->picture;
            // The first that fits counts, so a look with a picture is drawn as solid even if it is
            // see-through; CanDraw refuses such a look.
            const Surface surface = batch.sprite     ? Surface::Sprite
                                    : hasPicture     ? Surface::Pictured
                                    : isSeeThrough   ? Surface::SeeThrough
                                    : batch.isMapped ? Surface::Mapped
                                                     : Surface::Plain;
            const size_t firstChunk = chunkCount;
            Add(view, surface, batch.isStill ? still.data() : moving.data(), batch.first, batch.count);
            if (batch.sprite)
                chunks[chunkCount - 1].picture = &PictureOf(*batch.sprite->sprite, chunks[chunkCount - 1]);
            if (hasPicture)
                for (size_t i = firstChunk; i < chunkCount; i++) chunks[i].levels = &sprites.Find(batch.look->picture);
        }
    }
    /// As small as it is seen.
    const SpritePixels::Level& PictureOf(const Sprite& sprite, const Chunk& chunk) {
        // Expects the first corner, the one above it and the one across from that. A sprite 200
        // pixels wide that is 50 wide on the screen gives 4. The larger of both directions counts.
        const Corner &corner = chunk.At(0), &above = chunk.At(1), &beyond = chunk.At(2);
        auto length = [](const Corner& a, const Corner& b) { return std::max(std::hypot(a.x - b.x, a.y - b.y), 0.1f); };
        const Vector2 size = sprite.Rect().Size();
        // Corners behind the camera have no place in pixels to measure, so the sprite is then used
        // in its full size.
        const bool isWhole = corner.near > 0 && above.near > 0 && beyond.near > 0;
        return sprites.Find(sprite,
                            isWhole ? std::max(size.x / length(above, beyond), size.y / length(corner, above)) : 1);
    }
    void FindChunks(const SolidView& view, Room room) {
        // The order of the chunks is that of drawing. A room to be kept comes first, so that a
        // tile can be copied before anybody is in it. A room that is not kept comes after those
        // who move, whose depths then save work on what they hide. Shadows, touches and
        // see-through things follow when all solid depths are known.
        chunkCount = 0;
        if (room == Room::Keep) Add(view, view.StillBatches());
        keptChunks = chunkCount;
        Add(view, view.MovingBatches());
        if (room == Room::Draw) Add(view, view.StillBatches());
        size_t first = 0;
        for (auto& shadow : view.Shadows()) {
            Add(view, Surface::Shadow, &shadows[first], shadow.first, shadow.count, shadow.floor);
            first += shadow.count;
        }
        if (auto& touches = view.Touches(); touches.count > 0)
            Add(view, Surface::Touch, moving.data(), touches.first, touches.count);
        Add(view, view.SeeThroughBatches());
    }

    /// Notes in which tiles its triangles lie.
    void Sort(Chunk& chunk) const {
        chunk.cut.clear();
        // Never made shorter, so after a larger picture there may be more lists than tiles; the
        // additional ones stay empty.
        chunk.tiles.resize(std::max(chunk.tiles.size(), tileCount));
        for (auto& tile : chunk.tiles) tile.clear();
        auto add = [&](uint32_t index, const Corner& a, const Corner& b, const Corner& c) {
            float left = std::max(std::min({a.x, b.x, c.x}), 0.0f), low = std::max(std::min({a.y, b.y, c.y}), 0.0f);
            // Half a pixel less than the width, so that cutting off the fraction gives the last
            // column, not the one after it.
            float right = std::min(std::max({a.x, b.x, c.x}), static_cast<float>(width) - 0.5f);
            float high = std::min(std::max({a.y, b.y, c.y}), static_cast<float>(height) - 0.5f);
            // Left is above right when the triangle lies beside the picture. Written as a
            // negation, it also turns away places that are no numbers.
            if (!(left <= right && low <= high)) return;
            const int x = static_cast<int>(left), y = static_cast<int>(low), lastX = static_cast<int>(right),
                      lastY = static_cast<int>(high);
            for (int row = y / TileHeight; row <= lastY / TileHeight; row++)
                for (int column = x / TileWidth; column <= lastX / TileWidth; column++) {
                    const size_t tile = static_cast<size_t>(row) * across + column;
                    const IntRect& part = needed[tile];
                    // Compares only the box round the triangle with the needed part. A slanted one
                    // may be noted in tiles it does not touch, where DrawTriangle then finds no
                    // pixels.
                    if (lastX >= part.x && lastY >= part.y && x < part.x + part.width && y < part.y + part.height)
                        chunk.tiles[tile].push_back(index);
                }
        };
        for (uint32_t i = 0; i + 2 < chunk.count; i += 3) {
            const Corner &a = chunk.At(i), &b = chunk.At(i + 1), &c = chunk.At(i + 2);
            // Triangles wholly before the near plane are used as they are, those that cross it are
            // cut, and those wholly behind it are left out.
            if (a.near > 0 && b.near > 0 && c.near > 0) {
                add(i, a, b, c);
            } else if (a.near > 0 || b.near > 0 || c.near > 0) {
                auto first = static_cast<uint32_t>(chunk.cut.size());
                // The list may move in memory while it grows, so tiles get indices into it, not
                // pointers.
                Cut({&a, &b, &c}, lens, chunk.cut);
                for (auto k = first; k < chunk.cut.size(); k += 3)
                    add(k | Chunk::IsCut, chunk.cut[k], chunk.cut[k + 1], chunk.cut[k + 2]);
            }
        }
    }

    /// While the room stays as it is, so does whatever is beside those who move.
    void FindStaleTiles(Room room) {
        stale.clear();
        for (size_t index = 0; index < tileCount; index++) {
            SolidView::Actors actors = 0;
            for (size_t i = 0; i < chunkCount; i++)
                if (!chunks[i].tiles[index].empty()) actors |= chunks[i].owner;
            // Counts both those who touched the tile in the last picture and those who do now:
            // whoever leaves a tile has to be wiped from it. The exchange has to happen for each
            // tile, drawn or not, so that the next picture compares with this one.
            const bool isStirred = changed & (std::exchange(touching[index], actors) | actors);
            const IntRect part = needed[index];
            // Becomes the part needed now even when more was known, because from here on only this
            // part is kept up to date.
            const bool isKnown = Contains(std::exchange(known[index], part), part);
            if (part.width > 0 && (room != Room::Use || !isKnown || isStirred || drawsAll)) stale.push_back(index);
        }
    }

    void DrawTile(size_t index, Room room, bool needsDepths) {
        // With 4 tiles across, index 5 is the second column of the second row, so its corner is at
        // (64, 32). The frame is the needed part counted from there.
        const IntRect part = needed[index];
        int left = static_cast<int>(index) % across * TileWidth, low = static_cast<int>(index) / across * TileHeight;
        const Frame frame{part.x - left, part.y - low, part.x + part.width - left, part.y + part.height - low};
        Tile tile;
        Shaded shaded = {};
        // Colours and depths of the room are both taken back, so that it still hides whoever walks
        // behind things. Rows outside the frame stay unset, and nothing reads them.
        if (room == Room::Use) {
            const size_t size = static_cast<size_t>(frame.high - frame.low) * sizeof tile.colors[0];
            std::memcpy(tile.colors[frame.low], kept[index].colors[frame.low], size);
            std::memcpy(tile.depths[frame.low], kept[index].depths[frame.low], size);
        } else {
            uint32_t empty;
            std::memcpy(&empty, &background, sizeof empty);
            for (auto& row : tile.colors) std::ranges::fill(row, empty);
            // The farthest depth there is, so anything in the picture passes the first comparison.
            for (auto& row : tile.depths) std::ranges::fill(row, 1.0f);
        }
        for (size_t i = 0; i < chunkCount; i++) {
            // The first chunk that is not the room's: the tile now shows the room alone and is
            // copied before others are drawn over it.
            if (room == Room::Keep && i == keptChunks) kept[index] = tile;
            auto& chunk = chunks[i];
            if (chunk.tiles[index].empty()) continue;
            // The light map serves mapped surfaces and shadows. Pictures on surfaces are chosen
            // later, triangle by triangle.
            Paint paint{reinterpret_cast<const uint32_t*>(light.map.data()),
                        StillRoom::MapSide,
                        static_cast<float>(light.height),
                        {},
                        {}};
            if (chunk.picture) paint = PaintOf(*chunk.picture);
            if (chunk.floor) paint.shade = chunk.floor->shade, paint.limits = chunk.floor->place;
            DrawPart(tile, shaded, frame, static_cast<float>(left), static_cast<float>(low), chunk, chunk.tiles[index],
                     paint);
        }
        // Without a chunk after the room, the loop never reached the place where it copies.
        if (room == Room::Keep && keptChunks == chunkCount) kept[index] = tile;

        changes[index] = Store(tile, frame, part, needsDepths);
        softEdges.Know(colors, changes[index]);
    }

    /// Returns the part that looks different now.
    IntRect Store(const Tile& tile, const Frame& frame, const IntRect& place, bool needsDepths) {
        // Starts with the borders the wrong way round, so that the first row that differs sets
        // them all, and none at all gives an empty size.
        auto [x, y, columns, rows] = place;
        int left = columns, right = 0, low = rows, high = 0;
        for (int row = 0; row < rows; row++) {
            size_t to = static_cast<size_t>(y + row) * width + x;
            const uint32_t* from = &tile.colors[frame.low + row][frame.left];
            const float* depth = &tile.depths[frame.low + row][frame.left];
            // Depth takes the upper 24 of 32 bits: 1 becomes 0xffffff00.
            if (needsDepths)
                for (int i = 0; i < columns; i++) depths[to + i] = static_cast<uint32_t>(depth[i] * 16777215.0f) << 8;
            auto isSame = [&](int i) { return std::memcmp(&colors[to + i], &from[i], sizeof(Color32)) == 0; };
            if (std::memcmp(&colors[to], from, columns * sizeof(Color32)) == 0) continue;
            // The rows differ in at least one pixel, as the comparison above has shown, so both
            // searches end inside the row.
            int first = 0, end = columns;
            while (isSame(first)) first++;
            while (isSame(end - 1)) end--;
            std::memcpy(static_cast<void*>(&colors[to]), from, columns * sizeof(Color32));
            left = std::min(left, first), right = std::max(right, end);
            low = std::min(low, row), high = row + 1;
        }
        // Canvases among the things may show otherwise though no colour has changed.
        if (isAnew || needsDepths) return place;
        // When columns 3 to 8 have changed, left is 3 and right is 9, which makes a width of 6.
        return {x + left, y + low, std::max(0, right - left), std::max(0, high - low)};
    }

    IntRect PlaceOf(size_t tile) const {
        // Tiles at the right and upper border end with the picture: with a width of 100 the second
        // is 36 wide.
        int x = static_cast<int>(tile) % across * TileWidth, y = static_cast<int>(tile) / across * TileHeight;
        return {x, y, std::min(TileWidth, width - x), std::min(TileHeight, height - y)};
    }

    /// Those of its neighbours reach into it.
    void SmoothTile(size_t index) {
        auto& area = changedEdges[index];
        area.Clear();
        // What comes into sight was left as it was.
        if (!Contains(std::exchange(smoothed[index], seen[index]), seen[index])) area.Add(seen[index]);
        // A change reaches no farther than the next tile, so it is enough to ask the eight round
        // it and the tile itself.
        static_assert(SoftEdges::Reach <= std::min(TileWidth, TileHeight));
        int column = static_cast<int>(index) % across, row = static_cast<int>(index) / across;
        int up = static_cast<int>(tileCount) / across;
        for (int y = std::max(row - 1, 0); y <= std::min(row + 1, up - 1); y++)
            for (int x = std::max(column - 1, 0); x <= std::min(column + 1, across - 1); x++)
                area.Add(Overlap(Reached(static_cast<size_t>(y) * across + x), seen[index]));
        // Reads the drawn colours across borders but writes within what is seen of this tile, so
        // tiles can be smoothed at the same time once all of them are drawn.
        for (auto& part : area.Parts()) softEdges.Smooth(colors, smooth, part);
    }

    /// Where smoothed edges can look different after the changes in a tile.
    IntRect Reached(size_t tile) const {
        auto [x, y, columns, rows] = changes[tile];
        // Without this, a tile without changes would grow to a small area that is smoothed for
        // nothing.
        if (columns <= 0) return {};
        constexpr int reach = SoftEdges::Reach;
        return Overlap({x - reach, y - reach, columns + 2 * reach, rows + 2 * reach}, {0, 0, width, height});
    }

    int width = 0, height = 0, across = 0;
    size_t tileCount = 0;
    // As drawn, and with smooth edges. They are separate because smoothing needs its neighbours as
    // they were drawn.
    std::vector<Color32> colors, smooth;
    SoftEdges softEdges;
    std::vector<uint32_t> depths;
    // Tiles with the room alone, colours and depths, filled with Room::Keep and read with
    // Room::Use.
    std::vector<Tile> kept;
    SolidView::Actors changed = 0;           ///< since the last picture
    std::vector<SolidView::Actors> touching; ///< each tile
    std::vector<size_t> stale;               ///< tiles that must be drawn in this picture
    std::vector<IntRect> changes;            ///< in this picture, for each tile
    std::vector<ScreenArea> changedEdges;    ///< after those, for each tile
    std::vector<IntRect> needed, seen;       ///< of each tile, in this picture
    std::vector<IntRect> known, smoothed;    ///< of each tile, where the picture is right, and its edges
    bool isAnew = true;                      ///< there is none before it
    bool drawsAll = true;                    ///< since depths were never asked for

    Lens lens;
    std::vector<Corner> still, moving, shadows;
    std::vector<Chunk> chunks;
    SpritePixels sprites;
    size_t chunkCount = 0, keptChunks = 0;
    Light light;
    Color32 background;
};

PixelDrawer::PixelDrawer() : work(std::make_unique<Work>()) {}
// Stands here because the unique_ptr can only delete Work where its definition is known.
PixelDrawer::~PixelDrawer() = default;

// Taken from the smoothed edges, not from the drawn colours, since smoothing spreads a change a
// little.
ScreenArea PixelDrawer::Changes() const {
    ScreenArea area;
    for (auto& tile : work->changedEdges)
        for (auto& part : tile.Parts()) area.Add(part);
    return area;
}

// Asks for both: colours with the border that smoothing reads, and smoothed edges where something
// is seen.
bool PixelDrawer::HasAllBut(std::span<const IntRect> hidden) const {
    const Work& w = *work;
    for (size_t i = 0; i < w.tileCount; i++)
        if (!Contains(w.known[i], w.Needed(i, hidden)) || !Contains(w.smoothed[i], w.Seen(i, hidden))) return false;
    return true;
}

std::span<const Color32> PixelDrawer::Colors() const { return work->smooth; }
// Empty unless the last picture was drawn with depths.
std::span<const uint32_t> PixelDrawer::Depths() const { return work->depths; }

bool PixelDrawer::CanDraw(const SolidWorld& world, const SolidView& view) {
    // Sample stops at a picture's border and cannot start again from the other side, so places
    // outside 0 to 1 are refused. A thousandth beyond is allowed for rounding.
    auto repeats = [&](const Batch& batch) {
        auto& points = batch.isStill ? world.Room().Points() : view.Points();
        constexpr Rect once{-0.001f, -0.001f, 1.002f, 1.002f};
        return std::ranges::any_of(std::span(view.Indices()).subspan(batch.first, batch.count),
                                   [&](uint32_t index) { return !once.Contains(points[index].uv); });
    };
    auto canDraw = [&](const Batch& batch) {
        if (batch.sprite) return SpritePixels::CanShow(*batch.sprite->sprite);
        if (!batch.look || !batch.look->picture) return true;
        // Pictures on surfaces are written as solid, so see-through ones are refused. The search
        // through all points comes last, as it takes longest.
        return !batch.look->isSeeThrough && SpritePixels::CanShow(*batch.look->picture) && !repeats(batch);
    };
    return std::ranges::all_of(view.MovingBatches(), canDraw) && std::ranges::all_of(view.StillBatches(), canDraw) &&
           std::ranges::all_of(view.SeeThroughBatches(), canDraw);
}

void PixelDrawer::Draw(const SolidWorld& world, SolidView& view, const Camera& camera, const Light& light, Room room,
                       bool needsDepths, std::span<const IntRect> hidden) {
    Work& w = *work;
    w.Fit(static_cast<int>(camera.PixelSize().x), static_cast<int>(camera.PixelSize().y));
    w.lens = {camera.Projection(), camera.PixelSize() / 2};
    w.light = light;
    Color back = camera.Background();
    // Times its alpha, as all colours in the tiles are.
    w.background = Color(back.r * back.a, back.g * back.a, back.b * back.a, back.a);
    w.needed.clear();
    w.seen.clear();
    // Has to be done before sorting, which leaves out tiles where nothing is needed.
    for (size_t i = 0; i < w.tileCount; i++) {
        w.needed.push_back(w.Needed(i, hidden));
        w.seen.push_back(w.Seen(i, hidden));
    }
    // Comes before the chunks are made: they point into these lists, which must not grow
    // afterwards, and sprites choose their size by the placed corners.
    w.PlaceCorners(world, view, camera, room);
    w.FindChunks(view, room);
    w.Share(room, w.chunkCount, [&](size_t i) { w.Sort(w.chunks[i]); });
    if (room == Room::Keep) w.kept.resize(w.tileCount);
    w.touching.resize(w.tileCount);
    w.changed = view.TakeChanged();
    // Tiles that are not drawn this time have to count as unchanged when their neighbours are
    // smoothed.
    w.changes.assign(w.tileCount, {});
    w.changedEdges.resize(w.tileCount);
    // Has to be found out before the list gets its size. Tiles that are not stale would have no
    // depths in it, so all are drawn once.
    w.drawsAll = needsDepths && w.depths.empty();
    if (needsDepths) w.depths.resize(w.colors.size());
    else w.depths.clear();
    w.FindStaleTiles(room);
    w.Share(room, w.stale.size(), [&](size_t i) { w.DrawTile(w.stale[i], room, needsDepths); });
    // Starts when all tiles are stored, as each looks at the changes and colours of its
    // neighbours.
    w.Share(room, w.tileCount, [&](size_t i) { w.SmoothTile(i); });
    w.isAnew = false;
    // Comes last, because chunks point at pictures in there while tiles are drawn.
    w.sprites.Tidy();
}

}
