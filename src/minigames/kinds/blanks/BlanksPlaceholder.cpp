#include "minigames/kinds/blanks/BlanksPlaceholder.h"

#include "engine/time/Clock.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/LayoutGroup.h"
#include "minigames/kinds/blanks/BlanksMinigameElementControl.h"
#include "minigames/portrait/answers/AnswerLook.h"
#include "model/scoring/ScoreColors.h"
#include "ui/components/GraphicTweens.h"
#include "ui/feedback/PunchTween.h"

namespace merivo::portrait {

void BlanksPlaceholder::Describe(TypeBuilder<BlanksPlaceholder>& type) {
    type.Field("fillSpeed", &BlanksPlaceholder::fillSpeed)
        .Field("lineFillImage", &BlanksPlaceholder::lineFillImage)
        .Field("wordTemplate", &BlanksPlaceholder::wordTemplate)
        .Field("container", &BlanksPlaceholder::container)
        .Field("filledGround", &BlanksPlaceholder::filledGround)
        .Field("emptyFrame", &BlanksPlaceholder::emptyFrame)
        .Field("hoverFrame", &BlanksPlaceholder::hoverFrame)
        .Field("box", &BlanksPlaceholder::box)
        .Field("margin", &BlanksPlaceholder::margin)
        .Field("look", &BlanksPlaceholder::look)
        .Field("positiveParticleSystem", &BlanksPlaceholder::positiveParticleSystem)
        .Field("effectParent", &BlanksPlaceholder::effectParent)
        .Field("space", &BlanksPlaceholder::space)
        .Refers(&BlanksPlaceholder::owner)
        .Refers(&BlanksPlaceholder::delegatedButton)
        .Refers(&BlanksPlaceholder::placedWord);
}

void BlanksPlaceholder::Init(const Ref<BlanksMinigameElementControl>& parent, const std::string& answer) {
    owner = parent;
    correctWord = answer;
    ResetState();
    SetAimed(false);
}

void BlanksPlaceholder::SetWidth(float value) {
    emptyWidth = value;
    box->SetPreferredSize(Axis::Horizontal, value);
}

void BlanksPlaceholder::AddSpace(bool onTheLeft) {
    Insets padding = margin->Padding();
    (onTheLeft ? padding.left : padding.right) += space;
    margin->SetPadding(padding);
}

// Words

void BlanksPlaceholder::SetButton(const Ref<BlanksTextButton>& word) {
    if (delegatedButton && delegatedButton != word) delegatedButton->ResetState();
    delegatedButton = word;
    CreateWord(word->Word());
}

void BlanksPlaceholder::ResetState() {
    ClearWord();
    delegatedButton = nullptr;
}

constexpr float WordPadding = 48;

float BlanksPlaceholder::ScaleFor(float textWidth) {
    constexpr float most = 840;
    return std::min(1.0f, (most - WordPadding) / textWidth);
}

void BlanksPlaceholder::CreateWord(const std::string& word) {
    ClearWord();
    placedWord = Instantiate(wordTemplate, container.Get());
    placedWord->Init({}, word, Color::White());
    const float width = placedWord->TextWidth(), scale = ScaleFor(width);
    placedWord->Host().SetLocalScale({scale, scale, 1});
    box->SetPreferredSize(Axis::Horizontal, std::max(emptyWidth, width * scale + WordPadding));
    filledGround->SetActive(true);
    emptyFrame->SetActive(false);
}

void BlanksPlaceholder::ClearWord() {
    if (auto word = std::exchange(placedWord, nullptr)) DestroyNow(&word->Host());
    box->SetPreferredSize(Axis::Horizontal, emptyWidth);
    filledGround->SetActive(false);
    emptyFrame->SetActive(true);
}

bool BlanksPlaceholder::IsCurrentWordCorrect() const {
    return delegatedButton && delegatedButton->Word() == correctWord;
}

std::string BlanksPlaceholder::ToText() const {
    return "Correct: " + correctWord + ", Current: " + (delegatedButton ? delegatedButton->ToText() : "None");
}

void BlanksPlaceholder::SetAimed(bool value) { hoverFrame->SetActive(value); }

void BlanksPlaceholder::OnPointerDown(PointerData& data) { owner->PickUp(delegatedButton, data); }
void BlanksPlaceholder::OnPointerUp(PointerData& data) { owner->Drop(data); }

// The solution

void BlanksPlaceholder::HandleScoring() {
    owner->ScoreBlank(*this, IsCurrentWordCorrect());
    if (IsCurrentWordCorrect()) Instantiate(positiveParticleSystem, effectParent.Get())->SetPosition(Host().Position());
}

static void PunchAndFade(const DynamicTextKey& key) {
    constexpr float seconds = 0.3f;
    if (auto punch = key.GetComponent<PunchTweenBehaviour>()) punch->Play();
    TweenAlpha(Ref<Graphic>(key.text), 0, seconds);
}

void BlanksPlaceholder::FadeOutText() {
    if (isAnimatingWord) return Console::Error("Cannot fade out text, since it is currently animating", this);
    if (placedWord)
        for (auto& key : placedWord->Keys()) PunchAndFade(*key);
}

void BlanksPlaceholder::Update() {
    if (!isFillingBar) return;
    const float fill = lineFillImage->FillAmount();
    lineFillImage->SetFillAmount(fill + (targetFill - fill) * std::min(fillSpeed * Clock::DeltaTime(), 1.0f));
}

Routine BlanksPlaceholder::AdjustBarSize(Ref<BlanksPlaceholder> blank, float duration) {
    blank->isAnimatingWord = true;
    const bool isCorrect = blank->IsCurrentWordCorrect();
    size_t steps = 0;
    if (!isCorrect) {
        if (auto& wrong = blank->delegatedButton) steps = DynamicTextWord::SplitIntoKeys(wrong->Word()).size();
        blank->CreateWord(blank->correctWord);
        for (auto& key : blank->placedWord->Keys()) key->text->SetColor(Color::White().WithAlpha(0));
    }
    auto& colors = Settings::Get<ScoreColors>();
    auto& bar = blank->lineFillImage;
    bar->SetFillAmount(0);
    bar->SetColor(isCorrect ? colors.positive : colors.negative);
    const std::vector<Ref<DynamicTextKey>> keys = blank->placedWord->Keys();
    steps = std::max(steps, keys.size());
    blank->isFillingBar = true;
    for (size_t i = 0; i < steps; i++) {
        if (i < keys.size()) {
            if (!isCorrect) keys[i]->text->SetColor(Color::White());
            PunchAndFade(*keys[i]);
        }
        blank->targetFill = static_cast<float>(i) / static_cast<float>(steps);
        co_await Wait::Seconds(duration / static_cast<float>(steps));
    }
    blank->isFillingBar = false;
    bar->SetFillAmount(1);
    blank->isAnimatingWord = false;
    blank->look->Mark(isCorrect);
}

}
