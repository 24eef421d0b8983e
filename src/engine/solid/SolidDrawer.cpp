/*
 * Draws a world for a camera, either with the card or by the processor, whose finished pixels are
 * then copied to the target. `HasChanged` and `Prepare` bring the world up to date, and `Draw`
 * finds what is in view and picks the way. While the view stays the same, what stands still is
 * kept as a picture and only the rest is drawn over it. `hasRoomPicture` tells whether there is
 * one, `isRoomInMemory` whether `pixelDrawer` has it, and `roomView` what it was made for.
 * `DrawChanges` and `Pixels` work only from a picture in memory.
 */
#include "engine/solid/SolidDrawer.h"

#include <GLES3/gl3.h>

#include "engine/drawing/GraphicsContext.h"
#include "engine/drawing/Picture.h"
#include "engine/solid/SolidTools.h"
#include "engine/time/Clock.h"

namespace merivo {

SolidDrawer::~SolidDrawer() {
    for (unsigned frame : {roomFrame, smoothFrame})
        if (frame) glDeleteFramebuffers(1, &frame);
    // The renderbuffers are generated together with `roomFrame`, so its name tells whether they
    // exist.
    if (roomFrame) glDeleteRenderbuffers(2, roomBuffers);
    for (unsigned texture : {smoothTexture, depthTexture})
        if (texture) glDeleteTextures(1, &texture);
}

void SolidDrawer::Compile() { SolidTools::Get(); }

// None when the camera belongs to this drawer's own stage. Otherwise the public methods hand the
// whole call to the drawer of that stage, which is made when first needed.
SolidDrawer* SolidDrawer::OtherFor(const Camera& camera) const {
    auto other = SolidStage::Of(camera.Host());
    if (other == stage) return nullptr;
    if (!other->drawer) other->drawer = std::make_shared<SolidDrawer>(other.Get());
    return other->drawer.get();
}

bool SolidDrawer::HasChanged(const Camera& camera) {
    if (auto* other = OtherFor(camera)) return other->HasChanged(camera);
    world.Follow();
    // The version is noted for each camera, so drawing with one doesn't hide a change from
    // another.
    return world.IsRoomStale() || drawn[camera.InstanceId()] != world.Version();
}

void SolidDrawer::Prepare(const Camera& camera, bool isComplete) {
    if (auto* other = OtherFor(camera)) return other->Prepare(camera, isComplete);
    world.Follow();
    // While an old room can be shown, each picture gives the new one only 0.004 seconds, and the
    // work spreads over several. Without one, or when all must be there, the loop runs until the
    // room is done.
    const bool mustBuildAll = isComplete || !world.CanShowOldRoom();
    while (world.IsRoomStale()) {
        world.BuildRoom(mustBuildAll ? INFINITY : 0.004);
        if (!mustBuildAll) break;
    }
    pictures.Tidy();
}

bool SolidDrawer::PrepareSome() {
    if (world.IsRoomStale()) {
        constexpr double seconds = 0.01; // all should be there when the loading screen goes
        const double end = Clock::RealTime() + seconds;
        // Builds at least once, and each further turn gets only the time that is left.
        do {
            world.BuildRoom(end - Clock::RealTime());
        } while (world.IsRoomStale() && Clock::RealTime() < end);
        return false;
    }
    // True means that nothing is left to do. Building and sending fall into separate calls, so
    // that neither adds to the time of the other.
    if (sentRoom == world.RoomVersion() || GraphicsContext::IsSoftware()) return true;
    SendRoom();
    return false;
}

void SolidDrawer::Draw(const Camera& camera, bool needsDepths) {
    if (auto* other = OtherFor(camera)) return other->Draw(camera, needsDepths);
    GLint samples;
    glGetIntegerv(GL_SAMPLES, &samples);
    RoomView now = ViewOf(camera);
    // Cameras with a clear background draw over others, and several samples can't be copied.
    bool rests = !stage && now == roomView && samples == 0 && camera.Background().a > 0;
    // A picture is kept only from the second time on that the same view is drawn, so a moving
    // camera doesn't pay for one that it can't use again.
    if (!rests) hasRoomPicture = false;
    roomView = now;

    // Things that stand still are left out of the view when their picture is there already.
    view.Find(world, camera, samples, !hasRoomPicture);
    drawn[camera.InstanceId()] = world.Version();
    if (!hasRoomPicture) canProcessorDrawRoom = PixelDrawer::CanDraw(world, view); // else the view lacks the room
    const bool isByProcessor = GraphicsContext::IsSoftware() && samples == 0 && camera.Background().a > 0 &&
                               canProcessorDrawRoom && PixelDrawer::CanDraw(world, view);
    // A picture made the other way is of no use now, so it is given up. The view was found without
    // the still things in that case and has to be found again with them.
    if (std::exchange(isRoomInMemory, isByProcessor) != isByProcessor && std::exchange(hasRoomPicture, false))
        view.Find(world, camera, samples, true);
    if (isByProcessor) {
        using enum PixelDrawer::Room;
        // At rest, the first call gets `Keep` and sets `hasRoomPicture`; the following ones get
        // `Use`.
        DrawByProcessor(camera, !rests ? Draw : std::exchange(hasRoomPicture, true) ? Use : Keep, needsDepths);
        return;
    }
    if (!stage) SendRoom(); // the card has one
    SendView();
    if (rests) {
        // This copies over the whole target, colours and depths, so what moves has to be drawn
        // after it.
        KeepRoom(camera);
        DrawBatches(view.MovingBatches(), camera);
    } else {
        DrawBatches(view.MovingBatches(), camera);
        DrawBatches(view.StillBatches(), camera);
    }
    glEnable(GL_BLEND);
    // What follows is laid over the solid things and leaves their depths alone.
    glDepthMask(false);
    DrawShadows(camera);
    DrawTouches(camera);
    // Colours are expected to be multiplied by their alpha already. This must be set here, as
    // shadows and touches blend in another way.
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    DrawBatches(view.SeeThroughBatches(), camera);
    // Clearing the depth buffer obeys this mask too, so the next clear would do nothing if it
    // stayed off.
    glDepthMask(true);
    glDisable(GL_BLEND);
    glBindVertexArray(0);
    // Several samples have smoothed the edges already, and `glReadPixels` can't read from such a
    // target.
    if (samples == 0) SmoothEdges(now.width, now.height);
}

// Gathers what the kept room depends on. If any of it differs from `roomView`, that picture can't
// be used.
SolidDrawer::RoomView SolidDrawer::ViewOf(const Camera& camera) const {
    Vector2 size = camera.PixelSize();
    return {camera.InstanceId(), world.StillVersion(),     camera.Projection(),
            camera.Background(), static_cast<int>(size.x), static_cast<int>(size.y)};
}

std::optional<ScreenArea> SolidDrawer::DrawChanges(const Camera& camera, bool needsDepths, const ScreenArea& others,
                                                   std::span<const IntRect> hidden) {
    if (auto* other = OtherFor(camera)) return other->DrawChanges(camera, needsDepths, others, hidden);
    // The last picture has depths only if they were asked for. A change of that wish can't be met
    // by drawing parts.
    const bool hadDepths = !pixelDrawer.Depths().empty();
    if (!hasRoomPicture || !isRoomInMemory || needsDepths != hadDepths || ViewOf(camera) != roomView) return {};
    ScreenArea changes = others;
    // If the world is the same and no part is lacking, nothing is drawn again, and only `others`
    // is sent from the pixels in memory.
    if (drawn[camera.InstanceId()] != world.Version() || !pixelDrawer.HasAllBut(hidden)) {
        view.Find(world, camera, 0, false);
        // Leaves before `drawn` is set, so the camera isn't noted as up to date with a picture
        // that it didn't get.
        if (!PixelDrawer::CanDraw(world, view)) return {};
        drawn[camera.InstanceId()] = world.Version();
        pixelDrawer.Draw(world, view, camera, {LightMap(), world.Room().MapHeight()}, PixelDrawer::Room::Use,
                         needsDepths, hidden);
        ScreenArea stirred = pixelDrawer.Changes();
        for (auto& part : stirred.Parts()) changes.Add(part);
    }
    Send(pixelDrawer.Colors(), pixelDrawer.Depths(), changes.Parts());
    return changes;
}

std::span<const Color32> SolidDrawer::Pixels(const Camera& camera) const {
    if (auto* other = OtherFor(camera)) return other->Pixels(camera);
    // With depths, canvases stand among the things, and the driver draws those.
    if (!hasRoomPicture || !isRoomInMemory || !pixelDrawer.Depths().empty() || ViewOf(camera) != roomView) return {};
    return pixelDrawer.Colors();
}

void SolidDrawer::DrawByProcessor(const Camera& camera, PixelDrawer::Room room, bool needsDepths) {
    pixelDrawer.Draw(world, view, camera, {LightMap(), world.Room().MapHeight()}, room, needsDepths);
    IntRect whole{0, 0, roomView.width, roomView.height};
    Send(pixelDrawer.Colors(), pixelDrawer.Depths(), {&whole, 1});
}

const std::vector<Color32>& SolidDrawer::LightMap() {
    // `exchange` returns the version of the last call, so the map is taken once for each room.
    if (std::exchange(lightVersion, world.RoomVersion()) != world.RoomVersion()) lightMap = world.TakeLightMap();
    return lightMap;
}

void SolidDrawer::SendRoom() {
    if (std::exchange(sentRoom, world.RoomVersion()) == world.RoomVersion()) return;
    auto& tools = SolidTools::Get();
    auto& room = world.Room();
    glBindBuffer(GL_ARRAY_BUFFER, tools.stillPoints);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(room.Points().size() * sizeof(DrawnPoint)),
                 room.Points().data(), GL_STATIC_DRAW);
    glBindTexture(GL_TEXTURE_2D_ARRAY, tools.lightMap);
    LightMap();
    // A room without a light map still gets a texture one row high, as a height of 0 would leave
    // nothing to sample.
    glTexImage3D(GL_TEXTURE_2D_ARRAY, 0, GL_RGBA8, StillRoom::MapSide, std::max(1, room.MapHeight()), 1, 0, GL_RGBA,
                 GL_UNSIGNED_BYTE, lightMap.empty() ? nullptr : lightMap.data());
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    // The card has its copy now. Only drawing by the processor reads this one again, and that
    // happens only with a software driver.
    if (!GraphicsContext::IsSoftware()) lightMap = {};
}

