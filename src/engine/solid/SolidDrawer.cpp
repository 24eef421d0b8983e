#include "engine/solid/SolidDrawer.h"

#include <GLES3/gl3.h>

#include <cstddef>

#include "engine/drawing/Camera.h"
#include "engine/drawing/GraphicsProgram.h"
#include "engine/drawing/Picture.h"
#include "engine/solid/Sieve.h"
#include "engine/solid/SoftEdges.h"
#include "engine/solid/SpriteRenderer.h"
#include "engine/solid/StillRoom.h"
#include "engine/solid/SurfacePictures.h"
#include "engine/solid/Workers.h"
#include "engine/time/Clock.h"

namespace merivo {

namespace {

constexpr const char* PointShader = R"(
    uniform mat4 projection;
    uniform vec3 eye;
    uniform vec3 sky;
    in vec3 position;
    in vec4 color;
    in vec4 normal;
    out mediump vec4 tint;
    void main() {
        float side = 1.0 - clamp(dot(normal.xyz, normalize(eye - position)), 0.0, 1.0);
        float rim = side * side * side * sqrt(side) * (0.35 + 0.65 * max(normal.y, 0.0)) * normal.w;
        vec3 lit = color.rgb + rim * min(sky, 0.5 - 0.5 * color.rgb); // as it comes out of the tone curve
        tint = vec4(lit * color.a, color.a);
        gl_Position = projection * vec4(position, 1.0);
        MORE
    })";

std::string PointShaderWith(const std::string& declarations, const std::string& more) {
    std::string text = PointShader;
    return declarations + text.replace(text.find("MORE"), 4, more);
}

/// What it takes on the graphics card, made once.
class Tools {
public:
    struct Program {
        GraphicsProgram program;
        int projection = program.Uniform("projection"), eye = program.Uniform("eye"), sky = program.Uniform("sky");
        int frame = program.Uniform("frame"), layer = program.Uniform("layer");
    };
    static constexpr std::initializer_list<const char*> Attributes = {"position", "color", "normal", "uv"};

    Program plain{{PointShaderWith("", ""), R"(
        in mediump vec4 tint;
        out mediump vec4 color;
        void main() { color = tint; })",
                   Attributes}};
    Program pictured{
        {PointShaderWith("in vec2 uv; uniform vec4 frame; out vec2 place;\n", "place = frame.xy + uv * frame.zw;"),
         R"(
        uniform mediump sampler2DArray pictures;
        uniform float layer;
        in mediump vec4 tint;
        in vec2 place;
        out mediump vec4 color;
        void main() { color = texture(pictures, vec3(place, layer)) * tint; })",
         Attributes}};
    /// The light picture's alpha means something else.
    Program mapped{{PointShaderWith("in vec2 uv; out vec2 place;\n", "place = uv;"), R"(
        uniform mediump sampler2DArray pictures;
        in mediump vec4 tint;
        in vec2 place;
        out mediump vec4 color;
        void main() { color = vec4(texture(pictures, vec3(place, 0.0)).rgb * tint.rgb, 1.0); })",
                    Attributes}};
    struct Shadow {
        GraphicsProgram program{R"(
        uniform mat4 projection;
        uniform vec3 along; // how far a unit of height throws it, and the height of the floor
        uniform vec2 zero, x, z;
        in vec3 position;
        out vec2 place;
        void main() {
            vec2 floor = position.xz - along.xy * (position.y - along.z);
            place = zero + x * floor.x + z * floor.y;
            gl_Position = projection * vec4(floor.x, along.z + 0.006, floor.y, 1.0);
        })",
                                R"(
        uniform mediump sampler2DArray pictures;
        uniform mediump vec3 shade;
        uniform vec4 limits;
        in vec2 place;
        out mediump vec4 color;
        void main() {
            bool isBeside = any(lessThan(place, limits.xy)) || any(greaterThan(place, limits.zw));
            float sun = isBeside ? 0.0 : texture(pictures, vec3(place, 0.0)).a;
            color = vec4(mix(vec3(1.0), shade, sun), 1.0);
        })",
                                Attributes};
        int projection = program.Uniform("projection"), along = program.Uniform("along");
        int zero = program.Uniform("zero"), x = program.Uniform("x"), z = program.Uniform("z");
        int limits = program.Uniform("limits"), shade = program.Uniform("shade");
    } shadow;

    unsigned stillLayout = 0, movingLayout = 0, stillPoints = 0, movingPoints = 0, indices = 0, lightMap = 0;
    unsigned smoothed = 0, smoothedFrame = 0;
    std::pair<int, int> smoothedSize;

    Tools() {
        glGenBuffers(1, &stillPoints);
        glGenBuffers(1, &movingPoints);
        glGenBuffers(1, &indices);
        glGenTextures(1, &lightMap);
        glGenTextures(1, &smoothed);
        glGenFramebuffers(1, &smoothedFrame);
        stillLayout = MakeLayout(stillPoints);
        movingLayout = MakeLayout(movingPoints);
        glBindVertexArray(0);
    }
    static Tools& Get() {
        static auto& tools = *new Tools;
        return tools;
    }

