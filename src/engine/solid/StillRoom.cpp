/*
 * Works out the light of all that stands still, a piece per call, so that no frame has to wait for
 * the whole. A Builder poses the meshes, gathers what throws shadows, fills a sun map and a sky
 * from it, and lights each point with them. Flat sides on which a shadow ends, and floors, get a
 * place in a light picture, since points lie too far apart to show the edge. At last everything is
 * cut into clusters. Each stage reads what the earlier ones left, so their order is fixed. Begin
 * makes the builder, and TakeFrom drives it and takes over the finished room.
 */
#include "engine/solid/StillRoom.h"

#include <numeric>

#include "engine/core/Workers.h"
#include "engine/solid/OpenSky.h"
#include "engine/time/Clock.h"

namespace merivo {

namespace {

/// Light is asked for a little above surfaces, which would else lie in their own shade.
constexpr float Above = 0.012f;
/// How many triangles are thrown away together when they can't be seen.
constexpr size_t ClusterSize = 3 * 512;
constexpr int NoChart = -1;
/// The light of its points has to do for smaller ones, so that all find a place, and a worker.
constexpr size_t MostCharts = 1 << 14;

}

/// A flat side that is large enough to show where a shadow ends.
struct StillRoom::Chart {
    const Solid* solid;
    const PartLook* look;
    // The origin is a corner of the first triangle found; right and up span the plane from there,
    // so flat coordinates may be negative.
    Vector3 origin, normal, right, up;
    // Inside out at first, so that the first corner sets both.
    Vector2 low{INFINITY, INFINITY}, high{-INFINITY, -INFINITY};
    float area = 0;
    Vector3 color{}; ///< linear, each triangle as much as it covers
    bool isSunny = false, isShady = false;
    IntRect place{}; ///< in the light picture; empty when points suffice

    // Normals may differ by less than two degrees. It does not ask whether the triangles touch:
    // separate pieces in one plane share a chart, whose rectangle then spans the gap as well.
    bool Contains(Vector3 otherOrigin, Vector3 otherNormal) const {
        return Dot(normal, otherNormal) > 0.9995f && std::abs(Dot(otherOrigin - origin, normal)) < 0.004f;
    }
    Vector2 Flat(Vector3 point) const { return {Dot(point - origin, right), Dot(point - origin, up)}; }
};

struct StillRoom::Triangle {
    uint32_t corners[3];
    int chart = NoChart;
};

// Holds bare pointers to the solids and their meshes, so whoever begins it must keep them alive
// until it is done. SolidWorld does that with the list it stores beside the builder.
class StillRoom::Builder {
public:
    Builder(const std::vector<Solid*>& solids, const Illumination& light) : light(light), works(solids.size()) {
        for (size_t i = 0; i < solids.size(); i++) {
            works[i].solid = solids[i];
            works[i].detail = (*solids[i]->Details())[0].get();
        }
    }

    // Finishes one stage per call at most, so even an empty room takes ten calls. The time limit
    // counts for the stages with many jobs and for growing the picture; the others run to their
    // end. After it has returned true the builder is spent, and a further call would add the
    // triangles again.
    bool GoOn(double seconds) {
        end = Clock::RealTime() + seconds;
        const bool hasSun = light.lampCount > 0;
        switch (stage) {
            case 0:
                Workers::Get().Run(works.size(), [&](size_t i) { works[i].points = works[i].solid->Pose(0); });
                if (hasSun) FindObstacles();
                break;
            case 1:
                if (hasSun) onSunMap = room.sun.Aim(light.lamps[0].towards, obstacles);
                break;
            case 2:
                if (!DoSome(SunPieces, [&](size_t i) { FillSunMap(static_cast<int>(i)); })) return false;
                // The sun map needed the obstacles up to its last piece. Now the sky gets them,
                // and nothing after this reads the member.
                onSunMap = {};
                sky.Begin(std::exchange(obstacles, {}));
                break;
            case 3:
                if (!DoSome(sky.CountPieces(), [&](size_t i) { sky.Build(i); })) return false;
                break;
            case 4:
                if (!DoSome(works.size(), [&](size_t i) { LightPoints(works[i]); })) return false;
                break;
            case 5:
                // FindChart reads the first lamp, so it must not run without one. The lists of
                // triangles then stay empty, and AddTriangles leaves the light to the points.
                if (hasSun && !DoSome(works.size(), [&](size_t i) { FindCharts(works[i]); })) return false;
                break;
            case 6:
                BeginMap();
                break;
            case 7:
                if (!GrowMap()) return false;
                break;
            case 8:
                if (!DoSome(stripes.size(), [&](size_t i) { Fill(stripes[i]); })) return false;
                break;
            default:
                Finish();
                return true;
        }
        stage++;
        return false;
    }

