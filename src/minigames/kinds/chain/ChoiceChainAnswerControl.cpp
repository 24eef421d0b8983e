/*
 * Shows one answer of a row as a text or as a picture, and passes its clicks on to the row.
 * SetAnswer settles which of the two it is and has to come first, because SetColor depends on it:
 * a picture is coloured by its frame, a text by its background.
 */
#include "minigames/kinds/chain/ChoiceChainAnswerControl.h"

#include "engine/drawing/Sprite.h"
#include "engine/time/Tween.h"
#include "engine/ui/Button.h"
#include "minigames/portrait/answers/AnswerLook.h"
#include "services/content/VersionedResources.h"

namespace merivo::portrait {

void ChoiceChainAnswerControl::Describe(TypeBuilder<ChoiceChainAnswerControl>& type) {
    type.Field("backgroundImage", &ChoiceChainAnswerControl::background)
        .Field("frameImage", &ChoiceChainAnswerControl::frame)
        .Field("click", &ChoiceChainAnswerControl::click)
        .Property("AnswerText", &ChoiceChainAnswerControl::answerText)
        .Property("AnswerImage", &ChoiceChainAnswerControl::answerImage)
        .Property("HasImage", &ChoiceChainAnswerControl::hasImage)
        .Refers(&ChoiceChainAnswerControl::answer)
        .Method("OnClick", &ChoiceChainAnswerControl::OnClick);
}

void ChoiceChainAnswerControl::SetAnswer(const Ref<CompetenceAnswer>& value) {
    answer = value;
    // The frame stays hidden until SetColor needs it, and then only for a picture.
    frame->Host().SetActive(false);
    auto& alternative = answer->alternative;
    hasImage.Set(this, alternative.HasImage());
    answerText.Set(this, hasImage ? "" : alternative.text.Value());
    if (!hasImage) return;
    // The picture arrives later than the rest. If it fails to load, the error ends here and the
    // answer can still be chosen.
    VersionedSprite::Get(alternative.image)
        .Then(
            this, [this](const Ref<Sprite>& sprite) { answerImage.Set(this, sprite); },
            [](const std::exception_ptr&) {});
    background->Fill(Color::White(), 0.2f);
}

// The tween is returned so that the row can line it up with others in a sequence.
Ref<Tween> ChoiceChainAnswerControl::SetColor(Color color, float duration) {
    if (hasImage) frame->Host().SetActive(true);
    return (hasImage ? frame : background)->Fill(color, duration);
}

void ChoiceChainAnswerControl::ShowMissed() { background->ShowMissed(); }

Ref<Button> ChoiceChainAnswerControl::GetButton() const { return Host().FindBelow<Button>(Inactive::Include); }

void ChoiceChainAnswerControl::DisableInput() {
    // The flag also stops calls of OnClick that don't come through the button, and works when no
    // button is found.
    isDisabled = true;
    if (auto button = GetButton()) button->SetInteractable(false); // keys go on
}

void ChoiceChainAnswerControl::OnClick() {
    if (!isDisabled) click.Invoke();
}

}
