/*
 * Changes the classes and colours of an answer's parts to show its result, and takes marks back
 * again. Mark and ShowMissed remember the colours they replace in plainMark and plainContent, from
 * which Reset restores them. Fill has to come before Mark, because isFilled decides which of two
 * colours the plate and its icon get. The brief variants are a Reset, the mark, and a delayed
 * Reset.
 */
#include "minigames/portrait/answers/AnswerLook.h"

#include "engine/drawing/Palette.h"
#include "engine/resources/Resources.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/execution/Execute.h"
#include "ui/components/GraphicTweens.h"
#include "ui/styling/FrondleElement.h"

namespace merivo::portrait {

constexpr float AnswerLookSeconds = 0.3f;

void AnswerLook::Describe(TypeBuilder<AnswerLook>& type) {
    type.Field("ground", &AnswerLook::ground)
        .Field("content", &AnswerLook::content)
        .Field("mark", &AnswerLook::mark)
        .Field("markIcon", &AnswerLook::markIcon)
        .Field("markNumber", &AnswerLook::markNumber)
        .Field("sign", &AnswerLook::sign)
        .Field("missed", &AnswerLook::missed)
        .Field("isMarkAlwaysThere", &AnswerLook::isMarkAlwaysThere)
        .Refers(&AnswerLook::end);
}

void AnswerLook::SetClass(const Component& part, const std::string& className) {
    // Panels on wide screens can be without a style sheet.
    auto graphic = part.GetComponent<Graphic>();
    // A class that the palette doesn't know leaves the colour as it is; the element gets the class
    // either way.
    if (auto color = Palette::Find(className); color && graphic) graphic->SetColor(*color);
    FrondleElement::AddComponentInitializedWith(&part.Host(), {className})->NotifyChanged();
}

void AnswerLook::Reset() {
    if (markIcon) markIcon->Host().SetActive(false);
    if (markNumber) markNumber->Host().SetActive(false);
    if (mark) mark->Host().SetActive(isMarkAlwaysThere);
    // Only there after Mark. The class goes first, so that the remembered colour has the last
    // word, and the exchange makes a second Reset leave the colour alone.
    if (plainMark) {
        SetClass(*mark, {});
        mark->SetColor(*std::exchange(plainMark, {}));
    }
    if (missed) missed->Host().SetActive(false);
    if (sign) sign->SetEnabled(true);
    // Empty unless ShowMissed ran, so colours that came from Fill stay.
    for (size_t i = 0; i < plainContent.size(); i++) {
        SetClass(*content[i], {});
        content[i]->SetColor(plainContent[i]);
    }
    plainContent.clear();
    isFilled = false;
}

void AnswerLook::HideSign() {
    if (sign) sign->SetEnabled(false); // it keeps its place
}

void AnswerLook::ShowMissed() {
    HideSign();
    if (missed) missed->Host().SetActive(true);
    // Answers that nobody picked are faded, and this one is to be read.
    if (auto group = GetComponent<CanvasGroup>()) group->SetAlpha(1);
    plainContent.clear();
    for (auto& part : content) {
        // Taken before SetClass changes the colour.
        plainContent.push_back(part->GetColor());
        SetClass(*part, ContentClass);
    }
}

void AnswerLook::Fill(bool isRight) {
    isFilled = true;
    if (ground) SetClass(*ground, StatusClass(isRight));
    for (auto& part : content) SetClass(*part, ContentClass);
}

Ref<Tween> AnswerLook::Fill(Color color, float seconds) {
    isFilled = true;
    for (auto& part : content) SetClass(*part, ContentClass);
    // Without any image there is nothing to paint, and the caller gets no tween.
    const Ref<Graphic> painted = ground ? ground : Ref<Graphic>(Host().FindBelow<Image>());
    if (!painted) return {};
    SetClass(*painted, {}); // the style sheet leaves it alone
    return TweenColor(painted, color, seconds)->SetEase(Ease::OutCubic);
}

// Starts at 0.6 of the size and grows to 1; OutBack goes a little beyond that before it settles.
void AnswerLook::Pop(const Component& mark) {
    mark.Host().SetLocalScale({0.6f, 0.6f, 1});
    TweenScale(&mark.Host(), 1, AnswerLookSeconds)->SetEase(Ease::OutBack);
}

void AnswerLook::Mark(bool isRight) {
    HideSign();
    const std::string status = StatusClass(isRight);
    // On a ground of the same colour it is the other way round.
    if (mark) {
        mark->Host().SetActive(true);
        // A second Mark without a Reset between keeps the first colour, not that of the earlier
        // mark.
        if (!plainMark) plainMark = mark->GetColor();
        // For a right answer after Fill, the plate gets "score-content" and the icon
        // "positive-score"; without Fill it is the reverse.
        SetClass(*mark, isFilled ? ContentClass : status);
        Pop(*mark);
    }
    if (!markIcon) return;
    markIcon->SetSprite(Resources::Load<Sprite>(isRight ? "Icons/Check" : "Icons/Close"));
    SetClass(*markIcon, isFilled ? status : ContentClass);
    markIcon->Host().SetActive(true);
}

void AnswerLook::MarkBriefly(bool isRight) {
    Reset();
    Mark(isRight);
    ResetSoon(ToSee);
}

void AnswerLook::ShowMissedBriefly(double seconds) {
    Reset();
    ShowMissed();
    ResetSoon(seconds);
}

void AnswerLook::ResetSoon(double seconds) {
    // Otherwise the earlier end would cut the new mark short: with marks at 0 and 0.5 seconds, the
    // second would go at 0.8 instead of 1.3.
    if (end) end->Cancel();
    end = Execute::Delayed(seconds, Bind<&AnswerLook::Reset>(this));
}

// Needs both the plate and the number to be authored, since neither is checked here.
void AnswerLook::Number(int value) {
    Reset();
    mark->Host().SetActive(true);
    markNumber->Host().SetActive(true);
    markNumber->SetText(std::to_string(value));
    Pop(*mark);
}

void AnswerLook::Fade(float alpha) {
    auto group = Host().GetOrAddComponent<CanvasGroup>();
    TweenAlpha(group, alpha, AnswerLookSeconds)->SetEase(Ease::OutCubic);
}

}
