/*
 * Shows an info card as a portrait page and completes it by itself. OnMinigameSet fills the text,
 * media and audio and, for a card of words alone, spreads the text. BeginShowMinigameInternal then
 * hides the continue button and has CompleteInfo report 100 percent half a second later.
 */
#include "minigames/kinds/info/InfoMinigameElementControl.h"

#include "engine/drawing/Sprite.h"
#include "foundation/execution/Execute.h"
#include "minigames/portrait/pages/MediaPanel.h"
#include "services/content/VersionedResources.h"

namespace merivo::portrait {

void InfoMinigameElementControl::Describe(TypeBuilder<InfoMinigameElementControl>& type) {
    type.Field("mediaPanel", &InfoMinigameElementControl::mediaPanel)
        .Field("textLayoutElement", &InfoMinigameElementControl::textLayoutElement)
        .Property("InfoText", &InfoMinigameElementControl::infoText)
        .Property("ImageAspectRatio", &InfoMinigameElementControl::imageAspectRatio)
        .Refers(&InfoMinigameElementControl::element);
}

void InfoMinigameElementControl::OnMinigameSet() {
    element = MinigameAs<InfoMinigameElement>("InfoMinigameElement created without the correct data");
    if (!element) return;
    auto& info = element->info;
    infoText.Set(this, info.text.Value());
    mediaPanel->SetMediaElement(info);
    InitializeAudio(info.audio);
    if (info.HasImage())
        VersionedSprite::Get(info.image)
            .Then(
                this,
                [this](const Ref<Sprite>& sprite) {
                    // A missing sprite counts as size zero, and the test for the height also
                    // prevents a division by zero. A picture of 1200 by 800 gives 1.5.
                    if (const Vector2 size = sprite ? sprite->GetTexture()->Size() : Vector2(); size.y > 0)
                        imageAspectRatio.Set(this, size.x / size.y);
                },
                [](const std::exception_ptr&) {}); // the media panel tells of it
    // The text may take the whole room when no picture, video or audio needs a part of it.
    if (info.HasImage() || info.HasVideo() || info.HasAudio()) return;
    if (textLayoutElement) SpreadText(textLayoutElement);
    else Console::Warning("No info minigame text layout element assigned", this);
}

void InfoMinigameElementControl::BeginShowMinigameInternal() {
    constexpr double timeToNotice = 0.5;
    HideContinueButton();
    Execute::Delayed(timeToNotice, Bind<&InfoMinigameElementControl::CompleteInfo>(this));
}

void InfoMinigameElementControl::CompleteInfo() { Complete(100); }

}