    StillRoom room;

private:
    struct Work {
        Solid* solid;
        const MeshDetail* detail;
        PointLists points;
        std::vector<Color32> colors, sunny; ///< in the real light, and as if no shadow fell
        // Empty when there is no sun.
        std::vector<Triangle> triangles;    ///< in the order of the mesh
        std::vector<Chart> charts;

        Vector3 At(uint32_t point) const { return {points.x[point], points.y[point], points.z[point]}; }
        Vector3 NormalAt(uint32_t point) const {
            return Vector3{points.nx[point], points.ny[point], points.nz[point]}.Normalized();
        }
    };

    /// As many of these jobs as a frame has time for. True when all are done.
    template <class Job>
    bool DoSome(size_t count, const Job& job) {
        // No index can be this large, so it can mark finished jobs in the list itself.
        constexpr size_t done = SIZE_MAX;
        // An empty list means that a stage begins. Later calls go on with the rest and don't look
        // at the count again, so it must stay the same throughout a stage.
        if (open.empty()) {
            open.resize(count);
            std::iota(open.begin(), open.end(), 0);
        }
        // Jobs run side by side and in no fixed order. Each marks its own entry, so the list needs
        // no lock, but a job must not write what another one touches.
        Workers::Get().Run(open.size(), [&](size_t i) {
            // The first one runs even when time is up. Otherwise a stage might never end when
            // frames are slow.
            if (i > 0 && Clock::RealTime() > end) return;
            job(open[i]);
            open[i] = done;
        });
        std::erase(open, done);
        return open.empty();
    }

    void FindObstacles() {
        for (auto& work : works)
            if (work.solid->Renderer().CastsShadow()) AddObstacles(work, obstacles);
    }

    static void AddObstacles(const Work& work, Obstacles& all) {
        // Meshes are strung together, so corners move by the number of points already there: with
        // 100 of them, corner 7 becomes 107.
        const auto first = static_cast<uint32_t>(all.x.size());
        const size_t before = all.corners.size();
        for (size_t p = 0; p < work.detail->Parts().size(); p++) {
            auto& part = work.detail->Parts()[p];
            auto& look = work.solid->Looks()[p];
            // What lets light through or is not lit itself throws no shadow.
            if (look.isSeeThrough || !look.matter.isLit) continue;
            for (uint32_t i = part.firstIndex; i < part.firstIndex + part.indexCount; i++)
                all.corners.push_back(first + work.detail->Indices()[i]);
        }
        // Points are of no use without triangles. Otherwise all of the mesh are added, even those
        // of parts left out above, as the shifted corners count on that.
        if (all.corners.size() == before) return;
        all.x.insert(all.x.end(), work.points.x.begin(), work.points.x.end());
        all.y.insert(all.y.end(), work.points.y.begin(), work.points.y.end());
        all.z.insert(all.z.end(), work.points.z.begin(), work.points.z.end());
    }

    static constexpr int SunPieces = 32;
    void FillSunMap(int piece) {
        // The number of rows must be a multiple of the pieces, as the division drops a remainder.
        // No two pieces share a row, so they can be filled at once.
        const int rows = room.sun.CountRows() / SunPieces;
        room.sun.Fill(piece * rows, (piece + 1) * rows, onSunMap, obstacles);
    }