void SolidDrawer::SendView() {
    auto& tools = SolidTools::Get();
    auto send = [](GLenum kind, unsigned buffer, auto& items) {
        glBindBuffer(kind, buffer);
        glBufferData(kind, static_cast<GLsizeiptr>(items.size() * sizeof(items[0])), items.data(), GL_STREAM_DRAW);
    };
    // Comes first because the binding of the index buffer belongs to the vertex array. Otherwise
    // the indices would be tied to whichever layout was bound before.
    glBindVertexArray(tools.movingLayout);
    send(GL_ARRAY_BUFFER, tools.movingPoints, view.Points());
    send(GL_ELEMENT_ARRAY_BUFFER, tools.indices, view.Indices());
}

static void DrawTriangles(size_t first, size_t count) {
    // `first` counts indices, but the call wants bytes: 300 becomes an offset of 1200.
    glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(count), GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(first * sizeof(uint32_t)));
}

void SolidDrawer::DrawBatches(const std::vector<Batch>& batches, const Camera& camera) {
    auto& tools = SolidTools::Get();
    Matrix projection = camera.Projection();
    Vector3 eye = camera.Host().Position(), rim = world.Light().sky * 0.125f;
    for (auto& batch : batches) {
        bool hasPicture = batch.sprite || (batch.look && batch.look->picture);
        auto& program = hasPicture ? tools.pictured : batch.isMapped ? tools.mapped : tools.plain;
        program.program.Use();
        glUniformMatrix4fv(program.projection, 1, GL_FALSE, &projection.m[0][0]);
        glUniform3f(program.eye, eye.x, eye.y, eye.z);
        glUniform3f(program.sky, rim.x, rim.y, rim.z);
        if (hasPicture) {
            // Those of sprites end at their edges, and so come from where the interface has its own.
            StoredPicture picture = batch.sprite ? PictureStore::FindAlone(*batch.sprite->sprite->Content())
                                                 : pictures.Find(batch.look->picture);
            auto& place = picture.place;
            glBindTexture(GL_TEXTURE_2D_ARRAY, picture.texture);
            glUniform1f(program.layer, picture.layer);
            // `look` is read only where there is no sprite, and then `hasPicture` has made sure
            // that it is there.
            glUniform1f(program.ground, batch.sprite || batch.look->isSeeThrough ? 0 : 1);
            glUniform4f(program.frame, place.x, place.y, place.width, place.height);
        } else if (batch.isMapped) {
            glBindTexture(GL_TEXTURE_2D_ARRAY, tools.lightMap);
        }
        glBindVertexArray(batch.isStill ? tools.stillLayout : tools.movingLayout);
        DrawTriangles(batch.first, batch.count);
    }
}

