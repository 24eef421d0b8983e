#pragma once

#include "dialogue/model/DialogNode.h"
#include "dialogue/model/GameActions.h"
#include "model/records/ResourceElement.h"

namespace merivo {

/// Where a camera stands; carried for the scenes.
struct CameraTransformMeta {
    static void Describe(TypeBuilder<CameraTransformMeta>& type);
    Vector3 GetPosition() const { return {xPos, yPos, zPos}; }
    Quaternion GetRotation() const { return Quaternion::Euler({xRot, yRot, zRot}); }

    float xPos = 0, yPos = 0, zPos = 0, xRot = 0, yRot = 0, zRot = 0;
};

struct DialogMeta {
    static void Describe(TypeBuilder<DialogMeta>& type);
    std::vector<Ref<GameActionSetProperty>> GameActionSetProperties() const;
    std::string CharacterPortraitText() const;

    GameActionContainer spawnGameActions;
    std::optional<CameraTransformMeta> cameraTransform;
};

/// A branching conversation between the learner and one or more characters. Nobody changes it once it was loaded, but
/// for its counters.
class Dialog : public ResourceElement {
    TYPE(Dialog, ResourceElement)
    static void Describe(TypeBuilder<Dialog>& type);

public:
    std::vector<std::string> Categories() const;

    /// Each once, a node before what follows it.
    std::vector<Ref<DialogNode>> GetAllNodes() const;
    /// None for a root.
    Ref<DialogNode> GetParent(const DialogNode& node) const;
    enum class Linked { Skip, Include };
    Ref<DialogNode> GetNodeForId(int nodeId, Linked linked = Linked::Skip) const;

    // What the best way through it earns.
    int GetMaxScoreByCategory(std::string_view category) const;
    int GetMaxScoreByScoreId(std::string_view id) const;

    /// Once all dialogues of its document are known: follows the links.
    void Resolve();

    int id = 0;
    std::string name, description;
    std::vector<DialogNPC> npcs;
    std::optional<models::Requirement> requirement;
    std::vector<Ref<DialogNode>> roots;
    DialogMeta meta;
    std::string category;

    int baseWeight = 1, weight = 0; ///< for the choice among several, see `DialogSelector`
    int timesStartedCount = 0;      ///< in this run of the app

private:
    void ResolveLinks();
    int GetMaxScore(const std::function<int(const DialogNode&)>& scoreOf) const;
};

}