    void LightPoints(Work& work) {
        size_t count = work.detail->Count();
        work.colors.resize(count);
        work.sunny.resize(count);
        auto shade = [&](std::vector<Color32>& colors) {
            for (size_t p = 0; p < work.detail->Parts().size(); p++) {
                auto& part = work.detail->Parts()[p];
                Shade(light, work.solid->Looks()[p].matter, work.detail->Colors(), work.points, part.firstPoint,
                      part.pointCount, nullptr, colors.data() + part.firstPoint);
            }
        };
        // The sunny colours come first, because the loop below writes the real sun and sky into
        // the same lists.
        std::ranges::fill(work.points.sun, 1.0f);
        shade(work.sunny);
        work.points.sky.resize(count);
        // The few points of a wall that lie behind something would show beside it.
        float least = work.solid->Renderer().CastsShadow() ? 0 : 0.5f;
        for (uint32_t i = 0; i < count; i++) {
            Vector3 normal = work.NormalAt(i), point = work.At(i) + normal * Above;
            work.points.sun[i] = room.sun.SoftAt(point);
            // For a thing that casts no shadow, a sky of 0.2 counts as 0.5; one that casts a
            // shadow keeps its 0.2.
            work.points.sky[i] = std::max(least, sky.At(point, normal));
        }
        shade(work.colors);
    }

    // Charts

    void FindCharts(Work& work) {
        auto& indices = work.detail->Indices();
        // Every triangle gets an entry, even of parts without charts, so that AddTriangles can
        // find it by its index divided by three.
        work.triangles.resize(indices.size() / 3);
        for (size_t i = 0; i < work.triangles.size(); i++) std::copy_n(&indices[i * 3], 3, work.triangles[i].corners);
        for (size_t p = 0; p < work.detail->Parts().size(); p++) {
            auto& part = work.detail->Parts()[p];
            auto& look = work.solid->Looks()[p];
            // A point has one uv, and on a chart that one leads into the light picture. So a part
            // that needs it for something else can have no charts.
            if (!look.IsPlain() || !look.matter.isLit) continue;
            // A chart has a single look, so triangles of this part must not join charts of the
            // parts before it.
            size_t firstChart = work.charts.size();
            for (uint32_t i = part.firstIndex / 3; i < (part.firstIndex + part.indexCount) / 3; i++)
                FindChart(work, work.triangles[i], look, firstChart);
        }
        // A second round, because a chart's area is known only when all its triangles are in.
        // Those that stay tiny are not worth the search and keep the light of their points.
        for (auto& triangle : work.triangles)
            if (triangle.chart != NoChart && work.charts[triangle.chart].area > 0.03f) FindShadows(work, triangle);
    }

