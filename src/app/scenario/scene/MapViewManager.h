#pragma once

#include "binding/Observable.h"
#include "binding/scene/Highlander.h"
#include "dialogue/DialogEvents.h"
#include "engine/input/Key.h"

namespace merivo {

class VirtualCamera;

/// Shows the scene from above. A tap on the floor moves the player there, and closes the map.
class MapViewManager final : public Highlander<MapViewManager> {
    TYPE(MapViewManager, Highlander<MapViewManager>)
    static void Describe(TypeBuilder<MapViewManager>& type);

public:
    /// Each run begins without a map.
    static void EnableMapViewSystem(bool enabled) { Instance()->mapSystemEnabled = enabled; }
    void DisableMapViewSystem() { mapSystemEnabled = false; }
    bool CanEnterMapView() const { return canEnterMapView; }
    void SetCanEnterMapView(bool value) { canEnterMapView = value; }

    bool InMapView() const { return inMapView; }
    /// The view is on its way, and nothing else opens or closes the map.
    bool InTransition() const;
    void ToggleOpenMapView();
    void EnterMapView();
    void ExitMapView();
    /// Before something happens to a thing that was tapped on the map: the map closes, and the learner looks at it.
    void ShowFromNear(const SceneObject& thing, Action<> then);
    /// While that happens. The finger was elsewhere on the screen, on the map.
    bool ShowsFromNear() const { return showsFromNear; }
    void ResetManager();

protected:
    void OnAwake() override;
    void OnDestroyed() override;
    void Update() override;

private:
    void EnableFromScene(bool enabled) { EnableMapViewSystem(enabled); }
    /// Only while the player may move, and in scenes with a camera for it.
    bool HasMap() const;
    void Close();
    /// Before people look into the learner's eyes: else they would look up at the ceiling.
    void CloseAtOnce();
    void StartTransition();
    void ReadPointer();
    void MovePlayer(Vector2 pointer);
    void LookAt(const SceneObject& thing);

    BoolObservable inMapView, isOffered;
    std::vector<Key> openMapviewKeys;
    float transitionDuration = 1.2f;
    bool canEnterMapView = false, mapSystemEnabled = false, showsFromNear = false;
    std::string floorTag = "Floor";
    double transitionEnd = 0;
    Ref<VirtualCamera> currentMapView;
    Vector2 screenClickPosition;
};

}
