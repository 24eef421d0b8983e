#pragma once

#include "engine/drawing/Sprite.h"
#include "engine/math/Curve.h"
#include "engine/ui/Graphic.h"

namespace merivo {

/// Boxes send particles upwards; circles and spheres do so outwards.
enum class EmitterKind { Point, BoxEdge, BoxVolume, BoxSurface, Circle, Sphere };

/// Where particles appear. Boxes are one unit wide before they are scaled.
struct EmitterShape {
    EmitterKind kind = EmitterKind::Point;
    float angle = 0; ///< how far their ways spread, in degrees; 180 sends them everywhere
    float radius = 0.5f;
    Vector3 scale{1, 1, 1};
    static void Describe(TypeBuilder<EmitterShape>& type);
};

/// Each particle draws a value of its own.
struct Spread {
    float min = 0, max = 0;
    float Draw() const;
    static void Describe(TypeBuilder<Spread>& type);
};

/// Many small pictures that fly and fade: sparks, confetti, dots. They lie on a canvas, on the screen or in the world,
/// and use its units.
class Particles final : public Graphic {
    TYPE(Particles, Graphic)
    static void Describe(TypeBuilder<Particles>& type);

public:
    void Play();
    /// No new ones come; those that live fly on.
    void Stop() { isPlaying = false; }
    void Clear();
    /// Until no new ones come.
    bool IsPlaying() const { return isPlaying; }
    /// Those that live.
    int Count() const { return static_cast<int>(living.size()); }

    /// Of those that come from now on.
    const Color& StartColor() const { return startColor; }
    void SetStartColor(Color value) { startColor = value; }
    EmitterShape shape;

    Ref<Texture> GetTexture() const override;
    void BuildMesh(MeshBuilder& mesh) override;

protected:
    void Enabled() override;
    void Disabled() override;
    void Update() override;
    std::shared_ptr<Picture> FindPicture() const override;

private:
    struct Particle {
        Vector3 position, velocity;
        Color color;
        float age = 0, lifetime = 1, size = 1, angle = 0, spin = 0;
    };
    Particle Make() const;
    void Emit(float seconds);

    Ref<Sprite> sprite;
    Color startColor = Color::White();
    Gradient colors; ///< over a life, on top of the start colour
    Curve sizes;     ///< over a life, as a factor
    Spread lifetime{1, 1}, speed{100, 100}, size{10, 10}, spin;
    Vector3 gravity;
    float drag = 0;
    float delay = 0; ///< before the first ones come
    int burst = 0;   ///< so many at once, when it begins
    float rate = 0, duration = 1;
    bool loops = false, playsAtStart = true, destroysItself = false;

    std::vector<Particle> living;
    bool isPlaying = false, hasPlayed = false;
    float time = 0, due = 0;
};

}
