/*
 * Plays particle bursts by name. The systems below the master serve as prototypes: Make copies one
 * under the master, the caller sets its shape, place and colour, and Begin plays it and enters it
 * in the running list. Update polls that list and destroys each burst once its particles are gone.
 * Both lists are static and shared by all masters, so a burst can outlive the master that started
 * it.
 */
#include "ui/feedback/BlingMaster.h"

#include "engine/core/PerRun.h"
#include "engine/input/Input.h"
#include "engine/ui/UiRect.h"
#include "foundation/extensions/Enums.h"
#include "foundation/extensions/Sequences.h"
#include "foundation/extensions/Strings.h"

namespace merivo {

// Of all masters: one that takes over from that of another scene also plays and ends the bursts of that one.
static PerRun<std::vector<Ref<Particles>>> particlePrototypes;
static PerRun<std::vector<Ref<BlingParticle>>> runningBlingParticles;

void BlingParticle::Describe(TypeBuilder<BlingParticle>& type) { type.Refers(&BlingParticle::system); }

Ref<BlingParticle> BlingParticle::SetEmitType(EmitType emitType) {
    auto& shape = system->shape;
    // A radius of 0.5 makes the ellipse one unit across, so the scale that SetAutoScale writes
    // acts as its full width and height.
    auto setEllipse = [&](EmitterKind kind) {
        shape.kind = kind;
        shape.angle = 1;
        shape.radius = 0.5f;
    };
    switch (emitType) {
        case EmitType::UseFromParticle:
            break;
        case EmitType::BoxEdge:
            shape.kind = EmitterKind::BoxEdge;
            break;
        case EmitType::BoxVolume:
            shape.kind = EmitterKind::BoxVolume;
            break;
        case EmitType::BoxShell:
            shape.kind = EmitterKind::BoxSurface;
            break;
        case EmitType::EllipseEdge:
            setEllipse(EmitterKind::Circle);
            break;
        case EmitType::EllipseShell:
            setEllipse(EmitterKind::Sphere);
            break;
        default:
            ThrowUnknown("emitType", emitType);
    }
    return this;
}

Ref<BlingParticle> BlingParticle::SetAutoScale(const UiRect& rect, ScaleMethod method, float offset) {
    Vector2 size = rect.Size();
    switch (method) {
        case ScaleMethod::Default:
            break;
        case ScaleMethod::HeightBased:
            size.x = size.y;
            break;
        case ScaleMethod::WidthBased:
            size.y = size.x;
            break;
        default:
            ThrowUnknown("scaleMethod", method);
    }
    // The offset is added once to each full side, not to both ends. A rect of 200 by 80 with
    // HeightBased and an offset of 10 gives 90 by 90, with Default 210 by 90.
    system->shape.scale = {size.x + offset, size.y + offset, 0};
    return this;
}

// The comma operator runs the call and then yields this, which allows chaining. These setters use
// system unchecked, so whoever holds an older burst has to test System() first, as
// StopAllParticles does.
Ref<BlingParticle> BlingParticle::SetPosition(Vector3 position) { return system->Host().SetPosition(position), this; }
Ref<BlingParticle> BlingParticle::SetStartColor(Color startColor) { return system->SetStartColor(startColor), this; }
Ref<BlingParticle> BlingParticle::Play() { return system->Play(), this; }
Ref<BlingParticle> BlingParticle::Stop() { return system->Stop(), this; }
Ref<BlingParticle> BlingParticle::Clear() { return system->Clear(), this; }

Ref<BlingParticle> BlingParticle::SetParent(SceneObject* parent, Keep keep, int siblingIndex) {
    // The parent comes first, because the sibling index counts among the children of the new
    // parent. A negative index leaves the place as SetParent made it.
    system->Host().SetParent(parent, keep);
    if (siblingIndex >= 0) system->Host().SetSiblingIndex(siblingIndex);
    return this;
}

// True means that the burst can leave the running list.
bool BlingParticle::Tick() {
    if (!system) return true;
    // A fresh burst has no particles yet and would be killed at once without this memory. Polls
    // that see none, some, none return false, false and then true.
    hasEmittedFirst |= HasParticles();
    if (!hasEmittedFirst || HasParticles()) return false;
    Kill();
    return true;
}

void BlingParticle::Kill() {
    // Takes the whole copied object away, not just its particle system.
    if (system) Destroy(Ref(&system->Host()));
}

void ParticleCollectionAsset::Describe(TypeBuilder<ParticleCollectionAsset>& type) {
    type.Field("AutoAddToBlingMaster", &ParticleCollectionAsset::autoAddToBlingMaster)
        .Field("registrations", &ParticleCollectionAsset::particleSystems) // in older lists
        .Field("particleSystems", &ParticleCollectionAsset::particleSystems);
}

void BlingMaster::CollectChildParticles() {
    *particlePrototypes = Living(*particlePrototypes);
    // Running copies hang below the master too, so the search finds them as well. Without the
    // second test a copy would be stopped, cleared and registered as a prototype in the middle of
    // its burst.
    auto isKnown = [](const Ref<Particles>& found) {
        return std::ranges::count(*particlePrototypes, found) > 0 ||
               std::ranges::any_of(*runningBlingParticles, [&](auto& burst) {
                   return burst->System() && found->Host().IsBelow(burst->System()->Host());
               });
    };
    for (auto& prototype : Self()->Host().FindAllBelow<Particles>(Inactive::Include)) {
        if (isKnown(prototype)) continue;
        particlePrototypes->push_back(prototype);
        // Prototypes are left active but silent, with neutral scale and rotation, so that copies
        // start from the same state and need only Play.
        prototype->Stop();
        prototype->Clear();
        prototype->Host().SetActive(true);
        prototype->Host().SetLocalScale({1, 1, 1});
        prototype->Host().SetLocalRotation({});
    }
}

Ref<Particles> BlingMaster::GetParticlePrototype(std::string_view identifier) {
    auto master = Self();
    // Looks for children only while no living prototype is known. Systems added later need another
    // CollectChildParticles before they can be found by name.
    if (Living(*particlePrototypes).empty()) CollectChildParticles(); // somebody asks before it has started
    // Upper and lower case don't matter, and of several prototypes with the same name the one
    // collected first is used. Entries whose object has been destroyed are skipped.
    for (auto& prototype : *particlePrototypes)
        if (prototype && EqualsIgnoringCase(prototype->Name(), identifier)) return prototype;
    if (Allow(master->DebugFilter(), DebugLevel::Warning))
        Console::Warning(Log::Message(master, "Particle " + std::string(identifier) + " not found"), master);
    return {};
}

Ref<BlingParticle> BlingMaster::Make(std::string_view particleName, bool isAlwaysReported) {
    auto master = Self();
    if (auto prototype = GetParticlePrototype(particleName))
        return New<BlingParticle>(Instantiate(prototype, &master->Host()));
    // PlayParticle asks for this report whatever the filter says, while PlayParticleAndFitToUiRect
    // leaves it to the filter.
    if (isAlwaysReported || Allow(master->DebugFilter(), DebugLevel::Warning))
        Console::Warning(Log::Message(master, "Particle " + std::string(particleName) +
                                                  "not found. Named particle should be a child of the BlingMaster's "
                                                  "transform"),
                         master);
    return {};
}

Ref<BlingParticle> BlingMaster::Begin(const Ref<BlingParticle>& burst, std::optional<Color> startColor) {
    // The colour goes in before Play because a start colour applies to particles as they are
    // emitted.
    if (startColor) burst->SetStartColor(*startColor);
    burst->Play();
    // Only listed bursts are polled by Update, so one that is played without this entry would not
    // be cleaned up.
    runningBlingParticles->push_back(burst);
    return burst;
}

Ref<BlingParticle> BlingMaster::PlayParticle(std::string_view particleName, Vector3 position, bool useMousePos,
                                             EmitType shape, std::optional<Color> startColor) {
    auto burst = Make(particleName, true);
    if (!burst) return {};
    burst->SetEmitType(shape)->SetPosition(useMousePos ? Vector3(Input::PointerPosition()) : position);
    return Begin(burst, startColor);
}

Ref<BlingParticle> BlingMaster::PlayParticleAndFitToUiRect(std::string_view particleName, const UiRect& rect,
                                                           EmitType shape, ScaleMethod scaleMethod, float scaleOffset,
                                                           std::optional<Color> startColor) {
    auto burst = Make(particleName, false);
    if (!burst) return {};
    burst->SetEmitType(shape)->SetPosition(rect.Host().Position())->SetAutoScale(rect, scaleMethod, scaleOffset);
    return Begin(burst, startColor);
}

void BlingMaster::StopAllParticles() {
    // The entries stay in the list: particles already in the air live out their time, and Tick
    // removes the burst after the last one.
    for (auto& burst : *runningBlingParticles)
        if (burst->System()) burst->Stop();
}

void BlingMaster::StopAndClearAllParticles() {
    for (auto& burst : *runningBlingParticles)
        if (burst->System()) burst->Stop()->Clear();
}

void BlingMaster::Update() {
    // Tick changes the burst and may destroy its object. That works as a predicate here because
    // erase_if calls it exactly once for each element.
    std::erase_if(*runningBlingParticles, [](auto& burst) { return burst->Tick(); });
}

Ref<BlingParticle> BlingExtensions::BlingMe(const SceneObject& target, std::string_view particleName,
                                            BlingMaster::EmitType emitType, BlingMaster::ScaleMethod scaleMethod,
                                            bool scaleToRect, float scaleOffset) {
    // Fitting needs a rect, so a target without one gets its burst at its position instead.
    if (!scaleToRect || !target.Rect()) return BlingMaster::PlayParticle(particleName, target.Position());
    return BlingMaster::PlayParticleAndFitToUiRect(particleName, *target.Rect(), emitType, scaleMethod, scaleOffset);
}

}
