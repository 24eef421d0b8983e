#pragma once

#include "engine/scene/SceneObject.h"
#include "flow/engine/nodes/EngineMethodNode.h"

namespace merivo {

/// A place with a name, where people appear or walk to. The name is that of its object when it was created; case
/// doesn't matter. Of two with one name the later one counts.
class Location final : public FlowObject {
    TYPE(Location, FlowObject)
    static void Describe(TypeBuilder<Location>& type);

public:
    /// Without a name the default one, which is made if there is none; else none when nobody has the name.
    static Ref<Location> Resolve(std::string_view name);
    /// Throws when nobody has the name.
    static Ref<Location> Get(std::string_view name);
    static Ref<Location> Default();
    static void SetDefault(const Ref<Location>& value);
    /// Its object, for those who take any place; none for none.
    static Ref<SceneObject> PlaceOf(const Ref<Location>& location) { return location ? &location->Host() : nullptr; }

    const std::string& Name() const override { return name; }
    Vector3 Position() const { return Host().Position(); }
    Quaternion Rotation() const { return Host().Rotation(); }

protected:
    void Created() override;
    void Destroyed() override;

private:
    bool registerAsDefault = false;
    std::string name;
};

}