    void FindChart(Work& work, Triangle& triangle, const PartLook& look, size_t firstChart) {
        Vector3 a = work.At(triangle.corners[0]);
        Vector3 cross = Cross(work.At(triangle.corners[1]) - a, work.At(triangle.corners[2]) - a);
        float area = cross.Length() / 2;
        // Keeps triangles without any extent from a division by zero below.
        if (area < 1e-6f) return;
        // The cross product is twice as long as the area, so this makes its length 1: a length of
        // 4 means an area of 2 and a factor of 0.25. Mirroring turns the corners round, hence the
        // sign.
        Vector3 normal = cross * ((work.solid->IsMirrored() ? -0.5f : 0.5f) / area);
        // Sides turned away from the sun, or barely grazed by it, are dark by themselves and show
        // no edge of a shadow.
        if (Dot(normal, light.lamps[0].towards) < 0.05f) return;
        // Where the normals at the corners differ from that of the triangle by more than about six
        // degrees, the surface is meant to look round. A chart with its single normal would make
        // it flat.
        for (uint32_t corner : triangle.corners)
            if (Dot(work.NormalAt(corner), normal) < 0.995f) return;

        // Files have the triangles of one side together.
        size_t chart = work.charts.size(), oldest = std::max(firstChart, chart - std::min<size_t>(chart, 50));
        while (chart > oldest && !work.charts[chart - 1].Contains(a, normal)) chart--;
        // The search went back over 50 charts at most and not beyond this part: of 120 charts,
        // with the part's first at 90, it looks at 90 to 119. Stopping at the oldest means that
        // none fits. A match farther back is missed, which costs a second chart in the same plane
        // but no wrong light.
        if (chart == oldest) {
            // The helping axis must not run along the normal, or the product would vanish. On a
            // wall facing z, right becomes x and up becomes y.
            Vector3 right = Cross(std::abs(normal.y) > 0.9f ? Vector3{0, 0, 1} : Vector3{0, 1, 0}, normal).Normalized();
            work.charts.push_back({work.solid, &look, a, normal, right, Cross(normal, right)});
            chart = work.charts.size();
        }
        triangle.chart = static_cast<int>(chart - 1);
        Chart& found = work.charts[chart - 1];
        found.area += area;
        for (uint32_t corner : triangle.corners) {
            Vector2 place = found.Flat(work.At(corner));
            found.low = {std::min(found.low.x, place.x), std::min(found.low.y, place.y)};
            found.high = {std::max(found.high.x, place.x), std::max(found.high.y, place.y)};
            auto& colors = work.detail->Colors();
            // Each corner brings a third of the area, and Shades divides by the whole. Red 1 on an
            // area of 1 and red 0.2 on an area of 3 add up to 1.6, which gives 0.4.
            found.color += Vector3{colors.red[corner], colors.green[corner], colors.blue[corner]} * (area / 3);
        }
    }

    void FindShadows(Work& work, const Triangle& triangle) {
        Chart& chart = work.charts[triangle.chart];
        // Both kinds are found, so more points could change nothing. That spares most of the work
        // on large charts with many triangles.
        if (chart.isSunny && chart.isShady) return;
        Vector3 a = work.At(triangle.corners[0]) + chart.normal * Above;
        Vector3 b = work.At(triangle.corners[1]) - work.At(triangle.corners[0]);
        Vector3 c = work.At(triangle.corners[2]) - work.At(triangle.corners[0]);
        // Points lie about 0.04 apart: a longest side of 0.5 gives 14 steps. From a length of 8 on
        // the number stays at 202, and the gaps widen.
        int steps =
            2 + static_cast<int>(std::min(200.0f, std::max({b.Length(), c.Length(), (c - b).Length()}) / 0.04f));
        // The two steps together don't exceed the whole, which keeps the points within the
        // triangle, its edges included.
        for (int i = 0; i <= steps; i++)
            for (int j = 0; i + j <= steps; j++) {
                Vector3 point = a + b * (static_cast<float>(i) / static_cast<float>(steps)) +
                                c * (static_cast<float>(j) / static_cast<float>(steps));
                (room.sun.At(point) > 0.5f ? chart.isSunny : chart.isShady) = true;
            }
    }

    /// Finds a place for each in the light picture, row by row, and a size of its pixels with which all fit.
    void PlaceCharts() {
        std::vector<Chart*> charts;
        // Floors get a place even when no shadow falls on them yet, because FloorBelow has to find
        // them.
        auto isFloor = [](const Chart& chart) {
            const Vector2 size = chart.high - chart.low; // a ledge below a window is none
            return chart.normal.y > 0.99f && chart.area > 0.5f && std::min(size.x, size.y) > 0.3f;
        };
        for (auto& work : works)
            for (auto& chart : work.charts)
                if ((chart.isSunny && chart.isShady) || isFloor(chart)) charts.push_back(&chart);
        // The tallest first, so that neighbours in a row are of similar height and little is
        // wasted above them.
        std::ranges::sort(charts, std::greater(), [](Chart* chart) { return chart->high.y - chart->low.y; });
        // The lowest ones are cut off. Their place stays empty, and their triangles fall back on
        // the light of the points.
        if (charts.size() > MostCharts) charts.resize(MostCharts);
        while (!PlaceCharts(charts)) pixel *= 1.25f;
        // Only now, as places on the map depend on the final pixel size and height.
        for (Chart* chart : charts)
            if (isFloor(*chart)) AddFloor(*chart);
    }

