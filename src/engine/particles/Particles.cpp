/*
 * Emits, moves and draws particles on a canvas. Play sets the clock `time` to minus the delay and
 * puts the burst into `due`, the number of particles still owed. Each Update moves those that live
 * and drops the old ones, then lets Emit turn `due` into new ones from Make. BuildMesh makes a
 * quad of each, and Update marks the vertices dirty while there are any, so that they are built
 * anew.
 */
#include "engine/particles/Particles.h"

#include "engine/drawing/Camera.h"
#include "engine/math/Random.h"
#include "engine/time/Clock.h"
#include "engine/ui/Canvas.h"

namespace merivo {

/// A document can't ask for more than any screen can show.
static constexpr size_t MostParticles = 2000;

void EmitterShape::Describe(TypeBuilder<EmitterShape>& type) {
    type.Field("kind", &EmitterShape::kind)
        .Field("angle", &EmitterShape::angle)
        .Field("radius", &EmitterShape::radius)
        .Field("scale", &EmitterShape::scale);
}

void Spread::Describe(TypeBuilder<Spread>& type) { type.Field("min", &Spread::min).Field("max", &Spread::max); }

// A `max` at or below `min` counts as no spread: {5, 0} gives 5.
float Spread::Draw() const { return min < max ? Random::Range(min, max) : min; }

void Particles::Describe(TypeBuilder<Particles>& type) {
    type.Field("sprite", &Particles::sprite)
        .Field("shape", &Particles::shape)
        .Field("startColor", &Particles::startColor)
        .Field("colors", &Particles::colors)
        .Field("sizes", &Particles::sizes)
        .Field("lifetime", &Particles::lifetime)
        .Field("speed", &Particles::speed)
        .Field("size", &Particles::size)
        .Field("spin", &Particles::spin)
        .Field("gravity", &Particles::gravity)
        .Field("drag", &Particles::drag)
        .Field("delay", &Particles::delay)
        .Field("burst", &Particles::burst)
        .Field("rate", &Particles::rate)
        .Field("duration", &Particles::duration)
        .Field("loop", &Particles::loops)
        .Field("playAtStart", &Particles::playsAtStart)
        .Field("destroyAtEnd", &Particles::destroysItself)
        .Method("Play", &Particles::Play)
        .Method("Stop", &Particles::Stop)
        .Method("Clear", &Particles::Clear);
}

// While it plays, another call changes nothing. After a stop it begins anew with delay and burst,
// and particles that still live stay.
void Particles::Play() {
    if (isPlaying) return;
    isPlaying = hasPlayed = true;
    time = -delay;
    due = static_cast<float>(burst);
}

// Emission goes on, as neither `isPlaying` nor `due` changes.
void Particles::Clear() {
    living.clear();
    SetDirty(Dirty::Vertices);
}

void Particles::Enabled() {
    Graphic::Enabled();
    if (playsAtStart) Play();
}

void Particles::Disabled() {
    isPlaying = false;
    living.clear();
    Graphic::Disabled();
}

Particles::Particle Particles::Make() const {
    auto side = [] { return Random::Range(-0.5f, 0.5f); };
    auto end = [] { return Random::Range(0, 2) ? 0.5f : -0.5f; };
    // Draws points in a cube until one lies within the ball of radius 0.5, whose square is 0.25.
    // With the cube's corners, diagonal ways would come too often, and a point too close to the
    // middle has no exact direction.
    auto direction = [&] {
        Vector3 way;
        do way = {side(), side(), side()};
        while (way.SquaredLength() > 0.25f || way.SquaredLength() < 1e-4f);
        return way.Normalized();
    };

    Vector3 place, way{0, 1, 0};
    switch (shape.kind) {
        case EmitterKind::Point:
            break;
        case EmitterKind::BoxVolume:
            place = {side(), side(), side()};
            break;
        case EmitterKind::BoxSurface:
        case EmitterKind::BoxEdge: {
            // One of the three is at its end, on an edge two are. Of a flat box, the edge is its outline.
            place = {side(), side(), side()};
            float* axes[] = {&place.x, &place.y, &place.z};
            const bool isOutline = shape.kind == EmitterKind::BoxEdge && shape.scale.z == 0;
            // The draw has to leave out its upper end, as 3 would lie beyond `axes`. An outline
            // draws from x and y alone: z is scaled to 0, so pinning it would leave a point inside
            // the face.
            const int first = Random::Range(0, isOutline ? 2 : 3);
            *axes[first] = end();
            // The next axis in turn: after z comes (2 + 1) % 3 = 0, which is x.
            if (shape.kind == EmitterKind::BoxEdge && !isOutline) *axes[(first + 1) % 3] = end();
            break;
        }
        case EmitterKind::Circle: {
            const float angle = Random::Range(0.0f, 2 * Pi);
            way = {std::cos(angle), std::sin(angle), 0};
            place = way * shape.radius;
            break;
        }
        case EmitterKind::Sphere:
            way = direction();
            place = way * shape.radius;
            break;
    }
    // From 180 on, the way is drawn anew for every kind, while the place stays. Below that, only
    // kinds listed before Circle spread, so the order of EmitterKind matters. They turn about z
    // and so stay in the plane of the canvas.
    if (shape.angle >= 180) {
        way = direction();
    } else if (shape.kind < EmitterKind::Circle && shape.angle > 0) {
        way = Quaternion::About({0, 0, 1}, Random::Range(-shape.angle, shape.angle)) * way;
    }

    Particle particle;
    particle.position = place * shape.scale;
    particle.velocity = way * speed.Draw();
    particle.color = startColor;
    // Stays above 0, because BuildMesh divides by it.
    particle.lifetime = std::max(lifetime.Draw(), 0.01f);
    particle.size = size.Draw();
    particle.spin = spin.Draw();
    particle.angle = spin.max != 0 || spin.min != 0 ? Random::Range(0.0f, 360.0f) : 0;
    return particle;
}

// `due` carries fractions from frame to frame: at a rate of 30 and 60 frames a second it grows by
// 0.5, so a particle comes every second frame. While `time` is below 0 the delay runs, and the
// frame that ends it emits nothing yet.
void Particles::Emit(float seconds) {
    if (time < 0) {
        time += seconds;
        return;
    }
    // Without a loop, the last frame counts just up to `duration`: at 0.95 of 1 second, a frame of
    // 0.1 adds for 0.05.
    const float left = loops ? seconds : std::min(seconds, duration - time);
    due += std::max(rate * left, 0.0f);
    for (; due >= 1 && living.size() < MostParticles; due--) living.push_back(Make());
    // What MostParticles held back is dropped, or it would all burst out once there is room.
    due = std::min(due, 1.0f);
    time += seconds;
    if (loops) {
        if (time >= duration && duration > 0) {
            // Keeps what goes beyond the end: 1.05 of 1 becomes 0.05. The new burst comes out in
            // the next frame.
            time = std::fmod(time, duration);
            due += static_cast<float>(burst);
        }
    } else if (time >= duration || rate <= 0) {
        isPlaying = false;
    }
}

void Particles::Update() {
    const float seconds = Clock::DeltaTime();
    // Asked before the old ones go: when the last one dies, the mesh has to be built once more to
    // become empty.
    if (!living.empty()) SetDirty(Dirty::Vertices);
    for (auto& particle : living) {
        particle.age += seconds;
        particle.velocity += gravity * seconds;
        // Dividing keeps the direction however long the frame is: a drag of 10 over 0.2 seconds
        // leaves 1 / 3 of the velocity, where subtracting that share would turn it round.
        particle.velocity = particle.velocity * (1 / (1 + drag * seconds));
        particle.position += particle.velocity * seconds;
        particle.angle += particle.spin * seconds;
    }
    std::erase_if(living, [](auto& particle) { return particle.age >= particle.lifetime; });
    if (isPlaying) Emit(seconds);
    if (!living.empty()) SetDirty(Dirty::Vertices);
    // `hasPlayed` keeps the object until the first Play, and the last particles may finish their
    // flight.
    if (destroysItself && hasPlayed && !isPlaying && living.empty()) Destroy(&Host());
}

Ref<Texture> Particles::GetTexture() const { return sprite.Get() ? sprite->GetTexture() : Texture::White(); }

std::shared_ptr<Picture> Particles::FindPicture() const {
    return sprite.Get() ? sprite->Content() : Texture::White()->Content();
}

void Particles::BuildMesh(MeshBuilder& mesh) {
    // In the world they show their faces to the viewer, wherever the canvas looks.
    Vector3 right{1, 0, 0}, up{0, 1, 0};
    auto canvas = GetCanvas();
    if (auto camera = canvas && canvas->Mode() == CanvasMode::World ? canvas->ViewCamera() : nullptr) {
        // The camera's rotation as seen from the host, since the corners are given in the host's
        // own space.
        Quaternion view = Host().Rotation().Inverse() * camera->Host().Rotation();
        right = view * right;
        up = view * up;
    }
    const auto uvs = (sprite.Get() ? sprite->PartOfTexture() : merivo::Rect{0, 0, 1, 1}).Corners();
    UiVertex corners[4];
    auto add = [&](Vector3 middle, Vector3 x, Vector3 y, Color32 color) {
        const Vector3 places[] = {middle - x - y, middle - x + y, middle + x + y, middle + x - y};
        for (int i = 0; i < 4; i++) {
            corners[i] = {{}, color, uvs[i]};
            corners[i].position = places[i];
        }
        mesh.AddQuad(std::span<const UiVertex, 4>(corners));
    };
    for (auto& particle : living) {
        const float share = particle.age / particle.lifetime, angle = ToRadians(particle.angle);
        const float half = particle.size / 2 * (sizes.keys.empty() ? 1 : sizes(share));
        const Vector3 x = right * std::cos(angle) + up * std::sin(angle),
                      y = up * std::cos(angle) - right * std::sin(angle);
        add(particle.position, x * half, y * half, particle.color * colors(share) * GetColor());
    }
    // A mesh that grows makes the canvas compose everything anew, so there is room for all that can live at once.
    const float most =
        static_cast<float>(burst) * (loops ? 2.0f : 1.0f) + rate * std::max(lifetime.min, lifetime.max) + 1;
    // Fills up with quads of no size. A looping burst of 10, a rate of 20 and lives of up to 2
    // seconds make room for 10 * 2 + 20 * 2 + 1 = 61.
    for (size_t i = living.size(); !living.empty() && i < std::min(static_cast<size_t>(most), MostParticles); i++)
        add({}, {}, {}, {});
}

}