private:
    unsigned MakeLayout(unsigned points) const {
        unsigned layout;
        glGenVertexArrays(1, &layout);
        glBindVertexArray(layout);
        glBindBuffer(GL_ARRAY_BUFFER, points);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
        auto part = [](unsigned index, int count, GLenum type, size_t offset) {
            glEnableVertexAttribArray(index);
            glVertexAttribPointer(index, count, type, type != GL_FLOAT, sizeof(DrawnPoint),
                                  reinterpret_cast<const void*>(offset));
        };
        part(0, 3, GL_FLOAT, offsetof(DrawnPoint, at));
        part(1, 4, GL_UNSIGNED_BYTE, offsetof(DrawnPoint, color));
        part(2, 4, GL_BYTE, offsetof(DrawnPoint, normal));
        part(3, 2, GL_FLOAT, offsetof(DrawnPoint, uv));
        return layout;
    }
};

/// Triangles that are drawn together, one after the other in the list of all indices.
struct Batch {
    enum class Kind { Plain, Mapped, Pictured };
    Kind kind = Kind::Plain;
    unsigned layout = 0;
    StoredPicture picture;
    size_t first = 0, count = 0;
    float distance = 0; ///< of what is see-through
};

/// The triangles of one part, when they can't join those that have only colours.
struct OtherPart {
    const PartLook* look = nullptr;
    std::vector<uint32_t> indices;
};

/// Something that changes, as one camera sees it. Kept, so that a frame needs no new memory.
struct Moving {
    Solid* solid = nullptr;
    int level = 0;
    uint32_t firstPoint = 0;
    bool isSeen = false;
    std::vector<Color32> colors;
    std::vector<uint32_t> plain;
    std::vector<OtherPart> others;
    size_t otherCount = 0;
    // Its shadow on the floor needs few triangles.
    const StillRoom::Floor* floor = nullptr; ///< none when it throws no shadow
    uint32_t firstShadowPoint = 0;

    const MeshDetail& ShadowDetail() const { return *(*solid->Details())[ShadowLevel()]; }
    int ShadowLevel() const { return solid->HasBones() ? MeshDetail::Levels - 1 : 0; }

    std::vector<uint32_t>& Other(const PartLook& look) {
        if (otherCount == others.size()) others.emplace_back();
        others[otherCount].look = &look;
        others[otherCount].indices.clear();
        return others[otherCount++].indices;
    }
};

/// Fewer pixels than these between its head and its feet, and a body does with the next level.
constexpr float LevelHeights[] = {900, 300, 100};
/// How far from its middle something may throw a shadow, in sizes of its own.
constexpr float ShadowReach = 2.5f;
/// Once shadows are wrong, the room is lit anew when nothing else has changed for so long.
constexpr double RestBeforeBuild = 0.5;
/// So many new points are a room that came, not a thing in it.
constexpr size_t RoomPoints = 3000;

}

struct SolidDrawer::State {
    struct SeenSprite {
        const SpriteRenderer* renderer;
        const Sprite* sprite;
        Color color;
        Matrix place;
        bool operator==(const SeenSprite&) const = default;
    };

