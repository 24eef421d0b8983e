#pragma once

#include <string>
#include <vector>

#include "engine/core/Ref.h"
#include "engine/types/TypeBuilder.h"

namespace merivo {

/// Something that waits on behalf of an object and ends with it: a routine, a tween, a timer, a handler of a promise.
class Owned : public Shared {
public:
    virtual bool IsOver() const = 0;
    /// The owner is gone. Whoever waits for this must hear of it.
    virtual void End() = 0;
};

class Object;
/// At the end of this step: until then the object counts as a child and is found by searches.
void Destroy(const Ref<Object>& object);
/// Inside the call.
void DestroyNow(const Ref<Object>& object);

/// What the app creates and destroys: scene objects, components, and shared things such as textures and clips.
/// Destroying is a change of state. The memory stays for those who still refer to it, and plain data can be read.
class Object : public Shared {
    TYPE(Object, Shared)
    static void Describe(TypeBuilder<Object>& type);

public:
    Object();

    virtual const std::string& Name() const { return name; }
    virtual void SetName(std::string value) { name = std::move(value); }
    int InstanceId() const { return instanceId; }
    /// "Name (Type)"
    std::string ToText() const override;
    /// For log lines: where it is in its scene, and the document that it came from, if it has them.
    virtual std::string Whereabouts() const { return ToText(); }

    /// Ends `wait` when this object is destroyed, at once when it has been.
    void Own(Ref<Owned> wait);

protected:
    /// Gives back what only a living one needs, such as pixels. Runs once, when the object is destroyed.
    virtual void Free() {}
    /// Not for what the engine itself hands to everybody.
    virtual bool CanBeDestroyed() const { return true; }

    /// What `DestroyNow` does.
    virtual void BeDestroyed() { Die(); }
    /// Everything that comes with the end of an object, but for what scene objects and components add to it.
    void Die();

private:
    friend void DestroyNow(const Ref<Object>&);
    std::string name;
    int instanceId;
    std::vector<Ref<Owned>> owned;
};

/// The engine's part of it.
class Destruction {
public:
    /// Destroys what was asked for since the last time.
    static void Flush();
    /// Once a step: what died in an earlier one lets go of its references to others.
    static void DropOldReferences();
};

}
