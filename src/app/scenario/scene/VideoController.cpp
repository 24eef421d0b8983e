/*
 * Plays one video at a time on the scene's player and settles the promises of those who wait for
 * it. The static methods reach the instance through a slot that Created fills, and Started links
 * the player to its panel by a texture. Play leads through an optional fade and Prepare to
 * PlayPreparedVideo, which waits for the end and calls Stop, and Stop ends in Close. The flags
 * isPreparing and isShowing tell which promise is still open, and are cleared before it is
 * settled.
 */
#include "app/scenario/scene/VideoController.h"

#include "app/scenario/lifecycle/Hud.h"
#include "app/scenario/lifecycle/ModuleEvent.h"
#include "engine/core/PerRun.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/FitAspectRatio.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/UiRect.h"
#include "engine/video/VideoPlayer.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "gui/Fader.h"
#include "services/content/VersionedResources.h"
#include "ui/components/XuiShowable.h"

namespace merivo {

namespace {

PerRun<Ref<VideoController>> controller;

Promise<> Refuse(const char* reason) { return Promise<>::Rejected(InvalidOperationException(reason)); }
constexpr const char *NoPlayer = "This scene has no video player.",
                     *IsTaken = "Can't play new video while old one is playing.";

}

void VideoController::Describe(TypeBuilder<VideoController>& type) {
    type.Refers(&VideoController::videoPlayer)
        .Refers(&VideoController::videoPlayerPanel)
        .Refers(&VideoController::preparePromise)
        .Refers(&VideoController::playPromise);
}

void VideoController::Created() {
    videoPlayer = Host().GetOrAddComponent<VideoPlayer>();
    videoPlayer->Error().Subscribe(Bind<&VideoController::HandleError>(this));
    EventBus::Subscribe<ModuleEvent::Ended>(Bind<&VideoController::HandleEnd>(this));
    *controller = this;
}

void VideoController::Started() {
    videoPlayerPanel = FindShowable("VideoPlayer");
    if (!videoPlayerPanel) return;
    auto size = videoPlayerPanel->Host().Rect()->Size();
    auto texture = New<RenderTexture>(size.x, size.y);
    videoPlayer->SetTarget(texture);
    // The panel can be hidden at this time, so inactive objects are searched as well.
    if (auto image = videoPlayerPanel->Host().FindBelow<RawImage>(Inactive::Include)) image->SetTexture(texture);
}

void VideoController::Destroyed() {
    // Another controller may have taken the slot since, and must keep it.
    if (*controller == this) *controller = {};
}

bool VideoController::IsPlaying() { return *controller && (*controller)->videoPlayer->IsPlaying(); }
double VideoController::VideoLength() { return *controller ? (*controller)->videoPlayer->Length() : 0; }
double VideoController::VideoTime() { return *controller ? (*controller)->videoPlayer->Time() : 0; }

Promise<> VideoController::Prepare(const std::string& url) {
    auto self = *controller;
    if (!self) return Refuse(NoPlayer);
    auto& player = self->videoPlayer;
    if (self->isPreparing) {
        // A second request for the same video shares the promise under way. One for a different
        // video rejects it and takes over the player.
        if (url == player->Url()) return self->preparePromise;
        std::exchange(self->preparePromise, {})
            .Reject(CancelledException("Another preparation overwrote this one - Terminating."));
    }
    self->isPreparing = true;
    Promise<> prepared = self->preparePromise = {};
    player->EnableAudio(0);
    player->SetUrl(url);
    player->Prepare();
    // Also ends when the player has gone, so that the condition does not wait for ever.
    Execute::OnCondition([player = player] { return !player || player->IsPrepared(); },
                         Bind(self.Get(), [self, prepared] {
                             // Only the latest preparation may clear the flag; an older one that
                             // was overwritten holds a different promise.
                             if (self->preparePromise == prepared) self->isPreparing = false;
                             prepared.Resolve();
                         }));
    return prepared;
}

void VideoController::HandleError(const std::string& reason) {
    // During preparation the caller learns the reason by a rejection. Afterwards the video is just
    // closed, and whoever waits for its end goes on normally.
    if (std::exchange(isPreparing, false)) preparePromise.Reject(InvalidOperationException(reason));
    else Close();
}

Promise<> VideoController::Play(const std::string& url, bool useFades) {
    if (*controller && (*controller)->isShowing) return Refuse(IsTaken); // preparing this one would end the other
    auto covered = useFades ? Fader::FadeOut(FadeDuration) : Promise<>::Resolved();
    return covered.Then([url] { return Prepare(url); }).Then([useFades] { return PlayPreparedVideo(useFades); });
}

Promise<> VideoController::PlayPreparedVideo(bool useFades) {
    auto self = *controller;
    if (!self) return Refuse(NoPlayer);
    if (self->isShowing) return Refuse(IsTaken);
    self->isShowing = true;
    Promise<> over = self->playPromise = {};
    auto& panel = self->videoPlayerPanel;
    auto& player = self->videoPlayer;
    player->Play();
    auto shape = panel ? panel->Host().FindBelow<FitAspectRatio>(Inactive::Include) : nullptr;
    // Before dividing, a height of zero is ruled out. The casts keep the fraction: 1920 by 1080
    // gives about 1.78, where whole numbers would give 1.
    if (shape && player->Height() > 0)
        shape->SetRatio(static_cast<float>(player->Width()) / static_cast<float>(player->Height()));
    // With fades the screen is covered at this point, so the panel can appear at once and the
    // fade-in reveals it.
    if (panel && useFades) panel->ImmediateVisibility(true);
    else if (panel) panel->Show();
    // Short ones are seen, too, before the screen is covered again. Another fade may take over.
    auto seen =
        useFades ? Fader::FadeIn(FadeDuration).Catch<FadeCancelledException>([](auto&) {}) : Promise<>::Resolved();
    // With fades it counts as over when FadeDuration is left, so that the fade-out covers the last
    // moments of the video. Without them it runs until the player stops.
    auto isNearlyOver = [player = player, useFades] {
        return !player || !player->IsPlaying() || (useFades && VideoTimeLeft() <= FadeDuration);
    };
    seen.Then(self, [isNearlyOver] { return Execute::Promise::OnCondition(isNearlyOver); })
        .Then(self, [self, over, useFades] {
            // The video may have been stopped meanwhile, and another started. The flag shows the
            // first case, the differing promise the second; in both, nothing must be stopped here.
            if (self->isShowing && self->playPromise == over) Stop(useFades);
        });
    return over;
}

Promise<> VideoController::Stop(bool useFades) {
    auto self = *controller;
    if (!self) return Promise<>::Resolved();
    auto panel = self->videoPlayerPanel;
    // Close waits until the screen is covered or the panel hidden, so the picture does not vanish
    // in plain sight. A cancelled fade counts as done, or the video would never be closed.
    auto gone = useFades ? Fader::FadeOut(FadeDuration).Catch<FadeCancelledException>([](auto&) {})
                : panel  ? panel->Hide()
                         : Promise<>::Resolved();
    return gone.Then(self, [self] { self->Close(); });
}

void VideoController::Close() {
    if (videoPlayerPanel) videoPlayerPanel->Show(false, Transition::Instant());
    videoPlayer->Stop();
    // The flag makes sure that the promise is resolved once, however often this is called. It is
    // cleared first, so that those who waited can start the next video.
    if (std::exchange(isShowing, false)) playPromise.Resolve();
}

void VideoController::Test(const std::string& resourceId) {
    VersionedVideo::Get(resourceId).Then([](const std::string& url) { return Play(url, false); });
}

void VideoController::HandleEnd() {
    // A preparation is rejected, since its video will not come, while a video on show is closed
    // and its promise resolved.
    if (std::exchange(isPreparing, false)) preparePromise.Reject(CancelledException("The scenario was left."));
    if (isShowing) Close();
}

}