    // What is there.
    std::vector<Solid*> solids, before;
    std::vector<SeenSprite> sprites, spritesBefore;
    Illumination light;
    unsigned look = 0;             ///< counts how often all was looked at
    unsigned version = 1;          ///< counts the changes of what can be seen
    std::map<int, unsigned> drawn; ///< the version that each camera has drawn last, by its id

    // What stands still.
    StillRoom room;
    std::vector<std::shared_ptr<void>> kept; ///< so that the room's clusters can ask after their solids
    bool isRoomWrong = true, isRoomSent = false, areShadowsWrong = false;
    double lastChange = 0;

    // One camera's picture.
    std::vector<Moving> moving;
    size_t movingCount = 0;
    std::vector<std::vector<uint32_t>> still; ///< what shows of each cluster
    std::vector<std::pair<float, uint32_t>> order;
    std::vector<DrawnPoint> points;
    std::vector<uint32_t> indices;
    std::vector<Batch> batches, seeThrough;
    struct FloorShadows {
        const StillRoom::Floor* floor;
        size_t first, count;
    };
    std::vector<FloorShadows> shadows;
    SurfacePictures pictures;
    SoftEdges softEdges;
    std::vector<Color32> pixels;

    void Follow();
    bool FollowSolids();
    bool FollowSprites();
    void BuildRoom();
    void SendRoom();

    void Gather(const Sieve& sieve, const Camera& camera);
    void DrawMoving(Moving& each, const Sieve& sieve, Vector3 eye);
    void SiftCluster(size_t index, const Sieve& sieve);
    void Compose(Vector3 eye);
    void AddSprites(Vector3 eye);
    void AddShadows();
    void AddShadow(const Moving& each);
    void DrawShadows(const Matrix& projection);
    void DrawBatches(std::span<const Batch> list, const Matrix& projection, Vector3 eye);
    void SmoothEdges(int width, int height);
};

SolidDrawer::SolidDrawer() : state(std::make_unique<State>()) {}
SolidDrawer::~SolidDrawer() = default;

// What is there

bool SolidDrawer::State::FollowSolids() {
    std::vector<Mesh*> newMeshes;
    for (auto* renderer : MeshRenderer::Shown())
        if (auto& mesh = renderer->GetMesh(); mesh && !mesh->prepared) newMeshes.push_back(mesh.Get());
    if (!newMeshes.empty()) {
        std::ranges::sort(newMeshes);
        newMeshes.erase(std::unique(newMeshes.begin(), newMeshes.end()), newMeshes.end());
        MeshDetail::Prepare(newMeshes);
    }

    bool hasChanged = false;
    size_t newPoints = 0;
    look++;
    solids.swap(before);
    solids.clear();
    for (auto* renderer : MeshRenderer::Shown()) {
        Solid& solid = Solid::Of(*renderer);
        hasChanged |= solid.Follow();
        if (!solid.Details()) continue;
        solid.shownAt = look;
        solids.push_back(&solid);
        if (solid.rest == Solid::Rest::New && !solid.HasBones()) newPoints += (*solid.Details())[0]->Count();
        areShadowsWrong |= std::exchange(solid.hasMoved, false) && renderer->CastsShadow();
    }
    isRoomWrong |= newPoints > RoomPoints;
    if (solids == before) return hasChanged;
    for (auto& cluster : room.Clusters())
        areShadowsWrong |= cluster.solid->rest == Solid::Rest::Still && cluster.solid->shownAt != look;
    return true;
}

bool SolidDrawer::State::FollowSprites() {
    sprites.swap(spritesBefore);
    sprites.clear();
    for (auto* renderer : SpriteRenderer::Shown())
        if (auto& sprite = renderer->GetSprite(); sprite.Get() && sprite->Content())
            sprites.push_back({renderer, sprite.Get(), renderer->GetColor(), renderer->Host().WorldMatrix()});
    return sprites != spritesBefore;
}

