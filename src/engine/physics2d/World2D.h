#pragma once

#include "engine/physics2d/Body2D.h"
#include "engine/physics2d/ContactHandler2D.h"

class b2World;

namespace merivo {

/// What the physics library knows of the interface. It counts in metres, 100 units of a canvas each: bodies of a few
/// hundred metres that race along would be more than it can follow.
class World2D {
public:
    static World2D& Get();
    World2D();
    ~World2D();

    // For each body and each shape that an object has.
    void Add(SceneObject& host);
    void Remove(SceneObject& host);

    void Step();
    void Show(float share);

    /// All enabled ones.
    std::vector<Ref<Shape2D>> Shapes() const;

private:
    struct Member;
    struct Listener;
    struct Meeting;

    void Follow(Member& member);
    void FollowShapes(Member& member);

    std::unique_ptr<b2World> world;
    std::unique_ptr<Listener> listener;
    std::vector<std::unique_ptr<Member>> members;
};

}
