#pragma once

#include "binding/scene/TemplateSingleton.h"
#include "dialogue/DialogEvents.h"
#include "minigames/portrait/actors/BigAssets.h"

namespace merivo {

class Camera;
class EyesAndHead;
class MeshRenderer;
class RawImage;
class RenderTexture;
class UiRect;

namespace portrait {

/// The small stage on which the people of a quiz page talk. A camera there draws them into a picture of the page.
class CompetenceDialogPlayer final : public TemplateSingleton<CompetenceDialogPlayer> {
    TYPE(CompetenceDialogPlayer, TemplateSingleton<CompetenceDialogPlayer>)
    static void Describe(TypeBuilder<CompetenceDialogPlayer>& type);

public:
    static Ref<CompetenceDialogPlayer> Instance() { return Self(); }

    /// Brings everybody, and lets them begin. False when they can't. The container is what the picture is to fill.
    Promise<bool> StartDialog(int dialogId, const Ref<RawImage>& image, const Ref<UiRect>& container,
                              const std::string& backgroundImage, const BigAssets& cachedActors);
    /// Everybody leaves. What the page shows stays as it was.
    Routine CleanUpCharacters();

    /// The folder of the package's own characters.
    static std::string GetModuleName();
    static bool IsActorUniversal(const std::string& actorName);
    static bool NpcUsesUniversalActor(const std::string& npcName);
    Ref<SceneObject> GetLookAt() const;

protected:
    void Initialize() override {}
    void OnAwake() override;
    void OnDestroyed() override;
    void Update() override;

private:
    /// So that the people are as large as they are meant to be in the room, and nothing lies over a face.
    void FitView();
    /// At the place of the container.
    bool IsOneAlone() const;
    Promise<> ShowBackground(const std::string& name);
    Promise<bool> DoStartDialog(const BigAssets& cachedActors);
    /// The actor, ready to take its place; none when nobody can be had.
    Promise<Ref<SceneObject>> FindActor(const std::string& npcName, const BigAssets& cachedActors);
    Promise<> SpawnCharacter(const Ref<SceneObject>& actor, const std::string& npcName);
    void OnDialogNode(const DialogEvent::NodeProcessing& message);
    Ref<Character> FindCharacter(const std::string& npcName) const;

    Ref<SceneObject> characterContainer; ///< who talks alone stands at its place
    Ref<Camera> characterCamera;
    Ref<MeshRenderer> wall;
    std::vector<Ref<SceneObject>> characterSpawnPositions; ///< taken in turn by several

    Ref<RenderTexture> characterRenderTexture;
    float fieldOfView = 0; ///< that the camera has where the screen is wider than high
    Ref<UiRect> room;      ///< that the picture is to fill
    Vector2 fittedSize;    ///< of the room, in pixels
    Vector3 aside;         ///< how far the container was moved
    Ref<Dialog> dialog;    ///< none while nobody is on the stage
    std::vector<Ref<Character>> dialogCharacters;
    /// Of universal actors: others have eyes for the learner alone.
    std::vector<Ref<EyesAndHead>> lookTargetControllers;
    size_t currentPosIndex = 0;
    int performance = 0; ///< counts them, since one can end while its people are still on their way
};

}

}