void SolidDrawer::State::Follow() {
    bool hasChanged = FollowSolids() | FollowSprites();
    auto lightNow = Illumination::Present();
    if (!(light == lightNow)) {
        light = lightNow;
        hasChanged = isRoomWrong = true;
    }
    if (hasChanged) {
        version++;
        lastChange = Clock::UnscaledTime();
    }
    if (areShadowsWrong && Clock::UnscaledTime() - lastChange > RestBeforeBuild) isRoomWrong = true;
}

void SolidDrawer::State::BuildRoom() {
    std::vector<Solid*> still;
    kept.clear();
    for (auto* solid : solids)
        if (solid->rest != Solid::Rest::Changing && !solid->HasBones()) {
            solid->rest = Solid::Rest::Still;
            still.push_back(solid);
            kept.push_back(solid->Renderer().drawn);
        }
    room.Build(still, light);
    isRoomWrong = isRoomSent = areShadowsWrong = false;
    version++;
}

bool SolidDrawer::HasChanged(const Camera& camera) {
    state->Follow();
    return state->isRoomWrong || state->drawn[camera.InstanceId()] != state->version;
}

void SolidDrawer::Prepare(const Camera&) {
    state->Follow();
    if (state->isRoomWrong) state->BuildRoom();
}

// One camera's picture

void SolidDrawer::State::Gather(const Sieve& sieve, const Camera& camera) {
    Vector3 eye = camera.Host().Position();
    float pixels = camera.PixelSize().y;
    float perUnit = camera.IsOrthographic() ? pixels / (2 * camera.OrthographicSize())
                                            : pixels / (2 * std::tan(ToRadians(camera.FieldOfView()) / 2));
    movingCount = 0;
    size_t pointCount = 0;
    for (auto* solid : solids) {
        if (solid->rest == Solid::Rest::Still) continue;
        if (movingCount == moving.size()) moving.emplace_back();
        Moving& each = moving[movingCount++];
        each.solid = solid;
        each.isSeen = sieve.Sees(solid->Center(), solid->Radius());
        float distance = camera.IsOrthographic() ? 1 : std::max(0.3f, Distance(solid->Center(), eye));
        float height = 1.7f * perUnit / distance;
        each.level = 0;
        if (solid->HasBones())
            while (each.level < MeshDetail::Levels - 1 && height < LevelHeights[each.level]) each.level++;
        if (each.level > 0 && (*solid->Details())[0]->HasShapes()) each.level--; // everybody looks at faces
        each.firstPoint = static_cast<uint32_t>(pointCount);
        if (each.isSeen) pointCount += (*solid->Details())[each.level]->Count();
        bool mayThrow = solid->Renderer().CastsShadow() && sieve.Sees(solid->Center(), solid->Radius() * ShadowReach);
        each.floor = mayThrow ? room.FloorBelow(solid->Center()) : nullptr;
        each.firstShadowPoint = static_cast<uint32_t>(pointCount);
        if (each.floor) pointCount += each.ShadowDetail().Count();
    }
    points.resize(pointCount);
    still.resize(std::max(still.size(), room.Clusters().size()));
    // The largest jobs first.
    Workers::Get().Run(movingCount + room.Clusters().size(), [&](size_t i) {
        if (i < movingCount) DrawMoving(moving[i], sieve, eye);
        else SiftCluster(i - movingCount, sieve);
    });
}

void SolidDrawer::State::DrawMoving(Moving& each, const Sieve& sieve, Vector3 eye) {
    each.plain.clear();
    each.otherCount = 0;
    Solid& solid = *each.solid;
    if (each.floor) {
        auto& places = solid.Pose(each.ShadowLevel());
        for (size_t i = 0; i < places.x.size(); i++)
            points[each.firstShadowPoint + i].at = {places.x[i], places.y[i], places.z[i]};
    }
    if (!each.isSeen) return;
    auto& detail = *(*solid.Details())[each.level];
    auto& places = solid.Pose(each.level);
    size_t count = detail.Count();
    each.colors.resize(count);
    if (light.lampCount > 0)
        for (size_t i = 0; i < count; i++) places.sun[i] = room.Sun().At({places.x[i], places.y[i], places.z[i]});
    for (size_t p = 0; p < detail.Parts().size(); p++) {
        auto& part = detail.Parts()[p];
        auto& look = solid.Looks()[p];
        Shade(light, look.matter, detail.Colors(), places, part.firstPoint, part.pointCount, &eye,
              each.colors.data() + part.firstPoint);
        auto alpha = static_cast<uint8_t>(look.alpha * 255 + 0.5f);
        for (uint32_t i = part.firstPoint; i < part.firstPoint + part.pointCount; i++) {
            DrawnPoint& point = points[each.firstPoint + i];
            point.at = {places.x[i], places.y[i], places.z[i]};
            point.color = each.colors[i];
            point.color.a = alpha;
            point.uv = detail.Uvs()[i];
            point.edge = 0;
        }
        auto indices = std::span(detail.Indices()).subspan(part.firstIndex, part.indexCount);
        sieve.Sift({places.x.data(), places.y.data(), places.z.data(), count}, indices, 0, each.firstPoint,
                   solid.IsMirrored(), look.IsPlain() ? each.plain : each.Other(look));
    }
}

