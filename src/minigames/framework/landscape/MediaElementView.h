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
    std::string MediaText() const { return mediaText; }
    Ref<Sprite> ImageSprite() const { return imageSprite; }
    /// Width divided by height.
    float VisualContentAspectRatio() const { return aspectRatio; }
    bool HasImage() const { return hasImage; }
    bool HasVideo() const { return hasVideo; }
    bool HasAudio() const { return hasAudio; }
    bool HasVisualContent() const { return HasImage() || HasVideo() || HasAudio(); }
    bool IsLoadingVisualContent() const { return isLoadingVisualContent; }
    /// The view is ready while it loads nothing.
    void SetIsLoadingVisualContent(bool value);

private:
    void SetMediaElement(merivo::MediaElement element) { PopulateWith(element); }
    /// None stands for the default picture.
    void SetImageSprite(const Ref<Sprite>& sprite);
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
