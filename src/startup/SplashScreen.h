#pragma once

#include "engine/promises/Promise.h"
#include "engine/scene/Component.h"

namespace merivo {

class CanvasGroup;
class Image;
class SceneLoading;
class Sprite;
class VideoPlayer;

/// A picture that the app begins with.
struct SplashDefinition {
    static void Describe(TypeBuilder<SplashDefinition>& type);

    float displayTime = 5; ///< seconds
    float scaleTo = 1.1f;
    Ref<Sprite> sprite;
    Color backgroundColor = Color::Black();
    int startSize = 300;
};

/// The first thing to be seen: the maker's video and then some pictures, while the next scene is loaded.
class SplashScreen final : public Component {
    TYPE(SplashScreen, Component)
    static void Describe(TypeBuilder<SplashScreen>& type);

public:
    /// Everything was shown, and the next scene comes now.
    static IEngineEvent<>& OnSplashScreenComplete();

protected:
    void Created() override;
    void Started() override;

private:
    void StartLoadingNextScene();
    Promise<> PlayQuorlanSplash();
    Promise<> PlayCustomSplashes();
    Promise<> PlayCustomSplashEffect(const SplashDefinition& definition);
    Promise<> TweenBackground(Color color);
    void ActivateNextScene();

    bool loadNextSceneOnComplete = false, showQuorlanLogo = true;
    std::vector<SplashDefinition> customSplashes;
    Ref<Image> background;
    Ref<SceneLoading> loadNextSceneOperation;
    Ref<VideoPlayer> videoPlayer;
    Ref<CanvasGroup> videoPlayerCanvasGroup;
};

}