    // Gives up at the first chart that doesn't fit. The caller then makes pixels a quarter larger,
    // such as 0.01875 after 0.015, and all places are given out anew.
    bool PlaceCharts(const std::vector<Chart*>& charts) {
        int x = 0, y = 0, row = 0;
        for (Chart* chart : charts) {
            Vector2 size = (chart->high - chart->low) / pixel;
            if (!(size.x < MapSide - 4 && size.y < MapSide - 4)) return false;
            // Leaves a rim, so that smooth reading at the edge meets no neighbour. A side of 1
            // with pixels of 0.015 is 66.7 pixels long and gets 70; with the offset of 2 in OnMap
            // it runs from 2 to 68.7.
            int width = static_cast<int>(size.x) + 4, height = static_cast<int>(size.y) + 4;
            // The next row begins below the tallest chart of this one.
            if (x + width > MapSide) x = 0, y += std::exchange(row, 0);
            if (y + height > MapSide) return false;
            chart->place = {x, y, width, height};
            x += width;
            row = std::max(row, height);
        }
        room.mapHeight = y + row;
        return true;
    }

    Vector2 MapSize() const { return {MapSide, static_cast<float>(room.mapHeight)}; }
    /// In pixels of the light picture.
    Vector2 OnMap(const Chart& chart, Vector3 point) const { return OnMap(chart, chart.Flat(point)); }
    Vector2 OnMap(const Chart& chart, Vector2 flat) const {
        return (flat - chart.low) / pixel +
               Vector2{static_cast<float>(chart.place.x), static_cast<float>(chart.place.y)} + Vector2{2, 2};
    }

    static constexpr int SunSteps = 17, SkySteps = 65;
    /// What the light leaves of a chart's colour, from no sun to all of it, and for each from no sky to all of it.
    std::array<Color32, SunSteps * SkySteps> Shades(const Chart& chart) const {
        // Fills a table with one entry for each pair of steps, so that Fill has to look up a pixel
        // instead of shading it.
        ColorLists colors;
        PointLists points;
        constexpr size_t count = SunSteps * SkySteps;
        points.Resize(count);
        points.sky.resize(count);
        Vector3 mean = chart.color / std::max(chart.area, 1e-6f);
        for (size_t i = 0; i < count; i++) {
            points.nx[i] = chart.normal.x, points.ny[i] = chart.normal.y, points.nz[i] = chart.normal.z;
            // The sky runs fastest: entry 200 is 3 times 65 plus 5, so sun 3/16 and sky 5/64.
            points.sun[i] = static_cast<float>(i / SkySteps) / (SunSteps - 1);
            points.sky[i] = static_cast<float>(i % SkySteps) / (SkySteps - 1);
            colors.red.push_back(mean.x), colors.green.push_back(mean.y), colors.blue.push_back(mean.z);
        }
        std::array<Color32, count> shades;
        Shade(light, chart.look->matter, colors, points, 0, count, nullptr, shades.data());
        // The last entry has all the sun and all the sky. It is copied, since the loop overwrites
        // the table.
        Color32 full = shades.back();
        for (size_t i = 0; i < count; i++) {
            // Points on charts carry the sunny colour already, so the picture holds what remains
            // of it: 60 of 240 becomes 63 of 255. A channel that is black in full light counts as
            // whole, which also avoids dividing by zero.
            auto share = [](int part, int whole) {
                return static_cast<uint8_t>(whole ? std::min(255, part * 255 / whole) : 255);
            };
            // Alpha tells the share of the sun alone: step 8 of 16 gives 127.
            shades[i] = {share(shades[i].r, full.r), share(shades[i].g, full.g), share(shades[i].b, full.b),
                         static_cast<uint8_t>(i / SkySteps * 255 / (SunSteps - 1))};
        }
        return shades;
    }

