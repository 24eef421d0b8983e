/*
 * Shows an info card in the landscape layout and finishes it with 100 percent when its button is
 * pressed. HandleRequest populates the card, listens to the button and returns the promise for the
 * result. In the big image layout SpreadPicture first lays out picture and text invisibly,
 * SetWidth then fits the card to the picture, and ShowContent fades both in. Other layouts skip
 * these three steps.
 */
#include "minigames/kinds/info/InfoPanel.h"

#include "engine/ui/LineLayout.h"
#include "foundation/extensions/Rects.h"
#include "minigames/framework/landscape/CardWidth.h"
#include "model/scoring/ScoreColors.h"
#include "ui/components/GraphicTweens.h"

namespace merivo {

void SelectableInfoAnswer::Reveal() {
    SetIsIndicatorVisible(true);
    SetIndicatorColor(Settings::Get<ScoreColors>().positive);
    PunchScale(&Host(), {-0.05f, -0.05f, -0.05f}, 0.25f, 0, 0.5f);
    SetIndicatorTextColor(Color::White());
}

void InfoPanel::Describe(TypeBuilder<InfoPanel>& type) {
    type.Field("mediaElementView", &InfoPanel::mediaElementView)
        .Field("infoAnswer", &InfoPanel::infoAnswer)
        .Field("frame", &InfoPanel::frame)
        .Field("image", &InfoPanel::image)
        .Field("text", &InfoPanel::text)
        .Method("SetWidth", &InfoPanel::SetWidth, {"aspectRatio"});
}

Promise<Minigamer::Result> InfoPanel::HandleRequest(const Ref<InfoMinigameElement>& element) {
    Populate(element);
    infoAnswer->Initialize();
    // OnAnswerSelected removes this listener again, so that the next request doesn't hear one
    // press twice.
    infoAnswer->OnSelected().Subscribe(Bind<&InfoPanel::OnAnswerSelected>(this));
    Show();
    return resultPromise = Promise<Result>().OwedBy(this);
}

void InfoPanel::OnPopulate(const Ref<InfoMinigameElement>& element) {
    const bool isBig = layout == MinigameLayout::BigImageLayout && frame;
    if (isBig) SpreadPicture();
    mediaElementView->PopulateWith(element->info).Then(this, [this, isBig] {
        // The button can be pressed once the media has been populated, in both layouts.
        infoAnswer->SetIsInteractable(true);
        if (!isBig) return;
        // A picture of the same shape as the last one announces no new width.
        if (mediaElementView->HasImage()) SetWidth(mediaElementView->VisualContentAspectRatio());
        else ShowContent();
    });
}

void InfoPanel::SpreadPicture() {
    // The column would place picture and text itself and undo the anchors set below. ShowContent
    // may switch it on again.
    if (auto column = frame->GetComponent<ColumnLayout>()) column->SetEnabled(false);
    auto& picture = image->Rect();
    picture.SetAnchorMin({0, 0});
    picture.SetAnchorMax({1, 1});
    picture.SetOffsetMin({3, 3});
    picture.SetOffsetMax({-3, -3});
    auto& words = text->Rect();
    words.SetAnchorMin({0, 0});
    words.SetAnchorMax({1, 0});
    // With the pivot at the lower edge, the position of 30 set below is the distance from the
    // card's bottom to the text.
    words.SetPivot({0.5f, 0});
    SetLeft(words, 5);
    SetRight(words, 5);
    SetHeight(words, 90);
    words.SetAnchoredPosition({words.AnchoredPosition().x, 30});
    // They appear once the card has its width.
    for (Ref<Graphic> graphic : {Ref<Graphic>(text), Ref<Graphic>(image)})
        graphic->SetColor(graphic->GetColor().WithAlpha(0));
}

void InfoPanel::SetWidth(float aspectRatio) {
    if (layout != MinigameLayout::BigImageLayout || !frame) return;
    auto sprite = mediaElementView->ImageSprite();
    // A sprite without a name is taken for a downloaded one. For a named one, or none, the card
    // keeps its width and the content appears at once.
    const bool isDownloaded = sprite && sprite->Name().empty();
    if (!isDownloaded) return ShowContent();
    auto &picture = image->Rect(), &words = text->Rect();
    const float top = -picture.OffsetMax().y;
    // With text, the picture ends above it with the same gap on both sides: the height of 90 and
    // twice 30 make 150. Without text it gets the same margin of 3 as at the top. This must come
    // before FitCardWidth, which reads the picture's height.
    SetBottom(picture, mediaElementView->MediaText().empty() ? top : words.Size().y + 2 * words.OffsetMin().y);
    FitCardWidth(*frame->Host().Parent()->Rect(), picture.Size().y, aspectRatio,
                 2 * frame->Rect().OffsetMin().x - 2 * picture.OffsetMax().x)
        ->OnComplete(Bind<&InfoPanel::ShowContent>(this));
}

void InfoPanel::ShowContent() {
    TweenAlpha(text, 1, 0.2f);
    if (mediaElementView->HasImage()) TweenAlpha(image, 1, 0.2f);
    auto column = frame->GetComponent<ColumnLayout>();
    // Text that doesn't fit over the picture, or has none behind it, goes back to the column
    // layout.
    if (column && (text->IsOverflowing() || !mediaElementView->HasImage())) column->SetEnabled(true);
}

void InfoPanel::OnAnswerSelected(const Ref<SelectableListAlternative<Ref<SelectableInfoAnswer>>>&) {
    infoAnswer->Reveal();
    infoAnswer->OnSelected().RemoveListener(Bind<&InfoPanel::OnAnswerSelected>(this));
    Finish(100);
}

}
