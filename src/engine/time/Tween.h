#pragma once

#include <functional>

#include "engine/core/Object.h"
#include "engine/events/Event.h"
#include "engine/math/Color.h"
#include "engine/math/Quaternion.h"
#include "engine/time/Ease.h"

namespace merivo {

enum class LoopType {
    Restart,
    Yoyo,       ///< back and forth
    Incremental ///< each round goes on from where the last one ended
};

/// A change that takes time. It begins at the next turn of the tweens in a step, after its delay, and is killed when it
/// has completed or its target was destroyed. Completion is told before the end.
class Tween : public Owned {
    TYPE(Tween, Owned)
public:
    // Setting up. Each returns the tween, so that calls can be chained.
    Ref<Tween> SetEase(Ease value);
    Ref<Tween> SetEase(Ease value, float amplitude, float period);
    Ref<Tween> SetEase(EaseFunction value);
    Ref<Tween> SetDelay(float seconds);
    /// -1 goes on until it is killed.
    Ref<Tween> SetLoops(int count, LoopType type = LoopType::Restart);
    /// Runs on when the app's time stands still.
    Ref<Tween> SetUnscaled(bool value = true);
    /// False keeps a completed one, to rewind or restart it.
    Ref<Tween> SetAutoKill(bool value);
    Ref<Tween> OnStart(Action<> listener);
    Ref<Tween> OnUpdate(Action<> listener);
    Ref<Tween> OnComplete(Action<> listener);
    Ref<Tween> OnKill(Action<> listener);
    Event<>& Completed() { return completed; }
    Event<>& Killed() { return killed; }

    /// Until it is killed; a completed one that is not kept has been.
    bool IsActive() const { return !isKilled; }
    bool IsPlaying() const { return IsActive() && !isPaused && !isComplete; }
    bool IsComplete() const { return isComplete; }
    /// Seconds since the delay was over, all loops together.
    float Elapsed() const { return elapsed; }
    float Duration() const { return duration; }

    void Pause() { isPaused = true; }
    void Play() { isPaused = false; }
    /// To the start, without the delay, and paused there.
    void Rewind();
    void Restart();
    /// To the end, inside the call, with all that follows from it.
    void Complete();
    /// Inside the call, leaving the value where it is.
    void Kill();

    bool IsOver() const override { return isKilled; }
    void End() override { Kill(); }

protected:
    explicit Tween(float duration) : duration(std::max(0.0f, duration)) {}

    /// Reads what the way begins with.
    virtual void Begin() {}
    /// `time` within the present loop, in seconds; `loop` counts whole ones before it.
    virtual void Apply(float time, int loop) = 0;
    float Eased(float time) const;

    LoopType loopType = LoopType::Restart;
    float duration;

private:
    friend class Tweens;
    friend class TweenSequence;

    void Advance(float seconds);
    /// Puts it at a moment after the delay, for sequences too.
    void GoTo(float seconds);
    float TotalDuration() const;
    void Tell(const Event<>& event);

    Ease ease = Ease::OutQuad;
    EaseFunction easeFunction;
    EaseParameters parameters;
    float delay = 0, waited = 0, elapsed = 0;
    int loops = 1;
    bool isUnscaled = false, isAutoKilled = true, isPaused = false;
    bool hasBegun = false, isComplete = false, isKilled = false, isInSequence = false;
    Ref<Shared> target;
    Event<> started, updated, completed, killed;
};

namespace tweens {

/// Whom a tween belongs to, by whatever the caller has at hand: `this`, `Host()` or a reference.
struct Target {
    Target(std::nullptr_t) {}
    template <class T>
    Target(const Ref<T>& target) : object(target) {}
    template <class T>
        requires std::convertible_to<T*, Shared*>
    Target(T* target) : object(target) {}
    template <class T>
        requires std::convertible_to<T*, Shared*>
    Target(T& target) : object(&target) {}
    Ref<Shared> object;
};

template <class T>
T* PointerTo(const Ref<T>& target) {
    return target.Get();
}
template <class T>
T* PointerTo(T* target) {
    return target;
}
template <class T>
    requires std::is_base_of_v<Shared, T>
T* PointerTo(T& target) {
    return &target;
}

// Beyond the ends too: some eases overshoot.
inline float Between(float from, float to, float share) { return from + (to - from) * share; }
inline int Between(int from, int to, float share) {
    return static_cast<int>(std::lround(from + (static_cast<double>(to) - from) * share));
}
inline Vector2 Between(Vector2 from, Vector2 to, float share) { return from + (to - from) * share; }
inline Vector3 Between(Vector3 from, Vector3 to, float share) { return from + (to - from) * share; }
inline Color Between(Color from, Color to, float share) { return from + (to - from) * share; }
inline Quaternion Between(Quaternion from, Quaternion to, float share) { return Slerp(from, to, share); }
}

/// Carries one value to its end.
template <class T>
class ValueTween final : public Tween {
public:
    ValueTween(std::function<T()> get, std::function<void(T)> set, T end, float duration)
        : Tween(duration), get(std::move(get)), set(std::move(set)), end(end) {}

