#pragma once

#include "engine/solid/SolidStage.h"
#include "engine/solid/SpriteRenderer.h"
#include "engine/solid/StillRoom.h"

namespace merivo {

/// All that cameras can see, and which of it stands still.
class SolidWorld {
public:
    /// Of a stage, on which nothing counts as still; else the one that all others share.
    explicit SolidWorld(const SolidStage* stage = nullptr) : stage(stage) {}
    /// Looks at everything that is shown. Called before each picture, and whenever somebody asks for changes.
    void Follow();
    /// Counts the changes of what can be seen.
    unsigned Version() const { return version; }
    /// Counts those of what stands still.
    unsigned StillVersion() const { return stillVersion; }

    /// Whether the light of what stands still must be computed. It takes longer than a frame, so it waits until things
    /// that were moved have come to rest.
    bool IsRoomStale() const { return !stage && isRoomStale; }
    /// A piece of that, after `Follow`, for about so long. What has changed since the last one begins it anew.
    void BuildRoom(double seconds);
    /// While it is stale: things that it lacks have their light all the same, and shadows may come a little later.
    bool CanShowOldRoom() const { return !room.Clusters().empty() && roomLight == light; }
    const StillRoom& Room() const { return room; }
    std::vector<Color32> TakeLightMap() { return room.TakeLightMap(); }
    unsigned RoomVersion() const { return roomVersion; }
    bool IsThere(const StillRoom::Cluster& cluster) const {
        return cluster.solid->rest == Solid::Rest::Still && cluster.solid->shownAt == look;
    }

    struct SeenSprite {
        const Sprite* sprite;
        Color color;
        Matrix place;
        bool operator==(const SeenSprite&) const = default;
    };
    const std::vector<Solid*>& Solids() const { return solids; }
    const std::vector<SeenSprite>& Sprites() const { return sprites; }
    const Illumination& Light() const { return light; }

private:
    bool IsHere(const Component& component) const { return SolidStage::Of(component.Host()) == stage; }
    bool IsInSight(Vector3 center, float radius) const;
    bool HasStirred(const Solid& solid) const;
    void FindWhoStirs();
    bool FollowSolids();
    bool FollowSprites();
    bool FollowPictures();
    static void PrepareMeshes();

    const SolidStage* stage;
    std::vector<Solid*> solids, solidsBefore;
    std::vector<const SceneObject*> stirring; ///< people, as what their meshes hang on
    std::vector<Matrix> eyes, eyesBefore;     ///< of all cameras
    std::vector<SeenSprite> sprites, spritesBefore;
    Illumination light, roomLight;
    unsigned look = 0; ///< counts how often all was looked at
    unsigned version = 1, stillVersion = 1, roomVersion = 1;
    int pictureVersions = 0; ///< of all that are shown on something, added up

    StillRoom room;
    std::vector<std::shared_ptr<void>> kept; ///< so that the room's clusters can ask after their solids
    struct {
        std::shared_ptr<StillRoom::Builder> builder;
        std::vector<std::shared_ptr<void>> solids;
        unsigned changes = 0; ///< of all of them
        Illumination light;
    } next; ///< room
    bool isRoomStale = true, areShadowsWrong = false;
    double lastMove = 0; ///< of something that stood still
};

}