/// Along the sun onto the floor, where they take what the sun gives. Each pixel loses that once, however many triangles
/// cover it.
void SolidDrawer::DrawShadows(const Camera& camera) {
    if (view.Shadows().empty()) return;
    auto& tools = SolidTools::Get();
    auto& shadow = tools.shadow;
    Matrix projection = camera.Projection();
    shadow.program.Use();
    glUniformMatrix4fv(shadow.projection, 1, GL_FALSE, &projection.m[0][0]);
    glBindTexture(GL_TEXTURE_2D_ARRAY, tools.lightMap);
    glBindVertexArray(tools.movingLayout);
    glEnable(GL_STENCIL_TEST);
    // Only pixels whose stencil is 0 pass, and passing raises it, so a second triangle there
    // fails. It isn't cleared between floors, so a pixel darkens once for all of them. The stencil
    // has to be 0 before the first shadow.
    glStencilFunc(GL_EQUAL, 0, 0xff);
    glStencilOp(GL_KEEP, GL_KEEP, GL_INCR);
    // Multiplies what is there by the shader's colour: 200 times 0.5 leaves 100.
    glBlendFunc(GL_ZERO, GL_SRC_COLOR);
    Vector3 sun = world.Light().lamps[0].towards;
    for (auto& [floor, first, count] : view.Shadows()) {
        // The first two are how far the sun's direction runs along x and z for each unit of
        // height: (1, 2, 0) gives 0.5 and 0.
        glUniform3f(shadow.along, sun.x / sun.y, sun.z / sun.y, floor->height);
        glUniform2f(shadow.zero, floor->zero.x, floor->zero.y);
        glUniform2f(shadow.x, floor->x.x, floor->x.y);
        glUniform2f(shadow.z, floor->z.x, floor->z.y);
        glUniform4f(shadow.limits, floor->place.x, floor->place.y, floor->place.Max().x, floor->place.Max().y);
        glUniform3f(shadow.shade, floor->shade.x, floor->shade.y, floor->shade.z);
        DrawTriangles(first, count);
    }
    glDisable(GL_STENCIL_TEST);
}

