/*
 * Plays the opening of the app as a chain of promises: a video if there is one, then the custom
 * splashes one after the other, then the event that all is done. The next scene can load
 * meanwhile; it is held back until the chain is through and the background has turned black. A
 * video that fails or is late is left out by the `Catch`, so the rest of the chain still runs.
 * `Created` finds the parts that `Started` relies on.
 */
#include "startup/SplashScreen.h"

#include "engine/core/PerRun.h"
#include "engine/scene/SceneLoading.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/RawImage.h"
#include "engine/video/VideoPlayer.h"
#include "foundation/execution/Execute.h"
#include "foundation/execution/PromiseAdapters.h"
#include "ui/components/GraphicTweens.h"
#include "world/scenes/NextScene.h"

namespace merivo {

// The fade takes the last second of the video: one of 6 seconds starts to fade at 5.
static constexpr float VideoFadeTime = 1;
/// A video that isn't ready by then is left out.
static constexpr double PatienceWithVideo = 5;

static PerRun<Event<>> onSplashScreenComplete;

IEngineEvent<>& SplashScreen::OnSplashScreenComplete() { return *onSplashScreenComplete; }

void SplashDefinition::Describe(TypeBuilder<SplashDefinition>& type) {
    type.Field("displayTime", &SplashDefinition::displayTime)
        .Field("scaleTo", &SplashDefinition::scaleTo)
        .Field("sprite", &SplashDefinition::sprite)
        .Field("backgroundColor", &SplashDefinition::backgroundColor)
        .Field("startSize", &SplashDefinition::startSize);
}

void SplashScreen::Describe(TypeBuilder<SplashScreen>& type) {
    type.Needs<UiRect>()
        .Field("loadNextSceneOnComplete", &SplashScreen::loadNextSceneOnComplete)
        .Field("showQuorlanLogo", &SplashScreen::showQuorlanLogo)
        .Field("customSplashes", &SplashScreen::customSplashes)
        .Refers(&SplashScreen::background)
        .Refers(&SplashScreen::loadNextSceneOperation)
        .Refers(&SplashScreen::videoPlayer)
        .Refers(&SplashScreen::videoPlayerCanvasGroup);
}

void SplashScreen::Created() {
    background = Host().GetOrAddComponent<Image>();
    background->SetCatchesRays(false);
    videoPlayer = Host().FindBelow<VideoPlayer>(Inactive::Include);
    // The group gives the video an alpha to fade.
    if (videoPlayer) videoPlayerCanvasGroup = videoPlayer->Host().GetOrAddComponent<CanvasGroup>();
}

void SplashScreen::Started() {
    if (videoPlayer) {
        Vector2 size = Host().Rect()->Rect().Size();
        auto picture = New<RenderTexture>(size.x, size.y);
        // The player draws into this texture and the `RawImage` beside it shows the same one, in
        // the size of this object's rectangle.
        videoPlayer->SetTarget(picture);
        if (auto image = videoPlayer->GetComponent<RawImage>()) image->SetTexture(picture);
    }
    // Started before the splashes, so that loading uses their time.
    if (loadNextSceneOnComplete) StartLoadingNextScene();
    PlayQuorlanSplash().Then(this, [this] { return PlayCustomSplashes(); }).Then(this, [this] {
        onSplashScreenComplete->Invoke();
        if (loadNextSceneOperation.Get()) ActivateNextScene();
    });
}

void SplashScreen::StartLoadingNextScene() {
    loadNextSceneOperation = LoadNextScene();
    loadNextSceneOperation->SetHeld(true);
}

Promise<> SplashScreen::PlayQuorlanSplash() {
    background->SetColor(Color::Black());
    if (videoPlayer) videoPlayer->Host().SetActive(showQuorlanLogo);
    if (!showQuorlanLogo || !videoPlayer) return Promise<>::Resolved();

    Promise<> ready;
    // Three things can settle `ready`: the prepared video, its error, or the timer, and the first
    // counts. Both listeners are there before `Prepare`, so a quick answer isn't missed.
    videoPlayer->Prepared().AddOneTimeListener([ready] { ready.Resolve(); });
    videoPlayer->Error().AddOneTimeListener(
        [ready](const std::string& reason) { ready.Reject(InvalidOperationException(reason)); });
    Execute::Delayed(PatienceWithVideo, [ready] { ready.Reject(InvalidOperationException("It takes too long.")); });
    videoPlayer->Prepare();
    return ready
        .Then(this,
              [this] {
                  videoPlayer->Play();
                  // A video shorter than the fade gives no negative wait: 0.4 seconds minus 1
                  // becomes 0.
                  return Execute::Promise::Wait(std::max(0.0, videoPlayer->Length() - VideoFadeTime));
              })
        .Then(this, [this] { return AsPromise(TweenAlpha(videoPlayerCanvasGroup, 0, VideoFadeTime)); })
        .Catch(this, [this](const std::exception_ptr& failure) {
            Console::Warning("The video of the splash is left out: " + MessageOf(failure), this);
            videoPlayer->Host().SetActive(false);
        });
}

Promise<> SplashScreen::PlayCustomSplashes() {
    // Functions rather than promises, so that a splash begins when its turn comes. By then this
    // component may be gone, hence the test of `self`.
    std::vector<std::function<Promise<>()>> effects;
    for (auto& definition : customSplashes)
        effects.push_back([self = Ref<SplashScreen>(this), definition] {
            return self ? self->PlayCustomSplashEffect(definition) : Promise<>::Resolved();
        });
    return Promises::Sequence(std::move(effects));
}

Promise<> SplashScreen::PlayCustomSplashEffect(const SplashDefinition& definition) {
    auto image = SceneObject::Create("Custom Splash", &Host())->AddComponent<Image>();
    image->SetSprite(definition.sprite);
    image->SetPreservesAspect(true);
    // Invisible until the background has its colour.
    image->SetColor(Color::White().WithAlpha(0));
    image->Rect().SetAnchoredPosition({});
    return TweenBackground(definition.backgroundColor)
        .Then(image,
              [image, definition] {
                  // With a `displayTime` of 2 the picture is there after 0.8 seconds, starts to
                  // fade at 1.5 and is gone at 2, when the scaling ends too. With 1 the fade
                  // already begins at 0.5.
                  auto appearing = TweenAlpha(image, 1, 0.8f);
                  const auto size = static_cast<float>(definition.startSize);
                  image->Rect().SetSizeDelta({size, size});
                  TweenScale(&image->Host(), definition.scaleTo, definition.displayTime)->SetEase(Ease::OutSine);
                  // A short one goes before it is quite there.
                  return Execute::Promise::Wait(std::max(0.0f, definition.displayTime - 0.5f)).Then([appearing] {
                      // Two tweens would otherwise work on one alpha at the same time.
                      appearing->Kill();
                  });
              })
        .Then(image, [image] { return AsPromise(TweenAlpha(image, 0, 0.5f)); })
        .Then(image, [image] { Destroy(&image->Host()); });
}

Promise<> SplashScreen::TweenBackground(Color color) { return AsPromise(TweenColor(background, color, 0.2f)); }

void SplashScreen::ActivateNextScene() {
    TweenBackground(Color::Black()).Then(this, [this] { loadNextSceneOperation->SetHeld(false); });
}

}
