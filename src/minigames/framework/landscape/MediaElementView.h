#pragma once

#include "binding/CustomChangeHandlers.h"
#include "binding/Observable.h"
#include "engine/promises/Promise.h"
#include "model/records/MediaElement.h"

namespace merivo {

/// Shows a text and a picture of the content. What they look like is up to the bindings of its properties.
class MediaElementView : public ObservableComponent {
    TYPE(MediaElementView, ObservableComponent)
    static void Describe(TypeBuilder<MediaElementView>& type);

public:
    using OptionalMedia = std::optional<merivo::MediaElement>;

    /// Resolved when everything is there to be seen. None takes the text and the picture away, and leaves what the view
    /// tells of the element before.
    Promise<> PopulateWith(const OptionalMedia& element);
    void Populate(OptionalMedia element) { PopulateWith(element); }
    Promise<> WhenReady();

    const OptionalMedia& MediaElement() const { return mediaElement; }
    std::string MediaHeader() const { return mediaHeader; }
    void SetMediaHeader(std::string value) { mediaHeader.Set(this, std::move(value), "MediaHeader"); }
    std::string MediaText() const { return mediaText; }
    void SetMediaText(std::string value) { mediaText.Set(this, std::move(value), "MediaText"); }
    Ref<Sprite> ImageSprite() const { return imageSprite; }
    /// None stands for the default picture.
    void SetImageSprite(const Ref<Sprite>& sprite);
    /// Width divided by height.
    float VisualContentAspectRatio() const { return aspectRatio; }
    void SetVisualContentAspectRatio(float value) { aspectRatio.Set(this, value, "VisualContentAspectRatio"); }
    bool HasImage() const { return hasImage; }
    void SetHasImage(bool value) { hasImage.Set(this, value, "HasImage"); }
    bool HasVideo() const { return hasVideo; }
    void SetHasVideo(bool value) { hasVideo.Set(this, value, "HasVideo"); }
    bool HasAudio() const { return hasAudio; }
    void SetHasAudio(bool value) { hasAudio.Set(this, value, "HasAudio"); }
    bool HasVisualContent() const { return HasImage() || HasVideo() || HasAudio(); }
    bool IsLoadingVisualContent() const { return isLoadingVisualContent; }
    /// The view is ready while it loads nothing.
    void SetIsLoadingVisualContent(bool value);

private:
    void SetMediaElement(merivo::MediaElement element) { PopulateWith(element); }
    void OnSpriteLoaded(const Ref<Sprite>& sprite);

    OptionalMedia mediaElement;
    Ref<Sprite> defaultImageSprite;
    StringObservable mediaHeader, mediaText;
    SpriteObservable imageSprite;
    FloatObservable aspectRatio{1};
    BoolObservable hasAudio{false, DependentProperties{"HasVisualContent"}};
    BoolObservable hasVideo{false, DependentProperties{"HasVisualContent"}};
    BoolObservable hasImage{false, DependentProperties{"HasVisualContent"}};
    BoolObservable isLoadingVisualContent;
    bool isReady = false;
    int populations = 0;
};

using MediaElementEvent = Event<std::optional<MediaElement>>;

/// Hands the media of a binding, or that there is none, on to listeners such as the `Populate` of a view.
class MediaElementBindingConverter final : public CustomPropertyChangedEventHandler<std::optional<MediaElement>> {
    TYPE(MediaElementBindingConverter, CustomPropertyChangedEventHandler<std::optional<MediaElement>>)
protected:
    std::optional<MediaElement> Convert(const Value& value) override {
        return value.IsNone() ? std::nullopt : std::optional(value.Get<MediaElement>());
    }
};

}