void SolidDrawer::DrawTouches(const Camera& camera) {
    if (view.Touches().count == 0) return;
    auto& tools = SolidTools::Get();
    Matrix projection = camera.Projection();
    tools.touch.program.Use();
    glUniformMatrix4fv(tools.touch.projection, 1, GL_FALSE, &projection.m[0][0]);
    glBindVertexArray(tools.movingLayout);
    // Set here as well, since `DrawShadows` returns early when there are none. No stencil is used,
    // so touches that overlap darken a pixel more than once.
    glBlendFunc(GL_ZERO, GL_SRC_COLOR);
    DrawTriangles(view.Touches().first, view.Touches().count);
}

/// Draws what stands still into a picture of its own, unless it has that, and copies it to the camera's target.
void SolidDrawer::KeepRoom(const Camera& camera) {
    GLint target;
    glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &target);
    auto [id, version, projection, background, width, height] = roomView;
    if (!std::exchange(hasRoomPicture, true)) {
        if (!roomFrame) {
            glGenFramebuffers(1, &roomFrame);
            glGenRenderbuffers(2, roomBuffers);
        }
        glBindFramebuffer(GL_FRAMEBUFFER, roomFrame);
        auto attach = [&](unsigned buffer, GLenum format, GLenum place) {
            glBindRenderbuffer(GL_RENDERBUFFER, buffer);
            // The storage is made anew with each picture, so it fits the present size of the view.
            glRenderbufferStorage(GL_RENDERBUFFER, format, width, height);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, buffer);
        };
        attach(roomBuffers[0], GL_RGBA8, GL_COLOR_ATTACHMENT0);
        // Copying depths needs the same format on both sides, so the target must have this one
        // too.
        attach(roomBuffers[1], GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL_ATTACHMENT);
        // Multiplied by alpha, as the blending of see-through things expects: a red of 1 with
        // alpha 0.5 is cleared to 0.5.
        glClearColor(background.r * background.a, background.g * background.a, background.b * background.a,
                     background.a);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
        DrawBatches(view.StillBatches(), camera);
    }
    glBindFramebuffer(GL_READ_FRAMEBUFFER, roomFrame);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, static_cast<unsigned>(target));
    // Depth alone would be picked out of the pixels one by one.
    constexpr GLbitfield all = GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT;
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, all, GL_NEAREST);
    glBindFramebuffer(GL_FRAMEBUFFER, static_cast<unsigned>(target));
}