void SolidDrawer::State::SiftCluster(size_t index, const Sieve& sieve) {
    auto& cluster = room.Clusters()[index];
    auto& found = still[index];
    found.clear();
    bool isThere = cluster.solid->rest == Solid::Rest::Still && cluster.solid->shownAt == look;
    if (!isThere || !sieve.Sees(cluster.center, cluster.radius)) return;
    auto& places = room.Places();
    sieve.Sift({&places.x[cluster.firstPoint], &places.y[cluster.firstPoint], &places.z[cluster.firstPoint],
                cluster.pointCount},
               std::span(room.Indices()).subspan(cluster.firstIndex, cluster.indexCount), cluster.firstPoint, 0, false,
               found);
}

/// Puts all indices into one list, and says what to draw with them: solid things from near to far, so that what is
/// hidden costs nothing, and then see-through ones from far to near.
void SolidDrawer::State::Compose(Vector3 eye) {
    auto& tools = Tools::Get();
    indices.clear();
    batches.clear();
    seeThrough.clear();
    auto add = [&](const std::vector<uint32_t>& found) { indices.insert(indices.end(), found.begin(), found.end()); };
    auto close = [&](Batch batch) {
        batch.count = indices.size() - batch.first;
        if (batch.count > 0) batches.push_back(batch);
    };
    auto addOther = [&](unsigned layout, const PartLook& look, const std::vector<uint32_t>& found, float distance) {
        if (found.empty()) return;
        Batch batch{
            look.picture ? Batch::Kind::Pictured : Batch::Kind::Plain, layout, {}, indices.size(), found.size()};
        if (look.picture) batch.picture = pictures.Find(look.picture);
        batch.distance = distance;
        add(found);
        (look.isSeeThrough ? seeThrough : batches).push_back(batch);
    };

    Batch people{Batch::Kind::Plain, tools.movingLayout, {}, indices.size()};
    for (size_t i = 0; i < movingCount; i++) add(moving[i].plain);
    close(people);

    auto& clusters = room.Clusters();
    order.clear();
    for (uint32_t i = 0; i < clusters.size(); i++)
        if (!still[i].empty()) order.emplace_back(Distance(clusters[i].center, eye) - clusters[i].radius, i);
    std::ranges::sort(order);
    for (auto kind : {Batch::Kind::Plain, Batch::Kind::Mapped}) {
        Batch batch{kind, tools.stillLayout, {}, indices.size()};
        for (auto& [distance, i] : order)
            if (!clusters[i].look && clusters[i].isMapped == (kind == Batch::Kind::Mapped)) add(still[i]);
        close(batch);
    }

    for (auto& [distance, i] : order)
        if (clusters[i].look) addOther(tools.stillLayout, *clusters[i].look, still[i], distance + clusters[i].radius);
    for (size_t i = 0; i < movingCount; i++)
        for (size_t k = 0; k < moving[i].otherCount; k++)
            addOther(tools.movingLayout, *moving[i].others[k].look, moving[i].others[k].indices,
                     Distance(moving[i].solid->Center(), eye));
    AddSprites(eye);
    AddShadows();
    std::ranges::sort(seeThrough, std::greater(), &Batch::distance);
}

