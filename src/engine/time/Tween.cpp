/*
 * Moves values through time. Tweens::Step gives the listed tweens the frame's seconds; Advance
 * uses up the delay, GoTo turns the elapsed time into a round and a moment within it, and Apply
 * writes the value. A sequence puts its parts at their moments itself through GoTo, so their own
 * pause and clock setting have no say. Listeners run inside these calls and may kill, rewind or
 * begin tweens, which is why flags are set before events are told and checked again after them.
 */
#include "engine/time/Tween.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "engine/math/Random.h"
#include "engine/time/Clock.h"

namespace merivo {

namespace {

PerRun<std::vector<Ref<Tween>>> active;

/// Swings through a row of offsets from where the value was. Each swing has the tween's ease.
class SwingTween final : public Tween {
public:
    SwingTween(std::function<Vector3()> get, std::function<void(Vector3)> set, std::vector<Vector3> offsets,
               float duration)
        : Tween(duration), get(std::move(get)), set(std::move(set)), offsets(std::move(offsets)) {}

protected:
    void Begin() override { start = get(); }
    void Apply(float time, int) override {
        // Each swing takes longer than the one before, as a spring that tires.
        float share = duration > 0 ? time / duration : 1, total = 0, count = static_cast<float>(offsets.size());
        Vector3 from;
        for (size_t i = 0; i < offsets.size(); i++) {
            // The lengths grow evenly and add up to 1: four offsets take 0.1, 0.2, 0.3 and 0.4 of
            // the duration. A share of 0.2 is then halfway through the second swing.
            float length = 2 * static_cast<float>(i + 1) / (count * (count + 1));
            if (share < total + length) {
                float part = (share - total) / length;
                return set(start + tweens::Between(from, offsets[i], Eased(part * duration)));
            }
            total += length;
            from = offsets[i];
        }
        set(start);
    }

private:
    std::function<Vector3()> get;
    std::function<void(Vector3)> set;
    std::vector<Vector3> offsets;
    Vector3 start;
};

}

Ref<Tween> Tween::SetEase(Ease value) {
    ease = value;
    easeFunction = nullptr;
    parameters = {};
    if (value >= Ease::Flash) parameters.amplitude = 1;
    return this;
}

Ref<Tween> Tween::SetEase(Ease value, float amplitude, float period) {
    ease = value;
    easeFunction = nullptr;
    // Presets give the period of an elastic swing in seconds.
    bool isElastic = value >= Ease::InElastic && value <= Ease::InOutElastic;
    // With a duration of 2, a period of 0.5 seconds becomes 0.25. The duration of this moment
    // counts; a later change of it leaves the period as it is.
    parameters = {amplitude, isElastic && duration > 0 ? period / duration : period};
    return this;
}

Ref<Tween> Tween::SetEase(EaseFunction value) { return easeFunction = std::move(value), this; }
Ref<Tween> Tween::SetDelay(float seconds) { return delay = std::max(0.0f, seconds), this; }
Ref<Tween> Tween::SetLoops(int count, LoopType type) {
    loops = count == 0 ? 1 : count;
    loopType = type;
    return this;
}
Ref<Tween> Tween::SetUnscaled(bool value) { return isUnscaled = value, this; }
Ref<Tween> Tween::SetAutoKill(bool value) { return isAutoKilled = value, this; }
Ref<Tween> Tween::OnStart(Action<> listener) { return started.AddListener(std::move(listener)), this; }
Ref<Tween> Tween::OnUpdate(Action<> listener) { return updated.AddListener(std::move(listener)), this; }
Ref<Tween> Tween::OnComplete(Action<> listener) { return completed.AddListener(std::move(listener)), this; }
Ref<Tween> Tween::OnKill(Action<> listener) { return killed.AddListener(std::move(listener)), this; }

float Tween::Eased(float time) const {
    if (duration <= 0) { // at its end, which is where it began for who goes there and back
        // Two yoyo rounds end where they began, so the share is 0; three end at the far side, at
        // 1.
        const bool isBack = loopType == LoopType::Yoyo && loops % 2 == 0;
        return Evaluate(ease, isBack ? 0 : 1, parameters);
    }
    if (easeFunction) return easeFunction(time, duration, parameters.amplitude, parameters.period);
    return Evaluate(ease, time / duration, parameters);
}

float Tween::TotalDuration() const {
    return loops < 0 ? std::numeric_limits<float>::infinity() : duration * static_cast<float>(loops);
}

void Tween::Tell(const Event<>& event) {
    // The guard here keeps a listener's exception from reaching the one in GoTo, which would kill
    // the tween.
    Console::Guard(target, [&] { event.Invoke(); });
}

void Tween::Advance(float seconds) {
    if (!IsPlaying()) return;
    if (waited < delay) {
        waited += seconds;
        if (waited < delay) return;
        // What the step has left after the delay: with a delay of 1, 0.9 waited and a step of
        // 0.25, the tween moves by 0.15.
        seconds = waited - delay;
    }
    Ref<Tween> self = this;
    GoTo(elapsed + seconds);
    // A listener may have completed it, which has told everything already, or killed it.
    if (isKilled || isComplete || elapsed < TotalDuration()) return;
    isComplete = true;
    Tell(completed);
    // Also when a listener has just restarted it; SetAutoKill(false) is what keeps it.
    if (isAutoKilled) Kill();
}

void Tween::GoTo(float seconds) {
    bool isGood = Console::Guard(target, [&] {
        if (!hasBegun) {
            hasBegun = true;
            Begin();
            Tell(started);
        }
        if (isKilled) return;
        elapsed = std::clamp(seconds, 0.0f, TotalDuration());
        int loop = duration > 0 ? static_cast<int>(elapsed / duration) : std::max(0, loops - 1);
        // The very end belongs to the last round: with a duration of 2 and 3 loops, 6 seconds give
        // round 2, counted from 0, at time 2, and not round 3 at time 0.
        if (loops > 0) loop = std::min(loop, loops - 1);
        float time = duration > 0 ? elapsed - static_cast<float>(loop) * duration : 0;
        if (loopType == LoopType::Yoyo && loop % 2 == 1) time = duration - time;
        Apply(time, loop);
        Tell(updated);
    });
    // What Begin or Apply throws could come again in each step, so the tween ends here.
    if (!isGood) Kill();
}

void Tween::Rewind() {
    if (isKilled) return;
    // Read before the flags change. Without it, an update listener that calls Rewind would go
    // through GoTo(0) again and again without end.
    const bool isThere = isPaused && !isComplete && elapsed == 0; // a listener to that very update asks again
    isPaused = true;
    isComplete = false;
    if (hasBegun && !isThere) GoTo(0);
}

void Tween::Restart() {
    Rewind();
    isPaused = false;
}

void Tween::Complete() {
    if (isKilled || isComplete || loops < 0) return;
    Ref<Tween> self = this;
    waited = delay;
    isComplete = true; // before its listeners can ask for the same
    GoTo(TotalDuration());
    // An update listener may have rewound it, and then it hasn't completed.
    if (isKilled || !isComplete) return;
    Tell(completed);
    if (isAutoKilled) Kill();
}

void Tween::Kill() {
    if (std::exchange(isKilled, true)) return;
    Ref<Tween> self = this;
    Tell(killed);
    // Listeners may hold references, as a sequence's do to its parts, or even to the tween itself;
    // clearing them breaks such circles.
    for (auto* event : {&started, &updated, &completed, &killed}) event->Clear();
}

Ref<TweenSequence> TweenSequence::Insert(float at, const Ref<Tween>& tween) {
    if (tween->loops < 0) throw ArgumentException("A tween without end can't be part of a sequence.", "tween");
    tween->isInSequence = true;
    tween->isAutoKilled = false;
    parts.push_back({at, tween, {}});
    // Its target would keep it for as long as it lives.
    OnKill([tween] { tween->Kill(); });
    lastStart = at;
    // Delay and loops are read now, so set them before: a tween at 1 with a delay of 0.5 and two
    // loops of 1 second makes the sequence last at least 3.5.
    duration = std::max(duration, at + tween->delay + tween->TotalDuration());
    return this;
}

Ref<TweenSequence> TweenSequence::AppendInterval(float seconds) {
    lastStart = duration;
    duration += seconds;
    return this;
}

Ref<TweenSequence> TweenSequence::AppendCallback(Action<> callback) {
    lastStart = duration;
    parts.push_back({duration, {}, std::move(callback)});
    return this;
}

void TweenSequence::Apply(float time, int loop) {
    auto goTo = [this](float time, bool isBackwards) {
        auto apply = [&](Part& part) {
            if (isKilled) return; // by a part before this one
            if (!part.tween) {
                // A callback runs when its moment is passed in either direction, but once at a
                // turning point: one at the very end runs on the way forth, and on the way back
                // `lastTime` equals its start and isn't above it. As `lastTime` begins with -1,
                // one at 0 runs too.
                bool isPassed = isBackwards ? time <= part.start && lastTime > part.start
                                            : time >= part.start && lastTime < part.start;
                if (isPassed) part.callback();
                return;
            }
            Tween& tween = *part.tween;
            float own = time - part.start - tween.delay, total = tween.TotalDuration();
            // Before its start and after its end, others may have the same value.
            if (tween.isKilled || (own < 0 && tween.elapsed <= 0) ||
                (tween.hasBegun && own >= total && tween.elapsed >= total && tween.isComplete))
                return;
            // GoTo clamps, so a long step that leaps over the whole part still leaves it at its
            // end.
            tween.GoTo(own);
            bool wasComplete = std::exchange(tween.isComplete, own >= total);
            if (tween.isComplete && !wasComplete) tween.Tell(tween.completed);
        };
        if (isBackwards)
            for (size_t i = parts.size(); i-- > 0;) apply(parts[i]);
        else
            for (size_t i = 0; i < parts.size(); i++) apply(parts[i]);
        lastTime = time;
    };

    const bool turnsRound = loopType == LoopType::Yoyo;
    auto isBackwards = [&](int loop) { return turnsRound && loop % 2 == 1; };
    // Back at the start from a later moment, as after Rewind. A yoyo's last round may also end at
    // 0, but its loop isn't 0.
    const bool isRewound = time <= 0 && loop == 0 && (lastTime > 0 || lastLoop > 0);
    // What the last step has left of the round before.
    if (loop > lastLoop) goTo(isBackwards(lastLoop) ? 0 : duration, isBackwards(lastLoop));
    // With a length of 3, going from 2.9 to 0.1 of the next round first finishes at 3, then sets
    // the begun parts back, then goes to 0.1.
    if (isRewound || (loop != lastLoop && !turnsRound)) {
        // The next round begins where this one did.
        for (auto part = parts.rbegin(); part != parts.rend(); ++part)
            if (part->tween && part->tween->hasBegun) {
                // In reverse, so that of several parts that change the same value the first has
                // the last word.
                part->tween->GoTo(0);
                part->tween->isComplete = false;
            }
        lastTime = -1;
    }
    lastLoop = loop;
    // A rewind runs no callbacks; those at 0 wait for the next step.
    if (!isRewound) goTo(time, isBackwards(loop));
}

Ref<TweenSequence> Tweens::Sequence(const tweens::Target& target) {
    auto sequence = New<TweenSequence>();
    Add(sequence, target.object);
    return sequence;
}

Ref<Tween> Tweens::Punch(const tweens::Target& target, std::function<Vector3()> get, std::function<void(Vector3)> set,
                         Vector3 punch, float duration, int vibrato, float elasticity) {
    const int swings = static_cast<int>(static_cast<float>(vibrato) * duration);
    return Swing(target, std::move(get), std::move(set), punch, duration, swings, elasticity);
}

Ref<Tween> Tweens::Swing(const tweens::Target& target, std::function<Vector3()> get, std::function<void(Vector3)> set,
                         Vector3 punch, float duration, int swings, float elasticity) {
    const int count = std::max(2, swings);
    std::vector<Vector3> offsets;
    for (int i = 0; i < count - 1; i++) {
        float strength = 1 - static_cast<float>(i) / static_cast<float>(count);
        // With 4 swings and an elasticity of 0.5 the factors are 1, -0.375 and 0.5, and the empty
        // offset below leads back to the start.
        offsets.push_back(punch * (i % 2 == 0 ? strength : -strength * Clamp01(elasticity)));
    }
    offsets.push_back({});
    auto tween = New<SwingTween>(std::move(get), std::move(set), std::move(offsets), duration);
    Add(tween, target.object);
    return tween;
}

Ref<Tween> Tweens::Shake(const tweens::Target& target, std::function<Vector3()> get, std::function<void(Vector3)> set,
                         Vector3 strength, float duration, int vibrato, float randomness) {
    int count = std::max(2, static_cast<int>(static_cast<float>(vibrato) * duration));
    float angle = Random::Range(0.0f, 360.0f);
    std::vector<Vector3> offsets;
    for (int i = 0; i < count - 1; i++) {
        float left = 1 - static_cast<float>(i) / static_cast<float>(count);
        // Turns to about the opposite side: from 30 degrees with a randomness of 90, to somewhere
        // between 120 and 300.
        angle += 180 + Random::Range(-randomness, randomness);
        Vector3 direction{std::cos(ToRadians(angle)), std::sin(ToRadians(angle)), Random::Range(-1.0f, 1.0f)};
        offsets.push_back(strength * direction * left);
    }
    offsets.push_back({});
    auto tween = New<SwingTween>(std::move(get), std::move(set), std::move(offsets), duration);
    Add(tween, target.object);
    return tween;
}

void Tweens::Add(const Ref<Tween>& tween, const Ref<Shared>& target) {
    // Its functions would go through an empty pointer in a later step.
    if (!target.Get() && !As<TweenSequence>(tween)) throw NullReferenceException("There is nothing to tween.");
    tween->target = target;
    active->push_back(tween);
    if (auto object = As<Object>(target); object != nullptr) object->Own(tween);
}

void Tweens::Kill(const tweens::Target& target, bool complete) {
    const size_t count = active->size(); // listeners may begin others
    for (size_t i = 0; i < count; i++) {
        if ((*active)[i]->target != target.object) continue;
        Ref<Tween> tween = (*active)[i];
        if (tween->isInSequence || !tween->IsActive()) continue;
        // An endless one ignores Complete and is killed where it stands.
        if (complete) tween->Complete();
        tween->Kill();
    }
}

void Tweens::Step() {
    // Those that begin inside callbacks have their first turn in the next step.
    size_t count = active->size();
    for (size_t i = 0; i < count; i++) {
        Ref<Tween> tween = (*active)[i];
        if (!tween->isInSequence) tween->Advance(tween->isUnscaled ? Clock::UnscaledDeltaTime() : Clock::DeltaTime());
    }
    // Only here do tweens leave the list, so the indexes in the loops above hold while listeners
    // add others.
    std::erase_if(*active, [](auto& tween) { return tween->isKilled || tween->isInSequence; });
}

}