/// Where the target has one sample for each pixel.
void SolidDrawer::SmoothEdges(int width, int height) {
    pixels.resize(static_cast<size_t>(width) * height);
    smooth.resize(pixels.size());
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    softEdges.Smooth(pixels, smooth, width, height);
    IntRect whole{0, 0, width, height};
    // No depths are given, so only colours are copied and the target keeps its own depths.
    Send(smooth, {}, {&whole, 1});
}

/// Parts of the view to the camera's target.
void SolidDrawer::Send(std::span<const Color32> colors, std::span<const uint32_t> depths,
                       std::span<const IntRect> parts) {
    const int width = roomView.width, height = roomView.height;
    GLint target;
    glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &target);
    if (!smoothFrame) {
        glGenFramebuffers(1, &smoothFrame);
        glGenTextures(1, &smoothTexture);
        glGenTextures(1, &depthTexture);
    }
    // Bound for reading only, so the camera's target stays the one that is drawn to.
    glBindFramebuffer(GL_READ_FRAMEBUFFER, smoothFrame);
    // The textures are made again only for a new size; otherwise the parts below overwrite the old
    // content.
    if (std::exchange(smoothSize, {width, height}) != std::pair(width, height)) {
        auto make = [&](unsigned texture, GLint format, GLenum kind, GLenum type, GLenum place) {
            glBindTexture(GL_TEXTURE_2D, texture);
            glTexImage2D(GL_TEXTURE_2D, 0, format, width, height, 0, kind, type, nullptr);
            glFramebufferTexture2D(GL_READ_FRAMEBUFFER, place, GL_TEXTURE_2D, texture, 0);
        };
        make(smoothTexture, GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, GL_COLOR_ATTACHMENT0);
        make(depthTexture, GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL, GL_UNSIGNED_INT_24_8, GL_DEPTH_STENCIL_ATTACHMENT);
    }
    GLbitfield kinds = GL_COLOR_BUFFER_BIT;
    // Depth alone would be picked out of the pixels one by one.
    if (!depths.empty()) kinds |= GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT;
    // The rows of a part lie a whole picture's width apart in memory, not `columns`. This is set
    // back below, since it would skew every later upload.
    glPixelStorei(GL_UNPACK_ROW_LENGTH, width);
    for (auto& [x, y, columns, rows] : parts) {
        // In a picture 100 wide, a part at x 5 and y 2 starts at pixel 205.
        const size_t first = static_cast<size_t>(y) * width + x;
        glBindTexture(GL_TEXTURE_2D, smoothTexture);
        glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, columns, rows, GL_RGBA, GL_UNSIGNED_BYTE, &colors[first]);
        if (!depths.empty()) {
            glBindTexture(GL_TEXTURE_2D, depthTexture);
            glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, columns, rows, GL_DEPTH_STENCIL, GL_UNSIGNED_INT_24_8,
                            &depths[first]);
        }
        glBlitFramebuffer(x, y, x + columns, y + rows, x, y, x + columns, y + rows, kinds, GL_NEAREST);
    }
    glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
    glBindFramebuffer(GL_FRAMEBUFFER, static_cast<unsigned>(target));
}

}
