#pragma once

#include "binding/Observable.h"
#include "model/records/MediaElement.h"

namespace merivo {

class Sprite;

namespace portrait {

class VideoController;

/// The picture or the video of a question. A page hands it over when it gets its element, and unloads it at its end.
class MediaPanel final : public ObservableComponent {
    TYPE(MediaPanel, ObservableComponent)
    static void Describe(TypeBuilder<MediaPanel>& type);

public:
    /// Its object is there only while there is something to see.
    void SetMediaElement(const MediaElement& value);
    void Unload();
    /// Nothing of it is heard any more.
    void PauseVideo();
    /// Fetches a video by its name, and plays it.
    void SetVideo(const std::string& videoName);
    /// With its place on the device, or none.
    void OnVideoFound(const std::string& url);
    void SetThumbnail(const Ref<merivo::Sprite>& value);
    void OnVideoPlay();

    const MediaElement& Element() const { return element; }
    void SetElement(const MediaElement& value) { element = value; }
    Ref<merivo::Sprite> Sprite() const { return sprite; }
    bool HasImage() const { return hasImage; }
    bool HasVideo() const { return hasVideo; }
    bool ShowVideoNotFound() const { return showVideoNotFound; }
    bool ShowVideoOverlay() const { return showVideoOverlay; }
    bool ShowPlayButton() const { return showPlayButton; }
    /// The video has begun to play.
    Event<>& OnVideoStarted() { return onVideoStarted; }

protected:
    void Created() override;

private:
    bool leaveVisibleIfNoMedia = false;
    Ref<VideoController> videoController; ///< none where there are only pictures
    MediaElement element;
    SpriteObservable sprite;
    BoolObservable hasVideo, hasImage, showVideoNotFound, showVideoOverlay, showPlayButton;
    Event<> onVideoStarted;
    int loads = 0;
};

}

}
