/*
 * Shows the picture or the video of an element and publishes its state through observables.
 * SetMediaElement chooses between picture, video, blank sprite and hiding the object; pictures and
 * video addresses arrive later through promises. The counter loads ties those answers to their
 * request: whoever raises it makes the callbacks that still hold an older number do nothing.
 * Videos go on to the controller, which reports back through OnVideoPlay.
 */
#include "minigames/portrait/pages/MediaPanel.h"

#include "engine/drawing/Sprite.h"
#include "engine/video/VideoPlayer.h"
#include "foundation/execution/Execute.h"
#include "minigames/portrait/video/VideoController.h"
#include "services/content/VersionedResources.h"

namespace merivo::portrait {

void MediaPanel::Describe(TypeBuilder<MediaPanel>& type) {
    type.Field("leaveVisibleIfNoMedia", &MediaPanel::leaveVisibleIfNoMedia)
        .Field("videoController", &MediaPanel::videoController)
        .Field("onVideoStarted", &MediaPanel::onVideoStarted)
        .Property("Sprite", &MediaPanel::sprite)
        .Property("HasVideo", &MediaPanel::hasVideo)
        .Property("HasImage", &MediaPanel::hasImage)
        .Property("ShowVideoNotFound", &MediaPanel::showVideoNotFound)
        .Property("ShowVideoOverlay", &MediaPanel::showVideoOverlay)
        .Property("ShowPlayButton", &MediaPanel::showPlayButton);
}

void MediaPanel::Created() {
    if (videoController) videoController->OnStarted().Subscribe(Bind<&MediaPanel::OnVideoPlay>(this));
}

void MediaPanel::SetMediaElement(const MediaElement& value) {
    element = value;
    // A video wins: an element with both counts as having no image, so Unload treats it as a video
    // too.
    hasImage.Set(this, element.HasImage() && !element.HasVideo());
    hasVideo.Set(this, element.HasVideo());
    Host().SetActive(true);
    // If loads was 3, this request keeps 4. Should another element come before the picture does,
    // loads is 5, and the late picture can't replace the newer one.
    const int load = ++loads;
    if (hasImage) {
        sprite.Set(this, nullptr);
        VersionedSprite::Get(element.image)
            .Then(
                this,
                [this, load](const Ref<merivo::Sprite>& found) {
                    if (load == loads) SetThumbnail(found);
                },
                [](const std::exception_ptr&) {}); // its place stays, so that nothing moves under the finger
    } else if (hasVideo) {
        SetVideo(element.video);
    } else if (leaveVisibleIfNoMedia) {
        sprite.Set(this, New<merivo::Sprite>(Texture::White(), Rect{2, 2, 2, 2}, Vector2{0.5f, 0.5f}, 1.0f));
    } else {
        Host().SetActive(false);
    }
}

void MediaPanel::SetThumbnail(const Ref<merivo::Sprite>& value) {
    sprite.Set(this, value);
    if (videoController) videoController->ShowLoadingWidget(false);
}

void MediaPanel::SetVideo(const std::string& videoName) {
    if (videoController) videoController->ShowLoadingWidget(true);
    // SetVideo can also be called on its own, and without this flag PauseVideo and Unload would
    // pass the controller by.
    hasVideo.Set(this, true);
    // One that nobody looks at yet isn't fetched.
    Execute::OnCondition([this] { return Host().IsActiveInHierarchy(); }, Bind(this, [this, videoName] {
                             const auto found = [this, load = loads](const std::string& url) {
                                 if (load == loads) OnVideoFound(url);
                             };
                             const auto failed = [this, load = loads](const std::exception_ptr&) {
                                 if (load != loads) return;
                                 // A failed fetch takes the same way as an empty address. The
                                 // loading widget has to go as well, since no Load follows that
                                 // could end it.
                                 OnVideoFound("");
                                 if (videoController) videoController->ShowLoadingWidget(false);
                             };
                             VersionedVideo::Get(videoName).Then(this, found, failed);
                         }));
}

void MediaPanel::OnVideoPlay() {
    showVideoNotFound.Set(this, false);
    onVideoStarted.Invoke();
}

void MediaPanel::OnVideoFound(const std::string& url) {
    // Without an address or a controller, the page says that there is no video; OnVideoPlay takes
    // this back once one starts.
    if (!url.empty() && videoController) return videoController->Load(url);
    showVideoNotFound.Set(this, true);
}

void MediaPanel::PauseVideo() {
    loads++; // one that is still on its way doesn't begin
    if (hasVideo && videoController) videoController->Silence();
}

void MediaPanel::Unload() {
    loads++;
    if (hasImage) sprite.Set(this, nullptr);
    if (hasVideo && videoController) videoController->Stop();
}

}
