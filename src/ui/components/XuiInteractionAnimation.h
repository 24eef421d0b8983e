#pragma once

#include "ui/components/PointerReaction.h"
#include "ui/components/UiEffect.h"

namespace merivo {

/// Shows an effect while the element is in one of the states that it follows. A press is a short pulse.
class XuiInteractionAnimation : public PointerReaction {
    TYPE(XuiInteractionAnimation, PointerReaction)
    static void Describe(TypeBuilder<XuiInteractionAnimation>& type);

public:
    /// Gives the element the effect, or only other targets when it has that already.
    template <std::derived_from<UiEffect> TEffect, class Targets>
    TEffect& Setup(const Targets& targets) {
        auto own = As<TEffect>(effect);
        if (!own) effect = own = Host().AddComponent<TEffect>();
        own->SetTargets(targets);
        return *own;
    }
    /// For all such parts of the element and below it, or for none.
    template <std::derived_from<UiEffect> TEffect, std::derived_from<Component> TTarget>
    TEffect& Setup(bool findTargetsInChildren) {
        return Setup<TEffect>(findTargetsInChildren ? Host().FindAllBelow<TTarget>(Inactive::Include)
                                                    : std::vector<Ref<TTarget>>());
    }
    void Play(float seconds);
    /// None where no part of the element is called so.
    Ref<SceneObject> GetBackground() const;
    /// Of the objects that were named in place of the element.
    template <class T>
    std::vector<Ref<T>> GetCompnentsFromOverrides() const {
        std::vector<Ref<T>> found;
        for (auto& object : targetOverride)
            if (auto target = object ? object->GetComponent<T>() : Ref<T>()) found.push_back(target);
        return found;
    }

    void Select() override { Hold(isSelected, OnSelect()); }
    void Deselect() override { Release(isSelected, OnSelect()); }
    void Disable() override { Hold(isDisabled, OnDisable()); }
    void Enable() override { Release(isDisabled, OnDisable()); }
    void OnPointerEnter(PointerData&) override {}
    void OnPointerExit(PointerData&) override {}
    void OnPointerUp(PointerData& data) override;

protected:
    /// Effects that measure their targets wait until these have been laid out.
    enum class SetupAt { Creation, Start };
    explicit XuiInteractionAnimation(SetupAt moment) : moment(moment) {}
    virtual void SetupEffect() = 0;

    const Ref<UiEffect>& GetEffect() const { return effect; }
    bool HasOverrides() const { return !targetOverride.empty(); }
    /// Those of the objects that were named for it, else those of the element and all below it.
    template <class T>
    std::vector<Ref<T>> FindTargets() const {
        return HasOverrides() ? GetCompnentsFromOverrides<T>() : Host().FindAllBelow<T>(Inactive::Include);
    }
    /// The element itself where there is no other.
    std::vector<Ref<SceneObject>> TargetsOr(const Ref<SceneObject>& usual) const;

    float tweenTime = 0.2f;
    bool yoyo = false;

private:
    void Created() override;
    void Started() override;
    void Hold(bool& state, bool follows);
    void Release(bool& state, bool follows);
    void EndUnlessHeld();

    const SetupAt moment;
    std::vector<Ref<SceneObject>> targetOverride;
    Ref<UiEffect> effect;                        ///< its own, beside it
    bool isSelected = false, isDisabled = false; ///< as far as it follows these
};

}
