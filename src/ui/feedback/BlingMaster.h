#pragma once

#include "binding/scene/Highlander.h"
#include "engine/particles/Particles.h"

namespace merivo {

/// A burst of particles that flies on its own until nothing is left of it. Calls can be chained.
class BlingParticle final : public Shared {
    TYPE(BlingParticle, Shared)
    static void Describe(TypeBuilder<BlingParticle>& type);

public:
    /// How the places where particles appear are laid out.
    enum class EmitType { UseFromParticle, BoxEdge, BoxVolume, BoxShell, EllipseEdge, EllipseShell };
    /// Which sides of a rectangle they follow.
    enum class ScaleMethod { Default, HeightBased, WidthBased };

    explicit BlingParticle(Ref<Particles> system) : system(std::move(system)) {}

    const Ref<Particles>& System() const { return system; }
    /// A single one doesn't count.
    bool HasParticles() const { return system && system->Count() > 1; }

    Ref<BlingParticle> SetEmitType(EmitType emitType);
    Ref<BlingParticle> SetPosition(Vector3 position);
    Ref<BlingParticle> SetStartColor(Color startColor);
    Ref<BlingParticle> SetAutoScale(const UiRect& rect, ScaleMethod method = ScaleMethod::Default, float offset = 0);
    Ref<BlingParticle> SetParent(SceneObject* parent, Keep keep = Keep::WorldPlacement, int siblingIndex = -1);
    Ref<BlingParticle> Play();
    Ref<BlingParticle> Stop();
    Ref<BlingParticle> Clear();

    /// Once a frame. True when it is over, and gone.
    bool Tick();
    void Kill();

private:
    Ref<Particles> system;
    bool hasEmittedFirst = false;
};

/// A packaged list of bursts: `{"particleSystems": ["Templates/UI/Sparks"]}`
class ParticleCollectionAsset final : public Object {
    TYPE(ParticleCollectionAsset, Object)
    static void Describe(TypeBuilder<ParticleCollectionAsset>& type);

public:
    const std::vector<Ref<Particles>>& ParticleSystems() const { return particleSystems; }

    bool autoAddToBlingMaster = false;

private:
    std::vector<Ref<Particles>> particleSystems;
};

/// Plays bursts of particles by the names of the objects below it.
class BlingMaster final : public Lowlander<BlingMaster> {
    TYPE(BlingMaster, Lowlander<BlingMaster>)

public:
    using EmitType = BlingParticle::EmitType;
    using ScaleMethod = BlingParticle::ScaleMethod;

    // None, with a warning, when there is no such burst.
    static Ref<BlingParticle> PlayParticle(std::string_view particleName, Vector3 position = {},
                                           bool useMousePos = false, EmitType shape = EmitType::UseFromParticle,
                                           std::optional<Color> startColor = {});
    static Ref<BlingParticle> PlayParticleAndFitToUiRect(std::string_view particleName, const UiRect& rect,
                                                         EmitType shape = EmitType::UseFromParticle,
                                                         ScaleMethod scaleMethod = ScaleMethod::Default,
                                                         float scaleOffset = 0, std::optional<Color> startColor = {});
    /// What flies already flies on.
    static void StopAllParticles();
    static void StopAndClearAllParticles();
    /// Whatever its case.
    static Ref<Particles> GetParticlePrototype(std::string_view identifier);
    /// Again when there are new ones below it.
    static void CollectChildParticles();

protected:
    void OnStart() override { CollectChildParticles(); }
    void Update() override;

private:
    static Ref<BlingParticle> Make(std::string_view particleName, bool isAlwaysReported);
    static Ref<BlingParticle> Begin(const Ref<BlingParticle>& burst, std::optional<Color> startColor);
};

struct BlingExtensions {
    /// Over the element, or with the burst's own shape at its pivot.
    static Ref<BlingParticle> BlingMe(const SceneObject& target, std::string_view particleName,
                                      BlingMaster::EmitType emitType = BlingMaster::EmitType::UseFromParticle,
                                      BlingMaster::ScaleMethod scaleMethod = BlingMaster::ScaleMethod::Default,
                                      bool scaleToRect = true, float scaleOffset = 0);
};

}
