#pragma once

#include "engine/drawing/Sprite.h"
#include "engine/math/Curve.h"
#include "engine/ui/Graphic.h"

namespace merivo {

enum class EmitterKind { Point, BoxEdge, BoxVolume, BoxSurface, Circle, Sphere };

/// Where particles appear: a form that is one unit wide before it is scaled.
struct EmitterShape {
    EmitterKind kind = EmitterKind::Point;
    float angle = 0; ///< how far their ways spread from upwards; circles and spheres send them outwards
    float radius = 0.5f;
    Vector3 scale{1, 1, 1};
    static void Describe(TypeBuilder<EmitterShape>& type);
};

/// From one value to another; each particle draws its own.
struct Spread {
    float min = 0, max = 0;
    static void Describe(TypeBuilder<Spread>& type);
};

/// Many small pictures that fly and fade: sparks, confetti, dots. Part of a canvas, on the screen or in the world.
class Particles final : public Graphic {
    TYPE(Particles, Graphic)
    static void Describe(TypeBuilder<Particles>& type);

public:
    void Play();
    /// No new ones come; those that live fly on.
    void Stop();
    void Clear();
    bool IsPlaying() const { return isPlaying; }
    /// Those that live.
    int Count() const { return static_cast<int>(living.size()); }

    const Color& StartColor() const { return startColor; }
    void SetStartColor(Color value) { startColor = value; }
    EmitterShape shape;

    Ref<Texture> GetTexture() const override;
    void BuildMesh(MeshBuilder& mesh) override;

protected:
    void Enabled() override;
    void Update() override;

private:
    struct Particle {
        Vector3 position, velocity;
        Color color;
        float age = 0, lifetime = 1, size = 1, angle = 0, spin = 0;
    };
    void Emit(int count);
    Particle Make() const;

    Ref<Sprite> sprite;
    Color startColor = Color::White();
    Gradient colors; ///< over the life, on top of the start colour
    Curve sizes;     ///< over the life
    Spread lifetime{1, 1}, speed{100, 100}, size{10, 10}, spin;
    Vector3 gravity;
    float drag = 0;
    int burst = 0; ///< at once, when it begins
    float rate = 0, duration = 1;
    bool loops = false, playsAtStart = true, destroysItself = false;

    std::vector<Particle> living;
    bool isPlaying = false;
    float time = 0, due = 0;
};

}
