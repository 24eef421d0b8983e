#pragma once

#include "engine/events/Event.h"
#include "engine/scene/Component.h"

namespace merivo {

/// Lets somebody look: at somebody, at a point, or around as people do. Eyes go first, the head follows, and now and
/// then they blink.
class EyesAndHead final : public Component {
    TYPE(EyesAndHead, Component)
    static void Describe(TypeBuilder<EyesAndHead>& type);

public:
    EyesAndHead();
    ~EyesAndHead() override;

    // From 0 to 1.
    /// How often the gaze finds something new, and how much the head takes part.
    void SetAlertness(float value) { alertness = value; }
    /// How restless the eyes are, and how often they blink.
    void SetNervousness(float value) { nervousness = value; }
    /// How long they hold somebody's gaze.
    void SetConfidence(float value) { confidence = value; }
    /// How often somebody who looks around looks at the player.
    float LookAtPlayerRatio() const { return lookAtPlayerRatio; }
    void SetLookAtPlayerRatio(float value) { lookAtPlayerRatio = value; }

    static constexpr float Forever = -1;
    /// The head follows the eyes after `headLatency` seconds. The look ends with its target.
    void LookAt(const Ref<SceneObject>& target, float seconds = Forever, float headLatency = 0.075f);
    void LookAt(Vector3 point, float seconds = Forever, float headLatency = 0.075f);
    void LookAtPlayer(float seconds = Forever, float headLatency = 0.075f);
    void LookAroundIdly();
    /// Then they look where the body looks.
    void ClearTarget();

    /// What somebody who looks around likes to see.
    void SetPointsOfInterest(std::vector<Ref<SceneObject>> value) { pointsOfInterest = std::move(value); }

    /// Whether eyes and head can reach it without the body.
    bool CanGetIntoView(Vector3 point) const;
    /// What the neck stands on; none without a head.
    Ref<SceneObject> HeadParent() const;
    /// Stands at the height of the eyes.
    Ref<SceneObject> EyeRoot() const;

    /// In every frame after the animators, with or without a target. Faces are moved here.
    IEngineEvent<>& Updated() { return updated; }

    /// Whom they take for the player: the main camera unless somebody else is named.
    static void SetPlayer(const Ref<SceneObject>& value);
    static Ref<SceneObject> Player();

    /// The engine's call, once a frame.
    static void StepAll();

protected:
    void Enabled() override;
    void Disabled() override;
    void ChildrenChanged() override;
    void Free() override;

private:
    class Gaze;
    Gaze* Ready() const;

    float alertness = 0.5f, nervousness = 0.3f, confidence = 0.7f, lookAtPlayerRatio = 0.3f;
    std::vector<Ref<SceneObject>> pointsOfInterest;
    Event<> updated;
    std::unique_ptr<Gaze> gaze; // kept: it goes with its owner
};

}
