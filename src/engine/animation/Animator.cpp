/*
 * Plays animator controllers on bodies. An Animator is the component with the public calls; its
 * Playback, made on first need, holds the parameters, layers and joints. Once a frame PlayAll
 * chooses states, poses the skeleton, moves the object and raises events. After that ReachAll lets
 * handlers ask for looks and grips and bends the posed joints towards them, so it has to follow
 * PlayAll. Parameters and triggers set between frames take effect at the next PlayAll.
 */
#include "engine/animation/Animator.h"

#include "engine/animation/AnimationHandlers.h"
#include "engine/animation/Feet.h"
#include "engine/animation/Skeleton.h"
#include "engine/animation/TurnList.h"
#include "engine/core/PerRun.h"
#include "engine/input/Handlers.h"
#include "engine/log/Console.h"
#include "engine/time/Clock.h"

namespace merivo {

static PerRun<TurnList<Animator>> animators;

/// How long a look or a grip takes to fade when nobody asks for it any more.
constexpr float LetGoTime = 0.3f;

/// Everything that runs while a controller plays.
class Animator::Playback : public Shared {
public:
    Playback(Animator& animator, Ref<AnimatorController> controller);

    // Parameters
    struct Parameter {
        float value = 0;
        unsigned setAs = 0; ///< tells which of several triggers was first; 0 when it isn't set
    };
    Parameter* Find(std::string_view name) {
        int number = controller->FindParameter(name);
        return number >= 0 ? &parameters[number] : nullptr;
    }
    // Counting starts at 1, as 0 stands for a trigger that isn't set. Setting a trigger again
    // moves it behind the others.
    void SetTrigger(Parameter& trigger) { trigger.setAs = ++lastTrigger; }

    std::vector<LayerPlayback> layers;

    void FindBody();
    void Play(float seconds);
    void Reach(float seconds);

    struct Look {
        float weight = 0, body = 0, head = 0, eyes = 0, clamp = 0;
        Vector3 point;
        bool isAsked = false;
    } look;
    struct Grip {
        std::optional<Vector3> position;
        std::optional<Quaternion> rotation;
        float weight = 0;
        bool isAsked = false;
    } grips[2];

private:
    // A negative number means that the controller names no parameter here, and the caller's
    // default counts.
    float Value(int number, float otherwise) const { return number >= 0 ? parameters[number].value : otherwise; }
    float SpeedOf(const AnimatorController::State& state) const;
    void ChooseState(LayerPlayback& layer);
    bool TakeExit(LayerPlayback& layer, const std::vector<AnimatorController::Exit>& exits);
    void CollectEvents(const LayerPlayback::Playing& playing);
    void RaiseEvents();
    void MoveBody();
    void ApplyChanges(const LayerPlayback& layer);
    void LookThere();

