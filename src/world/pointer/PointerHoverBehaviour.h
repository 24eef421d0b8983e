#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"
#include "world/pointer/PointerEvents.h"

namespace merivo {

/// Base of the effects that last while a pointer rests on their object. A drag holds them back.
class PointerHoverBase : public Component,
                         public IPointerEnter,
                         public IPointerExit,
                         public IBeginDrag,
                         public IEndDrag {
    TYPE(PointerHoverBase, Component)
public:
    // Of the last two exits, in pixels of the screen.
    Vector3 CurrentPointerExitPosition() const { return currentPointerExitPosition; }
    Vector3 PreviousPointerExitPosition() const { return previousPointerExitPosition; }

    void OnPointerEnter(PointerData& data) override;
    void OnPointerExit(PointerData& data) override;
    void OnBeginDrag(PointerData&) override { isDragging = true; }
    void OnEndDrag(PointerData& data) override;

protected:
    /// Listens to a component beside it that knows better when somebody may hover, if there is one. Effects that always
    /// follow the pointer itself replace it.
    virtual void OnAwake();
    virtual void OnStart() {}
    /// The data is none when something else than a pointer has ended or begun it.
    virtual void OnHoverStart(const Ref<PointerData>& data) = 0;
    virtual void OnHoverEnd(const Ref<PointerData>& data) = 0;
    virtual bool HasTarget() const = 0;

    void Created() final;
    void Started() final { OnStart(); }
    void Disabled() override;

private:
    void CheckRequirements() const;
    template <class T>
    void CheckRayCaster() const;
    void Enter(const Ref<PointerData>& data);
    void Exit(const Ref<PointerData>& data);

    bool hasProvider = false, isDragging = false, isPointerInside = false;
    Vector3 currentPointerExitPosition, previousPointerExitPosition;
};

/// One that acts on a component of class T: the one that scenes name, or that of its own object.
template <class T>
class PointerHoverBehaviour : public PointerHoverBase {
    TYPE(PointerHoverBehaviour, PointerHoverBase)
public:
    static void Describe(TypeBuilder<PointerHoverBehaviour>& type) {
        type.Field("target", &PointerHoverBehaviour::target);
    }
    Ref<T> Target() const {
        if (target) return target;
        if constexpr (std::is_same_v<T, SceneObject>) return &Host();
        else return GetComponent<T>();
    }

protected:
    bool HasTarget() const override { return static_cast<bool>(Target()); }

private:
    Ref<T> target;
};

}
