/*
 * Runs a blank through two phases: taking and giving words under a finger, then showing the
 * solution. The word that it holds and the letters that it draws are separate and can differ: the
 * solution writes the right letters while the held word still says what the learner chose, and
 * score and colour go by the held one. The handlers reach the carried word through the owner.
 * Later the bar routines step through the letters and set a goal, and the frame update moves the
 * bar towards it.
 */
#include "minigames/kinds/blanks/BlanksPlaceholder.h"

#include "engine/audio/AudioSource.h"
#include "engine/time/Clock.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/LayoutGroup.h"
#include "minigames/kinds/blanks/BlanksMinigameElementControl.h"
#include "minigames/kinds/blanks/BlanksTextButtonOverlay.h"
#include "minigames/portrait/answers/AnswerLook.h"
#include "model/scoring/ScoreColors.h"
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
        .Field("positiveParticleSystem", &BlanksPlaceholder::positiveParticleSystem)
        .Field("effectParent", &BlanksPlaceholder::effectParent)
        .Field("space", &BlanksPlaceholder::space)
        .Field("look", &BlanksPlaceholder::look)
        .Refers(&BlanksPlaceholder::owner)
        .Refers(&BlanksPlaceholder::delegatedButton)
        .Refers(&BlanksPlaceholder::placedWords)
        .Refers(&BlanksPlaceholder::audioSource);
}