    /// Puts the value there at once and leads it to where it was.
    Ref<ValueTween> From(T start) {
        end = get();
        set(start);
        return this;
    }
    /// Leads it elsewhere, again from where it began.
    void RestartTo(T newEnd, float newDuration) {
        end = newEnd;
        duration = std::max(0.0f, newDuration);
        Restart();
    }

protected:
    void Begin() override { start = get(); }
    void Apply(float time, int loop) override {
        T value = tweens::Between(start, end, Eased(time));
        if constexpr (!std::is_same_v<T, Quaternion>)
            if (loopType == LoopType::Incremental && loop > 0) value = value + (end - start) * static_cast<float>(loop);
        set(value);
    }

private:
    std::function<T()> get;
    std::function<void(T)> set;
    T start{}, end;
};

/// Tweens one after another, side by side, or at moments of their own. They belong to it from then on.
class TweenSequence final : public Tween {
    TYPE(TweenSequence, Tween)
public:
    TweenSequence() : Tween(0) { SetEase(Ease::Linear); }

    Ref<TweenSequence> Append(const Ref<Tween>& tween) { return Insert(duration, tween); }
    /// Beside the one appended last.
    Ref<TweenSequence> Join(const Ref<Tween>& tween) { return Insert(lastStart, tween); }
    Ref<TweenSequence> Insert(float at, const Ref<Tween>& tween);
    Ref<TweenSequence> AppendInterval(float seconds);
    Ref<TweenSequence> AppendCallback(Action<> callback);

protected:
    void Apply(float time, int loop) override;

private:
    struct Part {
        float start;
        Ref<Tween> tween;
        Action<> callback;
    };
    std::vector<Part> parts;
    float lastStart = 0, lastTime = -1;
    int lastLoop = 0;
};

class Tweens {
public:
    /// For whatever has a way to be read and written. It ends with `target`.
    template <class T>
    static Ref<ValueTween<T>> To(tweens::Target target, std::function<T()> get, std::function<void(T)> set,
                                 std::type_identity_t<T> end, float duration) {
        auto tween = New<ValueTween<T>>(std::move(get), std::move(set), end, duration);
        Add(tween, target.object);
        return tween;
    }
    /// `Tweens::To(Host(), &SceneObject::LocalScale, &SceneObject::SetLocalScale, {1, 1, 1}, 0.3f)`
    template <class C, class G, class Result, class S, class Parameter>
    static auto To(C&& target, Result (G::*get)() const, void (S::*set)(Parameter),
                   std::type_identity_t<std::remove_cvref_t<Result>> end, float duration) {
        using T = std::remove_cvref_t<Result>;
        auto* object = tweens::PointerTo(target); // kept by the tween's reference to its target
        return To<T>(target, std::function<T()>([object, get] { return (object->*get)(); }),
                     std::function<void(T)>([object, set](T value) { (object->*set)(value); }), end, duration);
    }
    static Ref<TweenSequence> Sequence(const tweens::Target& target);

    /// Swings about the present value and comes back to it. `elasticity` from 0 to 1 tells how far it swings the other
    /// way.
    static Ref<Tween> Punch(const tweens::Target& target, std::function<Vector3()> get,
                            std::function<void(Vector3)> set, Vector3 punch, float duration, int vibrato = 10,
                            float elasticity = 1);
    /// The same with a number of swings, however long they take. `vibrato` is about how many there are in a second.
    static Ref<Tween> Swing(const tweens::Target& target, std::function<Vector3()> get,
                            std::function<void(Vector3)> set, Vector3 punch, float duration, int swings,
                            float elasticity = 1);
    /// As a punch, but in changing directions, within `randomness` degrees of the way back.
    static Ref<Tween> Shake(const tweens::Target& target, std::function<Vector3()> get,
                            std::function<void(Vector3)> set, Vector3 strength, float duration, int vibrato = 10,
                            float randomness = 90);

    static void Kill(const tweens::Target& target, bool complete = false);

    /// The engine's call.
    static void Step();

private:
    static void Add(const Ref<Tween>& tween, const Ref<Shared>& target);
};

}