    Animator& animator;
    // Has to be declared ahead of the parameters, skeleton and feet: members are initialised in
    // this order, and theirs read it.
    Ref<AnimatorController> controller;
    std::vector<Parameter> parameters;
    unsigned lastTrigger = 0;
    std::vector<float> weights;
    Skeleton skeleton;
    BodyJoints joints;
    Feet feet;
    // Points into the states' own event lists, so the controller has to outlive a frame's events;
    // the reference above sees to that.
    std::vector<const std::string*> events; ///< the methods that are due
};

// The component

void Animator::Describe(TypeBuilder<Animator>& type) {
    type.Field("controller", &Animator::controller)
        .Field("parameters", &Animator::parameters)
        .Method("SetTrigger", &Animator::SetTrigger, {"name"})
        .Method("ResetTrigger", &Animator::ResetTrigger, {"name"});
}

void Animator::Enabled() { animators->Add(this); }
// The playback stays, so states and parameters are still there when the animator is enabled again.
void Animator::Disabled() { animators->Remove(this); }
void Animator::Free() { playback = nullptr; }

/// A body may come after the animator.
void Animator::ChildrenChanged() {
    if (playback.Get()) playback->FindBody();
}

void Animator::SetController(const Ref<AnimatorController>& value) {
    if (controller == value) return;
    controller = value;
    // Parameters set on the old playback go with it. The next Ready starts again from the
    // configured ones.
    playback = nullptr;
}

/// None without a controller.
Animator::Playback* Animator::Ready() const {
    // Builds the playback on first use, even from const getters, hence the const_cast below.
    // Without a controller, or once the animator is no longer alive, nothing new is made.
    if (playback.Get() || !controller || !IsAlive()) return playback.Get();
    auto& self = const_cast<Animator&>(*this);
    self.playback = New<Playback>(self, controller);
    return playback.Get();
}

bool Animator::HasParameter(std::string_view name) const { return controller && controller->FindParameter(name) >= 0; }

void Animator::SetTrigger(std::string_view name) {
    auto* ready = Ready();
    if (auto* trigger = ready ? ready->Find(name) : nullptr) ready->SetTrigger(*trigger);
}

void Animator::ResetTrigger(std::string_view name) {
    auto* ready = Ready();
    if (auto* trigger = ready ? ready->Find(name) : nullptr) trigger->setAs = 0;
}

float Animator::Float(std::string_view name) const {
    auto* ready = Ready();
    auto* parameter = ready ? ready->Find(name) : nullptr;
    return parameter ? parameter->value : 0;
}

void Animator::SetFloat(std::string_view name, float value) {
    auto* ready = Ready();
    // NaN and infinity are dropped here. The damped overload starts from the stored value, so a
    // NaN once stored would stay in its results.
    auto* parameter = ready && std::isfinite(value) ? ready->Find(name) : nullptr;
    if (parameter) parameter->value = value;
}

void Animator::SetFloat(std::string_view name, float value, float damping, float deltaTime) {
    // Exponential, so the result doesn't depend on how the time is cut into frames. With damping
    // and deltaTime both 0.1 the share is 1 - 1/e, about 0.63: from 0 towards 1 the value gets to
    // 0.63. Without damping it jumps.
    float share = damping > 0 ? 1 - std::exp(-deltaTime / damping) : 1, now = Float(name);
    SetFloat(name, now + (value - now) * share);
}

void Animator::Play(std::string_view state, int layer, float start) {
    auto* ready = Ready();
    // With AnyLayer the first layer that has the state plays it. Without a playback the loop
    // doesn't run, and the warning follows.
    for (size_t i = 0; ready && i < ready->layers.size(); i++) {
        int found = ready->layers[i].Layer().Find(state);
        if (found >= 0 && (layer == AnyLayer || layer == static_cast<int>(i)))
            return ready->layers[i].Play(found, start);
    }
    Console::Warning(ToText() + " has no state \"" + std::string(state) + "\".", this);
}

static const LayerPlayback* At(const std::vector<LayerPlayback>& layers, int layer) {
    return layer >= 0 && layer < static_cast<int>(layers.size()) ? &layers[layer] : nullptr;
}

const AnimatorController::State* Animator::CurrentState(int layer) const {
    auto* ready = Ready();
    auto* shown = ready ? At(ready->layers, layer) : nullptr;
    if (!shown || shown->All().empty()) return nullptr;
    // During a blend the last entry is the state coming in, so the one before it counts as
    // current. With idle and walk blending, this gives idle and NextState gives walk; after the
    // blend this gives walk.
    return shown->All()[shown->All().size() - (shown->IsBlending() ? 2 : 1)].state;
}

const AnimatorController::State* Animator::NextState(int layer) const {
    auto* ready = Ready();
    auto* shown = ready ? At(ready->layers, layer) : nullptr;
    return shown && shown->IsBlending() ? shown->Newest()->state : nullptr;
}

void Animator::SetLookAt(float weight, float body, float head, float eyes, float clamp) {
    // Keeps the point, which SetLookAtPoint sets apart from this. The final true holds until the
    // next Reach, so a lasting look has to be asked for each frame.
    if (auto* ready = Ready())
        ready->look = {Clamp01(weight), body, head, eyes, Clamp01(clamp), ready->look.point, true};
}

void Animator::SetLookAtPoint(Vector3 point) {
    if (auto* ready = Ready()) ready->look.point = point;
}

void Animator::SetHand(Hand hand, std::optional<Vector3> position, std::optional<Quaternion> rotation, float weight) {
    if (auto* ready = Ready()) ready->grips[static_cast<int>(hand)] = {position, rotation, Clamp01(weight), true};
}

void Animator::PlayAll() {
    float seconds = Clock::DeltaTime();
    animators->Each([&](Animator& animator) {
        Ref<Playback> playback = animator.Ready(); // an event may put another in its place
        if (playback.Get()) playback->Play(seconds);
    });
}

void Animator::ReachAll() {
    float seconds = Clock::DeltaTime();
    animators->Each([&](Animator& animator) {
        // The handlers come first, so that their wishes are there for Reach. They may also disable
        // the animator, hence the check after them.
        Handlers::Tell<IInverseKinematics>(&animator.Host(), &IInverseKinematics::OnInverseKinematics);
        if (animator.playback.Get() && animator.IsActiveAndEnabled()) animator.playback->Reach(seconds);
    });
}

// What it plays

Animator::Playback::Playback(Animator& animator, Ref<AnimatorController> given)
    : animator(animator),
      controller(std::move(given)),
      parameters(controller->Parameters().size()),
      skeleton(animator.Host(), controller),
      joints(animator.Host()),
      feet(animator.Host(), *controller) {
    for (auto& layer : controller->layers) layers.emplace_back(layer);
    weights.resize(layers.size());
    events.reserve(8);
    for (auto& [name, value] : animator.parameters) {
        if (auto* parameter = Find(name)) {
            parameter->value = value;
            // A start value other than 0 also sets the parameter as a trigger, so a state that
            // waits for it can be entered in the first frame.
            if (value != 0) SetTrigger(*parameter);
        } else
            Console::Warning(animator.ToText() + " starts with \"" + name + "\", which its controller lacks.",
                             &animator);
    }
}

void Animator::Playback::FindBody() {
    // Once a skeleton is found, later changes among the children leave it alone. The three parts
    // are replaced together, as they are built from the same host.
    if (!skeleton.IsEmpty()) return;
    skeleton = Skeleton(animator.Host(), controller);
    joints = BodyJoints(animator.Host());
    feet = Feet(animator.Host(), *controller);
}

void Animator::Playback::Play(float seconds) {
    for (auto& layer : layers) ChooseState(layer);
    // Cleared after all layers have chosen, so one trigger can serve several layers. One that no
    // state took is lost as well. Triggers set by the events below count for the next frame.
    for (auto& parameter : parameters) parameter.setAs = 0;
    for (size_t i = 0; i < layers.size(); i++) {
        auto& layer = layers[i];
        layer.Advance(seconds, [this](auto& state) { return SpeedOf(state); });
        // The parameter scales the layer's own weight: 0.8 with a parameter of 0.5 gives 0.4. A
        // layer without one keeps its weight.
        weights[i] = layer.Layer().weight * Clamp01(Value(layer.Layer().weightNumber, 1));
        for (auto& playing : layer.All()) CollectEvents(playing);
    }
    skeleton.Pose(layers, weights);
    for (auto& layer : layers) Console::Guard(&animator, [&] { ApplyChanges(layer); });
    MoveBody();
    // Comes last, since the methods called may destroy the object or change the controller.
    RaiseEvents();
}

float Animator::Playback::SpeedOf(const AnimatorController::State& state) const {
    if (state.paceNumber < 0 || state.clipPace <= 0) return state.speed;
    float size = std::max(skeleton.StepSize(), 1e-3f);
    // Fits the clip to the pace asked for: with a parameter of 3, a clipPace of 1.5 and a step
    // size of 1, the clip plays at twice the state's speed; a step size of 0.5 makes it four
    // times. The lower bound above keeps the divisor from becoming zero.
    return state.speed * parameters[state.paceNumber].value / (state.clipPace * size);
}

void Animator::Playback::ChooseState(LayerPlayback& layer) {
    auto* newest = layer.Newest();
    if (!newest) return;
    auto& states = layer.Layer().states;
    const AnimatorController::State* called = nullptr;
    unsigned first = ~0u;
    // The lowest setAs wins, which is the trigger set first: of 5 and 7 it is 5. If two states
    // share a trigger, the strict comparison keeps the earlier one in the list.
    for (auto& state : states)
        if (unsigned setAs = state.triggerNumber >= 0 ? parameters[state.triggerNumber].setAs : 0;
            setAs && setAs < first)
            first = setAs, called = &state;
    // What goes on and on needn't begin again.
    if (called && (called != newest->state || !called->startsAgain))
        return layer.Enter(static_cast<int>(called - states.data()), called->fade);

    // The state's own exits go before those of the layer. The follow-up state below gets its turn
    // when neither applies.
    if (TakeExit(layer, newest->state->exits) || TakeExit(layer, layer.Layer().exits)) return;
    if (int next = newest->state->nextState; next >= 0) {
        // The fade takes up at most half the clip. It is counted in real seconds but compared in
        // clip time, hence the speed: with length 2, fade 0.5 and speed 2 the next state enters at
        // 1, and the remaining 1 lasts just 0.5 s.
        float fade = std::min(states[next].fade, newest->state->length / 2);
        float speed = std::max(SpeedOf(*newest->state), 1e-3f);
        if (newest->time >= newest->state->length - fade * speed) layer.Enter(next, fade);
    }
}

bool Animator::Playback::TakeExit(LayerPlayback& layer, const std::vector<AnimatorController::Exit>& exits) {
    for (auto& exit : exits) {
        float value = Value(exit.number, 0);
        // Both bounds are exclusive: with above 0.1 and below 5, a value of 0.1 doesn't leave. The
        // first fitting exit in the list is taken.
        if (exit.state < 0 || !(value > exit.above && value < exit.below)) continue;
        // Without this a state whose exit leads to itself would begin again each frame while the
        // value fits.
        if (&layer.Layer().states[exit.state] == layer.Newest()->state) continue;
        layer.Enter(exit.state, exit.fade);
        return true;
    }
    return false;
}

void Animator::Playback::CollectEvents(const LayerPlayback::Playing& playing) {
    for (auto& event : playing.state->events) {
        int times;
        // An event at the end of the clip is due once for each completed round, and once more when
        // the state ends in this frame.
        if (event.time >= playing.state->length) times = playing.rounds + playing.endsNow;
        else if (playing.rounds == 0) times = event.time >= playing.before && event.time < playing.time;
        else times = playing.rounds - 1 + (event.time >= playing.before) + (event.time < playing.time);
        for (int i = 0; i < times; i++) events.push_back(&event.method);
    }
}

/// They may do anything, such as destroy the object.
void Animator::Playback::RaiseEvents() {
    Ref<SceneObject> host = &animator.Host();
    // Tests the host again before each event, as the one before may have destroyed it.
    for (size_t i = 0; i < events.size() && host; i++) {
        const std::string& method = *events[i];
        Ref<Shared> target;
        const Method* found = nullptr;
        auto search = [&](Shared* part) {
            if (!found && (found = part->GetType().FindMethod(method, 0))) target = part;
        };
        // Components are asked in their order and the object itself after them; the first with a
        // method of that name gets the call.
        for (auto& component : host->Components()) search(component.Get());
        search(host.Get());
        if (!found) {
            Console::Error(animator.ToText() + " calls \"" + method + "\", which nothing on its object has.",
                           &animator);
            continue;
        }
        Console::Guard(&animator, [&] { found->call(*target, {}); });
    }
    events.clear();
}

void Animator::Playback::MoveBody() {
    if (layers.empty()) return;
    auto& host = animator.Host();
    // The first layer alone moves the object. The deltas are stored ahead of the handlers, which
    // read them.
    auto step = skeleton.RootStep(layers.front());
    animator.deltaPosition = step.way;
    animator.deltaRotation = Quaternion::About({0, 1, 0}, step.turn);
    if (Handlers::Has<IRootMotion>(host)) {
        Handlers::Tell<IRootMotion>(&host, &IRootMotion::OnRootMotion);
        return;
    }
    if (step.way != Vector3()) host.SetPosition(host.Position() + step.way);
    if (step.turn != 0) host.SetLocalRotation(host.LocalRotation() * animator.deltaRotation);
}

void Animator::Playback::ApplyChanges(const LayerPlayback& layer) {
    auto* playing = layer.Newest();
    // In the frame in which the state ends, the curve still gives its last value. From then on the
    // property is left to others.
    if (!playing || (playing->hasEnded && !playing->endsNow)) return;
    for (auto& change : playing->state->changes) {
        Ref<SceneObject> object =
            change.object.empty() ? Ref<SceneObject>(&animator.Host()) : animator.Host().Find(change.object);
        if (!object) continue;
        // A single number drives the property. For a Vector3 it fills the three axes, so 1.2
        // becomes (1.2, 1.2, 1.2).
        float value = change.curve(playing->time);
        auto set = [&](Shared& part) {
            auto* property = part.GetType().FindProperty(change.property);
            if (!property || !property->set) return false;
            if (&property->type() == &TypeOf<float>()) property->set(part, value);
            else if (&property->type() == &TypeOf<Vector3>()) property->set(part, Vector3(value, value, value));
            else return false;
            return true;
        };
        // The object itself goes first; otherwise the first component with a settable property of
        // a fitting type takes the value.
        if (set(*object)) continue;
        for (auto& component : object->Components())
            if (set(*component)) break;
    }
}

// Looking and reaching

void Animator::Playback::Reach(float seconds) {
    if (!layers.empty()) feet.Step(layers.front(), seconds);
    auto letGo = [&](auto& wish) {
        // A wish not renewed since the last frame fades by seconds / LetGoTime: at 0.03 s a frame
        // it loses 0.1, so a full weight is gone after about ten frames.
        if (!wish.isAsked) wish.weight = std::max(0.0f, wish.weight - seconds / LetGoTime);
        wish.isAsked = false;
    };
    letGo(look);
    // The look goes before the hands, because turning the spine and chest carries the arms along.
    if (look.weight > 0) LookThere();
    for (int i = 0; i < 2; i++) {
        auto& grip = grips[i];
        auto& arm = joints.arms[i];
        letGo(grip);
        if (grip.weight <= 0 || !arm.IsComplete()) continue;
        for (auto* joint : {&arm.upper, &arm.lower, &arm.end}) joint->Begin();
        // Taken before the arm is bent, since bending changes where the hand faces. The blend
        // below therefore starts from the rotation of the clip.
        Quaternion rotation = arm.end.Facing();
        if (grip.position) merivo::Reach(arm, *grip.position, grip.weight);
        if (grip.rotation) arm.end.SetFacing(Slerp(rotation, *grip.rotation, grip.weight));
        for (auto* joint : {&arm.upper, &arm.lower, &arm.end}) joint->End();
    }
}

void Animator::Playback::LookThere() {
    Quaternion body = animator.Host().Rotation();
    // A clamp of 0 allows 180 degrees, 0.5 allows 90, and 1 keeps the look straight ahead of the
    // body.
    float most = (1 - look.clamp) * 180;
    // From where the joint looks to the share of the way that it takes.
    auto turn = [&](Joint& joint, float share) {
        if (!joint || share <= 0) return;
        joint.Begin();
        // Measured from the head where there is one, so that the spine and chest aim along the
        // same line as the head.
        Vector3 from = (joints.head ? joints.head : joint).Position();
        LookAngles now = LookAngles::Of(body.Inverse() * (joint.Facing() * Vector3{0, 0, 1}));
        LookAngles wanted = LookAngles::Of(body.Inverse() * (look.point - from)).Within(most, most, most);
        // Goes a part of the way from the present direction: from 10 to 50 degrees with share 0.5
        // and full weight, the way is 20 and the joint ends at 30.
        LookAngles way = (wanted - now) * (Clamp01(share) * look.weight);
        // The angles are relative to the body, so the change is made in its space and brought back
        // to the world's: undo the present direction, then apply the new one.
        joint.Turn(body * (now + way).Rotation() * now.Rotation().Inverse() * body.Inverse());
        joint.End();
    };
    // From the spine upwards, so that a joint further up starts from what the lower ones have
    // already turned and makes up the rest.
    turn(joints.spine, look.body * 0.5f);
    turn(joints.chest, look.body);
    turn(joints.neck, look.head * 0.4f);
    turn(joints.head, look.head);
    for (auto& eye : joints.eyes) {
        if (!eye || !joints.head || look.eyes <= 0) continue;
        eye.Begin();
        Quaternion head = joints.head.Facing();
        LookAngles wanted = LookAngles::Of(head.Inverse() * (look.point - eye.Position()));
        // Eyes are set relative to the head as it faces after its turn. Their angles count from
        // straight ahead, so a smaller share brings them nearer to that and not to the pose of the
        // clip.
        eye.SetFacing(head * (ForEyes(wanted) * (Clamp01(look.eyes) * look.weight)).Rotation());
        eye.End();
    }
}

}
