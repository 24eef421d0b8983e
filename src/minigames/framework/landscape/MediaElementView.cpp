#include "minigames/framework/landscape/MediaElementView.h"

#include "engine/drawing/Sprite.h"
#include "foundation/execution/Execute.h"
#include "services/content/VersionHandler.h"
#include "services/content/VersionedResources.h"

namespace merivo {

void MediaElementView::Describe(TypeBuilder<MediaElementView>& type) {
    type.Field("defaultImageSprite", &MediaElementView::defaultImageSprite)
        .Property("MediaElement", nullptr, &MediaElementView::SetMediaElement)
        .Property("MediaHeader", &MediaElementView::mediaHeader)
        .Property("MediaText", &MediaElementView::mediaText)
        .Property("ImageSprite", &MediaElementView::ImageSprite, &MediaElementView::SetImageSprite)
        .Refers(&MediaElementView::imageSprite)
        .Property("VisualContentAspectRatio", &MediaElementView::aspectRatio)
        .Property("HasAudio", &MediaElementView::hasAudio)
        .Property("HasVideo", &MediaElementView::hasVideo)
        .Property("HasImage", &MediaElementView::hasImage)
        .Property("HasVisualContent", &MediaElementView::HasVisualContent)
        .Property("IsLoadingVisualContent", &MediaElementView::IsLoadingVisualContent,
                  &MediaElementView::SetIsLoadingVisualContent)
        .Method("Populate", &MediaElementView::Populate, {"element"});
}

Promise<> MediaElementView::PopulateWith(const OptionalMedia& element) {
    if (!element) {
        mediaElement.reset();
        SetImageSprite(nullptr);
        SetMediaText("");
        return Promise<>::Resolved();
    }
    int population = ++populations;
    SetImageSprite(nullptr);
    mediaElement = element;
    SetMediaText(element->text.Value());
    SetHasAudio(element->HasAudio());
    SetHasVideo(element->HasVideo());
    SetHasImage(element->HasImage());
    if (!element->HasImage()) {
        SetIsLoadingVisualContent(false);
        return WhenReady();
    }
    if (VersionHandler::ShouldDownloadResource(element->image)) SetIsLoadingVisualContent(true);
    auto show = [this, population](const Ref<Sprite>& sprite) {
        if (population != populations) return; // it is a picture of the element before
        if (mediaElement) OnSpriteLoaded(sprite);
        else SetIsLoadingVisualContent(false);
    };
    VersionedSprite::Get(element->image).Then(this, show, [show](const std::exception_ptr&) { show(nullptr); });
    return WhenReady();
}

Promise<> MediaElementView::WhenReady() {
    if (isReady) return Promise<>::Resolved();
    return Execute::Promise::OnCondition(Bind(this, [this] { return isReady; }));
}

void MediaElementView::OnSpriteLoaded(const Ref<Sprite>& sprite) {
    if (!sprite) Console::Error("Image null! => " + mediaElement->image, this);
    Console::Log("Image Loaded: " + (sprite ? sprite->ToText() : ""), this);
    SetImageSprite(sprite);
    SetIsLoadingVisualContent(false);
}

void MediaElementView::SetImageSprite(const Ref<Sprite>& sprite) {
    auto& shown = sprite ? sprite : defaultImageSprite;
    // Better none than that of the element before, which would stand for a wrong answer.
    imageSprite.Set(this, shown, "ImageSprite");
    if (!shown) return;
    auto size = shown->GetTexture()->Size();
    if (size.y > 0) SetVisualContentAspectRatio(size.x / size.y);
}

void MediaElementView::SetIsLoadingVisualContent(bool value) {
    isLoadingVisualContent.Set(this, value, "IsLoadingVisualContent");
    isReady = !value;
}

}