void SolidDrawer::State::AddSprites(Vector3 eye) {
    for (auto& [renderer, sprite, color, place] : sprites) {
        Batch batch{Batch::Kind::Pictured,
                    Tools::Get().movingLayout,
                    PictureStore::Find(*sprite->Content()),
                    indices.size(),
                    6,
                    Distance(place.Position(), eye)};
        if (!batch.picture.texture) batch.picture.texture = PictureStore::SharedTexture();
        Vector2 whole{static_cast<float>(sprite->Content()->bitmap.width),
                      static_cast<float>(sprite->Content()->bitmap.height)};
        auto& rect = sprite->Rect();
        auto first = static_cast<uint32_t>(points.size());
        for (Vector2 corner : {Vector2{0, 0}, {0, 1}, {1, 1}, {1, 0}}) {
            auto& point = points.emplace_back();
            point.at = place.Point((corner - sprite->Pivot()) * rect.Size() / sprite->PixelsPerUnit());
            point.color = color;
            point.uv = (rect.Min() + corner * rect.Size()) / whole;
        }
        for (uint32_t corner : {0, 1, 2, 0, 2, 3}) indices.push_back(first + corner);
        seeThrough.push_back(batch);
    }
}

void SolidDrawer::State::AddShadows() {
    shadows.clear();
    for (auto& floor : room.Floors()) {
        size_t first = indices.size();
        for (size_t i = 0; i < movingCount; i++)
            if (moving[i].floor == &floor) AddShadow(moving[i]);
        if (indices.size() > first) shadows.push_back({&floor, first, indices.size() - first});
    }
}

void SolidDrawer::State::AddShadow(const Moving& each) {
    auto& detail = each.ShadowDetail();
    for (size_t p = 0; p < detail.Parts().size(); p++) {
        auto& part = detail.Parts()[p];
        if (each.solid->Looks()[p].isSeeThrough) continue;
        for (uint32_t i = part.firstIndex; i < part.firstIndex + part.indexCount; i++)
            indices.push_back(each.firstShadowPoint + detail.Indices()[i]);
    }
}

// On the graphics card

void SolidDrawer::State::SendRoom() {
    auto& tools = Tools::Get();
    auto& points = room.Points();
    glBindBuffer(GL_ARRAY_BUFFER, tools.stillPoints);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(points.size() * sizeof(DrawnPoint)), points.data(),
                 GL_STATIC_DRAW);
    glBindTexture(GL_TEXTURE_2D_ARRAY, tools.lightMap);
    glTexImage3D(GL_TEXTURE_2D_ARRAY, 0, GL_RGBA8, StillRoom::MapSide, StillRoom::MapSide, 1, 0, GL_RGBA,
                 GL_UNSIGNED_BYTE, nullptr);
    if (room.MapHeight() > 0)
        glTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, 0, 0, 0, StillRoom::MapSide, room.MapHeight(), 1, GL_RGBA,
                        GL_UNSIGNED_BYTE, room.LightMap().data());
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    isRoomSent = true;
}

void SolidDrawer::State::DrawBatches(std::span<const Batch> list, const Matrix& projection, Vector3 eye) {
    auto& tools = Tools::Get();
    Vector3 rim = light.sky * 0.125f;
    for (auto& batch : list) {
        auto& program = batch.kind == Batch::Kind::Plain    ? tools.plain
                        : batch.kind == Batch::Kind::Mapped ? tools.mapped
                                                            : tools.pictured;
        program.program.Use();
        glUniformMatrix4fv(program.projection, 1, GL_FALSE, &projection.m[0][0]);
        glUniform3f(program.eye, eye.x, eye.y, eye.z);
        glUniform3f(program.sky, rim.x, rim.y, rim.z);
        if (batch.kind == Batch::Kind::Pictured) {
            auto& [texture, layer, place, isOpaque] = batch.picture;
            glBindTexture(GL_TEXTURE_2D_ARRAY, texture);
            glUniform1f(program.layer, layer);
            glUniform4f(program.frame, place.x, place.y, place.width, place.height);
        } else if (batch.kind == Batch::Kind::Mapped) {
            glBindTexture(GL_TEXTURE_2D_ARRAY, tools.lightMap);
        }
        glBindVertexArray(batch.layout);
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(batch.count), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(batch.first * sizeof(uint32_t)));
    }
}

