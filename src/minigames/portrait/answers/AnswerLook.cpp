#include "minigames/portrait/answers/AnswerLook.h"

#include "engine/resources/Resources.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "minigames/portrait/theme/ThemeColors.h"
#include "ui/components/GraphicTweens.h"
#include "ui/styling/FrondleElement.h"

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
    if (auto styled = ground ? ground->GetComponent<FrondleElement>() : nullptr) groundClasses = styled->Class();
    if (mark) markColor = mark->GetColor();
    for (auto& part : content) contentColors.push_back(part->GetColor());
    Reset();
}

void AnswerLook::Reset() {
    isFilled = false;
    if (ground) ground->SetColor(groundColor);
    SetStyled(true);
    for (size_t i = 0; i < content.size(); i++) content[i]->SetColor(contentColors[i]);
    if (markIcon) markIcon->Host().SetActive(false);
    if (mark) {
        mark->SetColor(markColor);
        mark->Host().SetActive(isMarkAlwaysThere);
    }
    if (auto group = GetComponent<CanvasGroup>()) group->SetAlpha(1);
}

void AnswerLook::Show(AnswerOutcome outcome) {
    constexpr float faded = 0.6f;
    const bool wasChosen = outcome == AnswerOutcome::Right || outcome == AnswerOutcome::Wrong;
    if (wasChosen) Fill(outcome == AnswerOutcome::Right ? ThemeColors::Positive() : ThemeColors::Negative());
    else if (outcome == AnswerOutcome::Other) Fade(faded); // what would have been right is there to be read
    if (outcome != AnswerOutcome::Other) Mark(outcome != AnswerOutcome::Wrong);
}

void AnswerLook::SetStyled(bool value) {
    if (groundClasses.empty()) return;
    auto styled = ground->GetComponent<FrondleElement>();
    for (auto& each : groundClasses) value ? styled->AddToClass(each) : styled->RemoveFromClass(each);
}

void AnswerLook::Fill(Color color) {
    isFilled = true;
    SetStyled(false);
    auto tint = [](const Ref<Graphic>& graphic, Color goal) {
        TweenColor(graphic, goal, AnswerLookSeconds)->SetEase(Ease::OutCubic);
    };
    if (ground) tint(ground, color);
    for (auto& part : content) tint(part, Color::White());
}

void AnswerLook::Mark(bool isRight) {
    const Color color = isRight ? ThemeColors::Positive() : ThemeColors::Negative();
    if (mark) {
        mark->Host().SetActive(true);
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
    TweenAlpha(group, alpha, AnswerLookSeconds)->SetEase(Ease::OutCubic);
}

}