    /// What lies beside the chart is often in the dark, and would show at its rim; so the rim goes on there.
    Vector3 PointOn(const Chart& chart, int column, int row) const {
        // The middle of a pixel lies half a pixel in, and OnMap moves charts by 2, hence 1.5.
        // Column 2 is half a pixel from the low edge, and columns 0 and 1 are clamped to the edge
        // itself.
        auto along = [&](int step, float low, float high) {
            return std::clamp(low + (static_cast<float>(step) - 1.5f) * pixel, low, high);
        };
        float x = along(column, chart.low.x, chart.high.x), y = along(row, chart.low.y, chart.high.y);
        return chart.origin + chart.right * x + chart.up * y + chart.normal * Above;
    }

    /// The sky of some rows. It changes so slowly that only each fourth pixel is worked out.
    std::vector<float> SkyOn(const Chart& chart, int first, int last) const {
        constexpr int each = 4;
        bool isGround = chart.normal.y > 0.99f && !chart.solid->Renderer().CastsShadow();
        // One more column than the pixels reach, as each is blended with the next: a width of 70
        // gives 19, and pixel 69 lies between 17 and 18.
        int width = chart.place.width, columns = (width - 1) / each + 2;
        std::vector<float> coarse(columns * ((last - first - 1) / each + 2)), sky;
        // Stripes begin at multiples of 32, which 4 divides. So the last coarse row of one stripe
        // is the first of the next, and no seam shows between them.
        for (int i = 0; i < static_cast<int>(coarse.size()); i++) {
            Vector3 point = PointOn(chart, i % columns * each, first + i / columns * each);
            coarse[i] = isGround ? this->sky.OnGround(point) : this->sky.At(point, chart.normal);
        }
        for (int row = 0; row < last - first; row++)
            for (int column = 0; column < width; column++) {
                const float *lower = &coarse[row / each * columns + column / each], *upper = lower + columns;
                float u = static_cast<float>(column % each) / each, v = static_cast<float>(row % each) / each;
                sky.push_back(Lerp(Lerp(lower[0], lower[1], u), Lerp(upper[0], upper[1], u), v));
            }
        return sky;
    }

    void BeginMap() {
        PlaceCharts();
        // Takes the room for all of it now, so that GrowMap need not move what is already filled.
        room.lightMap.reserve(size_t{MapSide} * room.mapHeight);
        // Charts without a place have no height and yield no stripes. The stripes point into the
        // lists of charts, which must not grow from here on.
        for (auto& work : works)
            for (auto& chart : work.charts)
                for (int row = 0; row < chart.place.height; row += 32)
                    stripes.push_back({&chart, row, std::min(row + 32, chart.place.height)});
    }

    /// The system can take longer than a frame to hand over all its memory.
    bool GrowMap() {
        constexpr size_t some = size_t{64} * MapSide;
        auto& map = room.lightMap;
        const size_t whole = size_t{MapSide} * room.mapHeight;
        // Adds 64 rows at least, even when time is up, so that each call gets further. Without
        // charts the whole is 0, and it is done at once. What no chart covers stays white.
        do map.resize(std::min(whole, map.size() + some), Color32(255, 255, 255));
        while (map.size() < whole && Clock::RealTime() < end);
        return map.size() == whole;
    }