void BlanksPlaceholder::Init(const Ref<BlanksMinigameElementControl>& parent, const std::string& placeholderData) {
    owner = parent;
    correctWord = placeholderData;
    ResetState();
    hoverFrame->SetActive(false);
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

void BlanksPlaceholder::SetButton(const Ref<BlanksTextButton>& btn) {
    if (delegatedButton && delegatedButton != btn) delegatedButton->ResetState(false);
    delegatedButton = btn;
    CreateWord(btn->Word());
    hoverFrame->SetActive(false);
}

void BlanksPlaceholder::ResetState() {
    ClearWord();
    delegatedButton = nullptr;
}

constexpr float WordPadding = 48;

// The limit of 840 includes the padding, so the text gets 792: a width of 990 is scaled by 0.8,
// one of 500 stays at 1. The width must not be zero.
float BlanksPlaceholder::ScaleFor(float textWidth) {
    constexpr float most = 840;
    return std::min(1.0f, (most - WordPadding) / textWidth);
}

void BlanksPlaceholder::CreateWord(const std::string& word) {
    ClearWord();
    auto placed = Instantiate(wordTemplate, container.Get());
    placed->Init({}, word, DefaultKeyColor);
    placedWords.push_back(placed);
    FitWord();
    filledGround->SetActive(true);
    emptyFrame->SetActive(false);
}

// Needs a placed word. A short one leaves the box at its empty width: 100 needs 148, less than
// 216. Text without width keeps scale 1, which avoids dividing by zero.
void BlanksPlaceholder::FitWord() {
    auto& word = *placedWords.back();
    const float width = word.TextWidth(), scale = width > 0 ? ScaleFor(width) : 1;
    word.Host().SetLocalScale({scale, scale, 1});
    box->SetPreferredSize(Axis::Horizontal, std::max(emptyWidth, width * scale + WordPadding));
}

void BlanksPlaceholder::ClearWord() {
    for (auto& word : std::exchange(placedWords, {})) DestroyNow(&word->Host());
    box->SetPreferredSize(Axis::Horizontal, emptyWidth);
    filledGround->SetActive(false);
    emptyFrame->SetActive(true);
}

// Compares texts and not buttons, so either of two cards with the same word is right. An empty
// blank is wrong.
bool BlanksPlaceholder::IsCurrentWordCorrect() const {
    return delegatedButton && delegatedButton->Word() == correctWord;
}

std::string BlanksPlaceholder::ToText() const {
    return "Correct: " + correctWord + ", Current: " + (delegatedButton ? delegatedButton->ToText() : "None");
}

// A blank that held a word before the finger came gets that word drawn again; passing true leaves
// it bare although it still holds one.
void BlanksPlaceholder::EndPreview(bool overrideDelegateButton) {
    if (overrideDelegateButton || !delegatedButton) ClearWord();
    else CreateWord(delegatedButton->Word());
}

Ref<DynamicTextKey> BlanksPlaceholder::AddKey(const std::string& characters) {
    return placedWords.back()->AddKey({}, characters, DefaultKeyColor);
}

size_t BlanksPlaceholder::GetKeyAmount(const std::vector<Ref<DynamicTextWord>>& words) {
    size_t amount = 0;
    for (auto& word : words) amount += word->Keys().size();
    return amount;
}

const Ref<AudioSource>& BlanksPlaceholder::GetAudioSource() {
    if (!audioSource) audioSource = GetComponent<AudioSource>();
    return audioSource;
}

// The finger

using ClipType = BlanksMinigameElementControl::ClipType;
using OverlayState = BlanksTextButtonOverlay::OverlayState;

bool BlanksPlaceholder::IsHovering() const {
    auto& finger = owner->Finger();
    return finger && std::ranges::find(finger->hovered, &Host(), &Ref<SceneObject>::Get) != finger->hovered.end();
}

void BlanksPlaceholder::OnPointerDown(PointerData& data) {
    if (!owner->IsFree() || !delegatedButton) return;
    owner->PlayClip(ClipType::ExtractClip, GetAudioSource());
    // The blank is handed over while it still has its word, since the owner expects a blank with
    // one; the word is let go only in the last line.
    owner->SetInteractable(this, &data);
    ClearWord();
    // The finger still lies over this blank, so no preview is offered until it has left.
    owner->SetCanPreview(false);
    std::exchange(delegatedButton, nullptr)->Overlay()->SetCurrentOverlayState(OverlayState::Follow);
}

void BlanksPlaceholder::OnPointerUp(PointerData& data) {
    if (!owner->IsHeldBy(data)) return;
    const Ref<BlanksTextButton> word = owner->SelectedButton();
    // The target may be another blank than this one. It is asked for before the owner forgets the
    // finger and the word, because the answer depends on both.
    if (auto target = owner->FindTarget()) {
        owner->PlayClip(ClipType::InsertClip, GetAudioSource());
        word->SetPlaceholder(target);
        target->SetButton(word);
    } else {
        word->ResetState(true);
    }
    owner->SetInteractable({});
    owner->EvaluateSentence();
}

void BlanksPlaceholder::OnPointerEnter(PointerData& data) {
    if (!owner->IsHeldBy(data)) return;
    if (owner->CanPreview()) {
        owner->PlayClip(ClipType::PreviewClip, GetAudioSource());
        hoverFrame->SetActive(true);
    }
    owner->SelectedButton()->Overlay()->SetCurrentOverlayState(OverlayState::InPreviewOnPlaceholder);
}

void BlanksPlaceholder::OnPointerExit(PointerData& data) {
    hoverFrame->SetActive(false);
    if (!owner->IsHeldBy(data)) return;
    // A word that was pulled from a blank can be previewed once the finger has left; for a word
    // from below nothing changes here.
    if (As<BlanksPlaceholder>(owner->ActiveInteractable())) {
        owner->EvaluateSentence();
        owner->SetCanPreview(true);
    }
    EndPreview(false);
    owner->SelectedButton()->Overlay()->SetCurrentOverlayState(OverlayState::Follow);
}

// The solution

void BlanksPlaceholder::HandleScoring() {
    owner->ScoreBlank(*this, IsCurrentWordCorrect());
    if (IsCurrentWordCorrect()) Instantiate(positiveParticleSystem, effectParent.Get())->SetPosition(Host().Position());
}

// Letters become transparent but stay in place, so the blank keeps its width and its letters can
// still be counted.
static void PunchAndHide(const DynamicTextKey& key) {
    if (auto punch = key.GetComponent<PunchTweenBehaviour>()) punch->Play();
    key.text->SetColor(key.text->GetColor().WithAlpha(0));
}

void BlanksPlaceholder::FadeOutText() {
    if (isAnimatingWord) return Console::Error("Cannot fade out text, since it is currently animating", this);
    for (auto& word : placedWords)
        for (auto& key : word->Keys()) PunchAndHide(*key);
}

void BlanksPlaceholder::Update() {
    if (!isFillingBar) return;
    const float fill = lineFillImage->FillAmount();
    // Covers a share of the remaining way: at speed 10 and 0.02 seconds a frame that is a fifth,
    // so 0 towards 0.5 becomes 0.1. The cap of 1 keeps a long frame from overshooting.
    lineFillImage->SetFillAmount(fill + (targetFill - fill) * std::min(fillSpeed * Clock::DeltaTime(), 1.0f));
}

Color BlanksPlaceholder::ScoreColor() const {
    auto& colors = Settings::Get<ScoreColors>();
    return IsCurrentWordCorrect() ? colors.positive : colors.negative;
}

Routine BlanksPlaceholder::AdjustBarSize(float duration) {
    // Holds the blank while the routine is suspended, since a coroutine keeps only a bare pointer
    // to its object.
    const Ref<BlanksPlaceholder> self = this;
    isAnimatingWord = true;
    if (IsCurrentWordCorrect()) co_await AnimateCorrectWord(duration);
    else co_await AnimateWrongWord(duration);
    isAnimatingWord = false;
}

void BlanksPlaceholder::BeginBar() {
    lineFillImage->SetFillAmount(0);
    lineFillImage->SetColor(ScoreColor());
    isFillingBar = true;
}

void BlanksPlaceholder::EndBar() {
    lineFillImage->SetFillAmount(1);
    isFillingBar = false;
    // By now the right word stands there, whoever brought it.
    if (IsCurrentWordCorrect()) look->Mark(true);
    else look->ShowMissed();
}

Routine BlanksPlaceholder::AnimateCorrectWord(float duration) {
    const Ref<BlanksPlaceholder> self = this;
    BeginBar();
    // With three letters the goals are 0, 1/3 and 2/3, and EndBar closes the rest. Without letters
    // the loops do not run, so nothing is divided by zero.
    const auto total = static_cast<float>(GetKeyAmount(placedWords));
    float done = 0;
    for (auto& word : std::vector(placedWords))
        for (auto& key : std::vector(word->Keys())) {
            PunchAndHide(*key);
            targetFill = done++ / total;
            co_await Wait::Seconds(duration / total);
        }
    EndBar();
}

Routine BlanksPlaceholder::AnimateWrongWord(float duration) {
    const Ref<BlanksPlaceholder> self = this;
    BeginBar();
    if (placedWords.empty()) CreateWord(""); // a finger held its word when the learner was done
    const Ref<DynamicTextWord> word = placedWords.back();
    const auto letters = DynamicTextWord::SplitIntoKeys(correctWord);
    // Long enough for both words: from "horse" to "cat" there are 5 steps, three that rewrite a
    // letter and two that remove one; from "ox" to "cat" the third step adds one.
    const size_t steps = std::max(letters.size(), word->Keys().size());
    for (size_t i = 0; i < steps; i++) {
        if (i >= letters.size()) {
            // The position stays the same, since after each removal the next surplus letter stands
            // there.
            word->RemoveKey(letters.size());
        } else {
            const auto key = i < word->Keys().size() ? word->Keys()[i] : AddKey(letters[i]);
            key->Init(letters[i], DefaultKeyColor);
            PunchAndHide(*key);
        }
        FitWord();
        targetFill = static_cast<float>(i) / static_cast<float>(steps);
        co_await Wait::Seconds(duration / static_cast<float>(steps));
    }
    EndBar();
}

}
