#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/time/Tween.h"

namespace merivo {

/// A look that elements take on and lose again.
class IUiEffect {
    INTERFACE(IUiEffect)
    virtual void StartEffect() = 0;
    virtual void EndEffect() = 0;
};

/// What begins last ends what runs.
class UiEffect : public Component, public IUiEffect {
    TYPE(UiEffect, Component)
    static void Describe(TypeBuilder<UiEffect>& type);

public:
    float TweenTime() const { return tweenTime; }
    void SetTweenTime(float seconds) { tweenTime = seconds; }
    /// Plays once there and back; then there is nothing to end.
    bool Yoyo() const { return yoyo; }
    void SetYoyo(bool value) { yoyo = value; }

    void KillAll();
    /// In place of those that run.
    void SetEffects(std::vector<Ref<Tween>> tweens);

protected:
    void Destroyed() override { KillAll(); }

    static constexpr float FixedTime = 0.25f; ///< for effects that don't follow `TweenTime`
    bool started = false;

private:
    float tweenTime = FixedTime;
    bool yoyo = false;
    std::vector<Ref<Tween>> effects;
};

/// Changes a property of each target, and brings it back to what it was when the targets were given.
template <class Target, class Property>
class TweenEffect : public UiEffect {
    TYPE(TweenEffect, UiEffect)
    static void Describe(TypeBuilder<TweenEffect>& type) { type.Refers(&TweenEffect::targets); }

public:
    virtual void SetTargets(const std::vector<Ref<Target>>& value) {
        targets = value;
        originalValues.clear();
        for (auto& target : targets) originalValues.push_back(Read(*target));
    }

    void StartEffect() override {
        started |= !Yoyo();
        RunTweenEffect([this](auto& target, auto& original) {
            auto tween = TurnOn(target, original);
            return Yoyo() ? tween->SetLoops(2, LoopType::Yoyo) : tween;
        });
    }
    void EndEffect() override {
        if (std::exchange(started, false)) TurnAllOff();
    }
    /// One tween for each target, from what it was at first.
    template <class Build>
    void RunTweenEffect(Build build) {
        std::vector<Ref<Tween>> tweens;
        for (size_t i = 0; i < targets.size(); i++)
            if (targets[i]) tweens.push_back(build(targets[i], originalValues[i]));
        SetEffects(std::move(tweens));
    }

protected:
    virtual Property Read(const Target& target) const = 0;
    virtual Ref<Tween> TurnOn(const Ref<Target>& target, const Property& original) = 0;
    virtual Ref<Tween> TurnOff(const Ref<Target>& target, const Property& original) = 0;

    void TurnAllOff() {
        RunTweenEffect([this](auto& target, auto& original) { return TurnOff(target, original); });
    }

private:
    std::vector<Ref<Target>> targets;
    std::vector<Property> originalValues;
};

/// Lays an element of its own over the first target, as large as the object of the effect, and changes only that.
class LayerEffect : public UiEffect {
    TYPE(LayerEffect, UiEffect)
    static void Describe(TypeBuilder<LayerEffect>& type);

public:
    virtual void SetTargets(const std::vector<Ref<SceneObject>>& targets);
    void StartEffect() override;
    void EndEffect() override;
    template <class Build>
    void RunLayerEffect(Build build) {
        if (layerObject) SetEffects({build(*layerObject)});
    }

protected:
    void Destroyed() override;

    virtual void SetupEffect(const SceneObject& target, SceneObject& layer) = 0;
    virtual Ref<Tween> TurnOn(SceneObject& layer) = 0;
    virtual Ref<Tween> TurnOff(SceneObject& layer) = 0;

private:
    void Cover(SceneObject& target);

    Ref<SceneObject> layerObject;
};

}