    /// Some rows of a chart.
    struct Stripe {
        const Chart* chart = nullptr;
        int first = 0, last = 0;
    };
    void Fill(const Stripe& stripe) {
        auto& [chart, first, last] = stripe;
        // All pixels of a chart share colour, normal and matter, so one table serves the whole
        // stripe.
        auto shades = Shades(*chart);
        auto skies = SkyOn(*chart, first, last);
        // Rounds to the nearest step. Shares must lie between 0 and 1, or the index would leave
        // the table.
        auto step = [](float share, int steps) {
            return static_cast<size_t>(share * static_cast<float>(steps - 1) + 0.5f);
        };
        for (int row = first, i = 0; row < last; row++)
            for (int column = 0; column < chart->place.width; column++, i++) {
                size_t sun = step(room.sun.SoftAt(PointOn(*chart, column, row)), SunSteps);
                // Stripes have no pixel in common, so workers can write here at the same time. The
                // sky is read in the order in which SkyOn wrote it, row by row.
                room.lightMap[size_t(chart->place.y + row) * MapSide + chart->place.x + column] =
                    shades[sun * SkySteps + step(skies[i], SkySteps)];
            }
    }

    void AddFloor(const Chart& chart) {
        // The last entry of the first row of the table: no sun, but the whole sky.
        Color32 shade = Shades(chart)[SkySteps - 1];
        // The way from x and z onto the map is linear, so the place of zero and one step along
        // each axis are enough to find any other point. The whole floor counts as being at the
        // height of its origin.
        auto place = [&](float x, float z) { return OnMap(chart, {x, chart.origin.y, z}) / MapSize(); };
        Vector2 zero = place(0, 0);
        // Leaves out the rim, which lies beyond the real floor.
        Rect inner = Rect::Between(OnMap(chart, chart.low) / MapSize(), OnMap(chart, chart.high) / MapSize());
        room.floors.push_back({chart.origin.y, Vector3(shade.r, shade.g, shade.b) / 255, zero, place(1, 0) - zero,
                               place(0, 1) - zero, inner});
    }

    // Triangles

    void Finish() {
        // One after the other, as they all append to the same lists.
        for (auto& work : works) AddTriangles(work);
        for (auto& point : room.points) {
            room.places.x.push_back(point.at.x);
            room.places.y.push_back(point.at.y);
            room.places.z.push_back(point.at.z);
        }
    }

    void AddTriangles(const Work& work) {
        auto& detail = *work.detail;
        // Indices of points start anew with each mesh. A cluster of 0 means that a point is not
        // placed yet.
        added.assign(detail.Count(), {});
        for (size_t p = 0; p < detail.Parts().size(); p++) {
            auto& part = detail.Parts()[p];
            auto& look = work.solid->Looks()[p];
            auto range = std::span(detail.Indices()).subspan(part.firstIndex, part.indexCount);
            // Gives none for charts that got no place, so their triangles go with those lit by
            // points.
            auto chartOf = [&](size_t i) -> const Chart* {
                if (work.triangles.empty()) return nullptr;
                int chart = work.triangles[(part.firstIndex + i) / 3].chart;
                return chart != NoChart && work.charts[chart].place.width > 0 ? &work.charts[chart] : nullptr;
            };
            // Two rounds, because a cluster is either on the light picture or not.
            for (bool isMapped : {false, true}) {
                Begin(work, look.IsPlain() ? nullptr : &look, isMapped);
                for (size_t i = 0; i + 2 < range.size(); i += 3) {
                    auto* chart = chartOf(i);
                    if ((chart != nullptr) != isMapped) continue;
                    // A full cluster holds 512 triangles. The next one gets its own copies of the
                    // points it shares with this one, so that the points of each lie together.
                    if (room.indices.size() - room.clusters.back().firstIndex >= ClusterSize) {
                        End();
                        Begin(work, look.IsPlain() ? nullptr : &look, isMapped);
                    }
                    // Mirroring turns triangles inside out; taking the corners as 0, 2, 1 turns
                    // them back.
                    size_t second = work.solid->IsMirrored() ? 2 : 1;
                    for (size_t corner : {size_t{0}, second, 3 - second})
                        AddCorner(work, look, range[i + corner], chart);
                }
                End();
            }
        }
    }

    // End fills in the zeros, so each Begin needs its End before the next one.
    void Begin(const Work& work, const PartLook* look, bool isMapped) {
        room.clusters.push_back({work.solid,
                                 look,
                                 isMapped,
                                 static_cast<uint32_t>(room.points.size()),
                                 0,
                                 static_cast<uint32_t>(room.indices.size()),
                                 0,
                                 {},
                                 0});
    }

