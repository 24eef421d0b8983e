/*
 * Colours one answer once its outcome is known, and can put it back to how it began. Created keeps
 * the colours that the scene brought along and Reset writes them back, so Created has to run
 * before Reset is of use. Show fills or fades the answer first and marks it afterwards, because
 * Mark reads isFilled to choose its colours.
 */
#include "minigames/portrait/toolkit/AnswerLook.h"

#include "engine/resources/Resources.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "minigames/portrait/toolkit/ThemeColors.h"
#include "ui/components/GraphicTweens.h"

namespace merivo::portrait {

constexpr float AnswerLookSeconds = 0.3f;

void AnswerLook::Describe(TypeBuilder<AnswerLook>& type) {
    type.Field("ground", &AnswerLook::ground)
        .Field("content", &AnswerLook::content)
        .Field("mark", &AnswerLook::mark)
        .Field("markIcon", &AnswerLook::markIcon)
        .Field("isMarkAlwaysThere", &AnswerLook::isMarkAlwaysThere);
}

void AnswerLook::Created() {
    if (ground) groundColor = ground->GetColor();
    if (mark) markColor = mark->GetColor();
    for (auto& part : content) contentColors.push_back(part->GetColor());
    Reset();
}

void AnswerLook::Reset() {
    isFilled = false;
    if (ground) ground->SetColor(groundColor);
    // Both lists run in parallel: Created pushed one colour for each part, so content mustn't grow
    // later, or the index would leave contentColors.
    for (size_t i = 0; i < content.size(); i++) content[i]->SetColor(contentColors[i]);
    if (markIcon) markIcon->Host().SetActive(false);
    if (mark) {
        mark->SetColor(markColor);
        mark->Host().SetActive(isMarkAlwaysThere);
    }
    // The group may be missing here, as Fade adds it on demand.
    if (auto group = GetComponent<CanvasGroup>()) group->SetAlpha(1);
}

void AnswerLook::Show(AnswerOutcome outcome) {
    constexpr float faded = 0.6f;
    const bool wasChosen = outcome == AnswerOutcome::Right || outcome == AnswerOutcome::Wrong;
    if (wasChosen) Fill(outcome == AnswerOutcome::Right ? ThemeColors::Positive() : ThemeColors::Negative());
    else Fade(faded);
    // An outcome that is neither Right, Wrong nor Other is faded and still gets the check.
    if (outcome != AnswerOutcome::Other) Mark(outcome != AnswerOutcome::Wrong);
}

void AnswerLook::Tint(const Ref<Graphic>& graphic, Color color) const {
    TweenColor(graphic, color, AnswerLookSeconds)->SetEase(Ease::OutCubic);
}

void AnswerLook::Fill(Color color) {
    isFilled = true;
    if (ground) Tint(ground, color);
    for (auto& part : content) Tint(part, Color::White());
}

void AnswerLook::Mark(bool isRight) {
    const Color color = isRight ? ThemeColors::Positive() : ThemeColors::Negative();
    if (mark) {
        mark->Host().SetActive(true);
        // On a filled ground the mark is white and its icon coloured; otherwise it is the other
        // way round, so that both stand out.
        mark->SetColor(isFilled ? Color::White() : color);
        mark->Host().SetLocalScale({0.6f, 0.6f, 1});
        TweenScale(&mark->Host(), 1, AnswerLookSeconds)->SetEase(Ease::OutBack);
    }
    if (!markIcon) return;
    markIcon->SetSprite(Resources::Load<Sprite>(isRight ? "Icons/Check" : "Icons/Close"));
    markIcon->SetColor(isFilled ? color : Color::White());
    markIcon->Host().SetActive(true);
}

void AnswerLook::Fade(float alpha) {
    auto group = Host().GetOrAddComponent<CanvasGroup>();
    Tweens::To(group, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, alpha, AnswerLookSeconds)->SetEase(Ease::OutCubic);
}

}