/// Along the sun onto the floor, where it takes what the sun gives. Each pixel loses that once, however many triangles
/// cover it.
void SolidDrawer::State::DrawShadows(const Matrix& projection) {
    if (shadows.empty()) return;
    auto& tools = Tools::Get();
    auto& shadow = tools.shadow;
    shadow.program.Use();
    glUniformMatrix4fv(shadow.projection, 1, GL_FALSE, &projection.m[0][0]);
    glBindTexture(GL_TEXTURE_2D_ARRAY, tools.lightMap);
    glBindVertexArray(tools.movingLayout);
    glClear(GL_STENCIL_BUFFER_BIT);
    glEnable(GL_STENCIL_TEST);
    glStencilFunc(GL_EQUAL, 0, 0xff);
    glStencilOp(GL_KEEP, GL_KEEP, GL_INCR);
    glBlendFunc(GL_ZERO, GL_SRC_COLOR);
    Vector3 sun = light.lamps[0].towards / light.lamps[0].towards.y;
    for (auto& [floor, first, count] : shadows) {
        glUniform3f(shadow.along, sun.x, sun.z, floor->height);
        glUniform2f(shadow.zero, floor->zero.x, floor->zero.y);
        glUniform2f(shadow.x, floor->x.x, floor->x.y);
        glUniform2f(shadow.z, floor->z.x, floor->z.y);
        glUniform4f(shadow.limits, floor->place.x, floor->place.y, floor->place.Max().x, floor->place.Max().y);
        glUniform3f(shadow.shade, floor->shade.x, floor->shade.y, floor->shade.z);
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(count), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(first * sizeof(uint32_t)));
    }
    glDisable(GL_STENCIL_TEST);
}

/// Where the target has one sample for each pixel.
void SolidDrawer::State::SmoothEdges(int width, int height) {
    auto& tools = Tools::Get();
    GLint target;
    glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &target);
    pixels.resize(static_cast<size_t>(width) * height);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    softEdges.Smooth(pixels, width, height);

    glBindTexture(GL_TEXTURE_2D, tools.smoothed);
    if (std::exchange(tools.smoothedSize, {width, height}) != std::pair(width, height))
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    else glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    glBindFramebuffer(GL_READ_FRAMEBUFFER, tools.smoothedFrame);
    glFramebufferTexture2D(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, tools.smoothed, 0);
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    glBindFramebuffer(GL_FRAMEBUFFER, static_cast<unsigned>(target));
}

void SolidDrawer::Draw(const Camera& camera) {
    auto& tools = Tools::Get();
    GLint samples;
    glGetIntegerv(GL_SAMPLES, &samples);
    Matrix projection = camera.Projection();
    Vector3 eye = camera.Host().Position();
    Sieve sieve(projection, camera.PixelSize(), samples);
    state->Gather(sieve, camera);
    state->Compose(eye);

    if (!state->isRoomSent) state->SendRoom();
    auto send = [](GLenum kind, unsigned buffer, auto& items) {
        glBindBuffer(kind, buffer);
        glBufferData(kind, static_cast<GLsizeiptr>(items.size() * sizeof(items[0])), items.data(), GL_STREAM_DRAW);
    };
    glBindVertexArray(tools.movingLayout);
    send(GL_ARRAY_BUFFER, tools.movingPoints, state->points);
    send(GL_ELEMENT_ARRAY_BUFFER, tools.indices, state->indices);

    state->DrawBatches(state->batches, projection, eye);
    glEnable(GL_BLEND);
    glDepthMask(false);
    state->DrawShadows(projection);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    state->DrawBatches(state->seeThrough, projection, eye);
    glDepthMask(true);
    glDisable(GL_BLEND);
    glBindVertexArray(0);
    if (samples == 0)
        state->SmoothEdges(static_cast<int>(camera.PixelSize().x), static_cast<int>(camera.PixelSize().y));
    state->drawn[camera.InstanceId()] = state->version;
}

}