    void AddCorner(const Work& work, const PartLook& look, uint32_t from, const Chart* chart) {
        auto& last = added[from];
        // A point is used again within the same cluster and chart. Between charts it needs another
        // uv and hence a copy. Only the last copy is remembered: corners on charts A, A, B, A make
        // three points.
        bool isThere = last.cluster == room.clusters.size() && last.chart == chart;
        if (!isThere) last = {room.clusters.size(), chart, static_cast<uint32_t>(room.points.size())};
        room.indices.push_back(last.point);
        if (isThere) return;
        auto& point = room.points.emplace_back();
        point.at = work.At(from);
        // On a chart the shadow comes from the picture; with the shaded colour it would be
        // darkened twice.
        point.color = (chart ? work.sunny : work.colors)[from];
        point.color.a = static_cast<uint8_t>(look.alpha * 255 + 0.5f);
        Vector3 normal = work.NormalAt(from) * 127;
        point.normal[0] = static_cast<int8_t>(normal.x), point.normal[1] = static_cast<int8_t>(normal.y);
        point.normal[2] = static_cast<int8_t>(normal.z);
        point.edge = look.matter.isLit ? 127 : 0;
        point.uv = chart ? OnMap(*chart, point.at) / MapSize() : work.detail->Uvs()[from];
    }

    void End() {
        auto& cluster = room.clusters.back();
        cluster.pointCount = static_cast<uint32_t>(room.points.size()) - cluster.firstPoint;
        cluster.indexCount = static_cast<uint32_t>(room.indices.size()) - cluster.firstIndex;
        // Happens when a part has no triangles of this kind. It must go before the bounds are
        // taken, as there is no first point to read.
        if (cluster.indexCount == 0) return room.clusters.pop_back();
        // Starts at a real point, or the bounds would take in the origin of the world.
        Bounds bounds{room.points[cluster.firstPoint].at, {}};
        for (size_t i = cluster.firstPoint; i < room.points.size(); i++) bounds.Encapsulate(room.points[i].at);
        cluster.center = bounds.center;
        cluster.radius = bounds.extents.Length();
    }

    const Illumination light;
    Obstacles obstacles;
    SunMap::Places onSunMap; ///< where they are
    OpenSky sky;
    std::vector<Work> works;
    std::vector<Stripe> stripes; ///< of the light picture
    int stage = 0;
    double end = 0;           ///< of what the present frame has time for
    std::vector<size_t> open; ///< jobs of the present stage
    // Width of one pixel in the world, the same for all charts. PlaceCharts enlarges it when they
    // don't fit.
    float pixel = 0.015f;
    /// Where each point of the present mesh went last.
    struct Added {
        size_t cluster = 0; ///< counted from 1
        const Chart* chart = nullptr;
        uint32_t point = 0;
    };
    std::vector<Added> added;
};

const StillRoom::Floor* StillRoom::FloorBelow(Vector3 point) const {
    // The highest floor strictly below the point wins: with floors at 0 and 3, a point at 2.5 gets
    // the one at 0. Without any the result is null.
    const Floor* found = nullptr;
    for (auto& floor : floors)
        if (floor.height < point.y && (!found || floor.height > found->height) &&
            floor.place.Contains(floor.OnMap(point)))
            found = &floor;
    return found;
}

std::shared_ptr<StillRoom::Builder> StillRoom::Begin(const std::vector<Solid*>& solids, const Illumination& light) {
    // No light is worked out yet; that is left to the calls of TakeFrom.
    return std::make_shared<Builder>(solids, light);
}

bool StillRoom::TakeFrom(Builder& builder, double seconds) {
    // The old room stays whole until the new one is ready, so it can be shown all the while.
    if (!builder.GoOn(seconds)) return false;
    *this = std::move(builder.room);
    return true;
}

}
