#pragma once

#include <typeindex>

#include "app/scenario/tasks/Task.h"
#include "binding/scene/IInitializable.h"
#include "engine/cameras/VirtualCamera.h"
#include "npc/navigation/NavigationNode.h"

namespace merivo {

class SceneRegion;
class SceneSpawnPoint;
class ScenePoint;
class CameraScenePoint;

enum class CharacterType { Customer = 0, Colleague = 1, Manager = 2, Thief = 3, Player = 4 };

/// What regions collect.
class IScenePoint {
    INTERFACE(IScenePoint)
};

/// What the loaded scenes have for a scenario: tasks, places, and objects that flows switch on and off. The parts of
/// the scenes enter themselves.
class SceneContent {
public:
    static void RegisterRegion(const Ref<SceneRegion>& region);
    static void UnregisterRegion(const Ref<SceneRegion>& region);
    static void RegisterTask(const Ref<ITask>& task);
    static void UnregisterTask(const Ref<ITask>& task);
    static void RegisterSceneObject(const Ref<SceneObject>& object);
    static void UnregisterSceneObject(const Ref<SceneObject>& object);

    /// All points of exactly this class in the current regions.
    template <class T>
    static std::vector<Ref<T>> GetAll();
    /// To the letter; without identifiers all of them.
    static std::vector<Ref<ITask>> GetAllTasks(const std::vector<std::string>& identifiers = {});
    template <class T>
    static std::vector<Ref<T>> GetAllTasks(const std::vector<std::string>& identifiers = {}) {
        std::vector<Ref<T>> found;
        for (auto& task : GetAllTasks(identifiers))
            if (auto match = As<T>(task)) found.push_back(match);
        return found;
    }

    // Whatever the case of the name; none when there is no such.
    static Ref<SceneObject> TryGetSceneObject(std::string_view identifier);
    static Ref<ScenePoint> GetScenePoint(std::string_view name);
    static Ref<ScenePoint> TryGetScenePoint(std::string_view name) { return GetScenePoint(name); }
    static Ref<CameraScenePoint> TryGetCameraPoint(std::string_view name);
    static Ref<SceneRegion> TryGetRegion(std::string_view name);
    /// That of the camera point "MapView", which sees the scene from above.
    static Ref<VirtualCamera> MapViewCamera();

    static std::vector<Ref<SceneSpawnPoint>> GetSpawnPoints(CharacterType characterType);
    /// One of them by chance.
    static Ref<SceneSpawnPoint> TryGetSpawnPoint(CharacterType characterType);
    /// One of those with this alias, by chance.
    static Ref<NavigationNode> GetNavNode(std::string_view alias);
    static std::vector<Ref<NavigationNode>> GetNavNodes(std::string_view alias);

    /// From now on only their points are found; without names those of all regions that there are.
    static void SetCurrentRegions(const std::vector<std::string>& names);

private:
    static const std::vector<Ref<SceneRegion>>& CurrentRegions();
};

/// A part of a scene with its points: those below its object that were active when it came.
class SceneRegion final : public Component {
    TYPE(SceneRegion, Component)
    static void Describe(TypeBuilder<SceneRegion>& type);

public:
    /// Its points of exactly this class.
    template <class T>
    std::vector<Ref<T>> GetAll() const {
        std::vector<Ref<T>> found;
        for (auto& point : points)
            if (point && &point->GetType() == &TypeOf<T>()) found.push_back(As<T>(point));
        return found;
    }

protected:
    void Created() override;
    void Destroyed() override { SceneContent::UnregisterRegion(this); }

private:
    std::vector<Ref<Component>> points;
};

template <class T>
std::vector<Ref<T>> SceneContent::GetAll() {
    std::vector<Ref<T>> found;
    for (auto& region : CurrentRegions())
        for (auto& point : region->GetAll<T>()) found.push_back(point);
    return found;
}

/// A place with a name.
class ScenePoint final : public Component, public IScenePoint {
    TYPE(ScenePoint, Component)
    static void Describe(TypeBuilder<ScenePoint>& type) { type.Implements<IScenePoint>(); }
};

/// Where characters come from.
class SceneSpawnPoint final : public Component, public IScenePoint {
    TYPE(SceneSpawnPoint, Component)
    static void Describe(TypeBuilder<SceneSpawnPoint>& type);

public:
    bool HasNpcType(CharacterType characterType) const;

private:
    std::vector<CharacterType> characterTypes{CharacterType::Customer};
};

/// A view of the scene by name.
class CameraScenePoint final : public Component, public IScenePoint {
    TYPE(CameraScenePoint, Component)
    static void Describe(TypeBuilder<CameraScenePoint>& type);

public:
    const Ref<VirtualCamera>& GetCamera() const { return vCam; }
    void Activate();

protected:
    void Created() override;
    void Destroyed() override;

private:
    Ref<VirtualCamera> vCam;
};

/// Lets flows find its object by name, also one that is hidden until they show it.
class RegisteredSceneObject final : public Component, public IInitializable {
    TYPE(RegisteredSceneObject, Component)
    static void Describe(TypeBuilder<RegisteredSceneObject>& type) { type.Implements<IInitializable>(); }

public:
    void Initialize() override { SceneContent::RegisterSceneObject(&Host()); }

protected:
    void Created() override { Initialize(); }
    void Destroyed() override { SceneContent::UnregisterSceneObject(&Host()); }
};

}
