/*
 * Decides what a media element puts on the panel: an image, a video, a plain white sprite or
 * nothing at all. Images and video addresses arrive later through callbacks, and the properties
 * published in Describe carry the result to whoever shows them.
 */
#include "minigames/portrait/toolkit/MediaPanel.h"

#include "engine/drawing/Sprite.h"
#include "foundation/execution/Execute.h"
#include "services/content/VersionedResources.h"

namespace merivo::portrait {

void MediaPanel::Describe(TypeBuilder<MediaPanel>& type) {
    type.Field("leaveVisibleIfNoMedia", &MediaPanel::leaveVisibleIfNoMedia)
        .Field("onVideoStarted", &MediaPanel::onVideoStarted)
        .Property("Sprite", &MediaPanel::sprite)
        .Property("HasVideo", &MediaPanel::hasVideo)
        .Property("HasImage", &MediaPanel::hasImage)
        .Property("ShowVideoNotFound", &MediaPanel::showVideoNotFound)
        .Property("ShowVideoOverlay", &MediaPanel::showVideoOverlay)
        .Property("ShowPlayButton", &MediaPanel::showPlayButton);
}

void MediaPanel::SetMediaElement(const MediaElement& value) {
    element = value;
    // An element with both counts as a video, so its image isn't loaded.
    hasImage.Set(this, element.HasImage() && !element.HasVideo());
    hasVideo.Set(this, element.HasVideo());
    // An earlier element without media may have switched the panel off, and SetVideo waits until
    // it is active.
    Host().SetActive(true);
    // Tells late images from current ones. If a first call holds 1 and a second raises loads to 2,
    // the first image finds 1 != 2 and is dropped.
    const int load = ++loads;
    if (hasImage) {
        sprite.Set(this, nullptr);
        VersionedSprite::Get(element.image)
            .Then(
                this,
                [this, load](const Ref<merivo::Sprite>& found) {
                    if (load == loads) SetThumbnail(found);
                },
                [this, load](const std::exception_ptr&) {
                    // Its place stays, so that nothing moves under the finger.
                    if (load == loads) hasImage.Set(this, false);
                });
    } else if (hasVideo) {
        SetVideo(element.video);
    } else if (leaveVisibleIfNoMedia) {
        sprite.Set(this, New<merivo::Sprite>(Texture::White(), Rect{2, 2, 2, 2}, Vector2{0.5f, 0.5f}, 1.0f));
    } else {
        Host().SetActive(false);
    }
}

void MediaPanel::SetThumbnail(const Ref<merivo::Sprite>& value) { sprite.Set(this, value); }

void MediaPanel::SetVideo(const std::string& videoName) {
    hasVideo.Set(this, true);
    // One that nobody looks at yet isn't fetched.
    Execute::OnCondition([this] { return Host().IsActiveInHierarchy(); }, Bind(this, [this, videoName] {
                             VersionedVideo::Get(videoName).Then(
                                 this, [this](const std::string& url) { OnVideoFound(url); },
                                 [this](const std::exception_ptr&) { OnVideoFound(""); });
                         }));
}

// A failed lookup comes here as an empty url, the same as an empty answer.
void MediaPanel::OnVideoFound(const std::string& url) {
    if (url.empty()) showVideoNotFound.Set(this, true);
}

void MediaPanel::Unload() {
    // Makes the number held by an image still on its way outdated, so that it can't fill the
    // sprite again after it was cleared.
    loads++;
    sprite.Set(this, nullptr);
}

}
