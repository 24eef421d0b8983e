/*
 * Runs the page on which words are put into the blanks of a statement. BeginShowMinigameInternal
 * builds the statement, then the words, then lets the words in one by one. While a word is held,
 * activeInteractable, selectedButton and finger describe the touch, and FindTarget chooses the
 * blank for it. EvaluateSentence offers the commit button once all blanks are filled, and Commit
 * plays the solution and completes the task. The state goes from Started over Resolving to
 * Resolved, and words and blanks can be touched only in the first.
 */
#include "minigames/kinds/blanks/BlanksMinigameElementControl.h"

#include "engine/audio/AudioSource.h"
#include "engine/drawing/Screen.h"
#include "engine/input/EventSystem.h"
#include "engine/text/Characters.h"
#include "engine/text/Utf8.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/FlowLayout.h"
#include "engine/ui/LineLayout.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Rects.h"
#include "foundation/extensions/Strings.h"
#include "minigames/kinds/blanks/BlanksPlaceholderData.h"
#include "minigames/kinds/blanks/BlanksResolutionAnimator.h"
#include "minigames/kinds/blanks/BlanksTextButtonOverlay.h"
#include "minigames/portrait/pages/MediaPanel.h"
#include "minigames/portrait/pages/ReadingRow.h"
#include "services/texts/Texts.h"

namespace merivo::portrait {

using OverlayState = BlanksTextButtonOverlay::OverlayState;

void BlanksMinigameElementControl::Describe(TypeBuilder<BlanksMinigameElementControl>& type) {
    type.Field("expandedScale", &BlanksMinigameElementControl::expandedScale)
        .Field("scalingSpeed", &BlanksMinigameElementControl::scalingSpeed)
        .Field("returnSpeed", &BlanksMinigameElementControl::returnSpeed)
        .Field("btnTweenInterval", &BlanksMinigameElementControl::btnTweenInterval)
        .Field("placeholderResolveInterval", &BlanksMinigameElementControl::placeholderResolveInterval)
        .Field("minPitch", &BlanksMinigameElementControl::minPitch)
        .Field("maxPitch", &BlanksMinigameElementControl::maxPitch)
        .Field("shakeDuration", &BlanksMinigameElementControl::shakeDuration)
        .Field("shakeStrength", &BlanksMinigameElementControl::shakeStrength)
        .Field("shakeVibrato", &BlanksMinigameElementControl::shakeVibrato)
        .Field("wordTemplate", &BlanksMinigameElementControl::wordTemplate)
        .Field("placeholderTemplate", &BlanksMinigameElementControl::placeholderTemplate)
        .Field("buttonTemplate", &BlanksMinigameElementControl::buttonTemplate)
        .Field("buttonOverlayTemplate", &BlanksMinigameElementControl::buttonOverlayTemplate)
        .Field("headerParent", &BlanksMinigameElementControl::headerParent)
        .Field("buttonsParent", &BlanksMinigameElementControl::buttonsParent)
        .Field("overlayParent", &BlanksMinigameElementControl::overlayParent)
        .Field("answerButton", &BlanksMinigameElementControl::answerButton)
        .Field("hintText", &BlanksMinigameElementControl::hintText)
        .Field("fadeImage", &BlanksMinigameElementControl::fadeImage)
        .Field("mediaPanel", &BlanksMinigameElementControl::mediaPanel)
        .Field("extractAudioClip", &BlanksMinigameElementControl::extractAudioClip)
        .Field("insertAudioClip", &BlanksMinigameElementControl::insertAudioClip)
        .Field("travelAudioClip", &BlanksMinigameElementControl::travelAudioClip)
        .Field("previewAudioClip", &BlanksMinigameElementControl::previewAudioClip)
        .Method("Commit", &BlanksMinigameElementControl::Commit)
        .Refers(&BlanksMinigameElementControl::element)
        .Refers(&BlanksMinigameElementControl::buttons)
        .Refers(&BlanksMinigameElementControl::placeholders)
        .Refers(&BlanksMinigameElementControl::activeInteractable)
        .Refers(&BlanksMinigameElementControl::selectedButton)
        .Refers(&BlanksMinigameElementControl::finger);
}

// The life of the page

void BlanksMinigameElementControl::OnMinigameSet() {
    element = MinigameAs<BlanksMinigameElement>();
    MediaElement media;
    if (element) media.image = element->image;
    // Set even without an image, so that the panel doesn't keep the one of the task before.
    mediaPanel->SetMediaElement(media);
}

void BlanksMinigameElementControl::BeginShowMinigameInternal() {
    currentGameState = GameState::Started;
    if (!element) return;
    // Templates may have some to look at.
    for (auto& parent : {headerParent, buttonsParent}) Util::DeleteChildren(parent->Host(), false);
    // The overlays are destroyed by themselves, through the words that own them, and the list is
    // emptied in the same step.
    for (auto& word : std::exchange(buttons, {})) Destroy(&word->Overlay()->Host());
    placeholders.clear();
    ShowStatement();
    // Nothing could be moved here, so the learner gets the button to go on instead of one to
    // commit.
    if (placeholders.empty() && element->incorrectAnswers.empty()) {
        Console::Warning("No blanks alternatives!", this);
        return ShowContinueButton(Texts::Get("btn_next_task"));
    }
    // The order matters: the words include the solutions of the blanks made above, the widths are
    // measured on the buttons of the words, and only then can their overlays be let in.
    ShowWords();
    SetBlankWidths();
    LetWordsIn();
    ShowCommitButton(false);
    ShowHintText(true);
    HideContinueButton();
    UpdateTouchables();
}

// Puts the parts of the statement into the header one after the other. The direction of the whole
// statement decides that of both rows and of each blank, whatever single words are written in.
void BlanksMinigameElementControl::ShowStatement() {
    const std::string statement = element->statement.Value();
    const bool isRightToLeft = ReadingRow::IsReadFromRight(statement);
    headerParent->SetRightToLeft(isRightToLeft);
    buttonsParent->SetRightToLeft(isRightToLeft);

    auto* parent = &headerParent->Host();
    auto endLineAt = [&](std::string_view blanks) {
        if (blanks.find('\n') == std::string_view::npos) return;
        // Too wide for any line, it has an empty one to itself.
        auto end = SceneObject::Create("End of line", parent)->AddComponent<LayoutElement>();
        end->SetPreferredSize(Axis::Horizontal, 10000);
        end->SetPreferredSize(Axis::Vertical, 0);
    };
    bool isAfterBlank = false;
    for (auto& part : BlanksPlaceholderData::CreateQuestion(statement)) {
        if (part.type == BlanksPlaceholderData::DataType::Placeholder) {
            placeholders.push_back(Instantiate(placeholderTemplate, parent));
            placeholders.back()->Init(this, part.text);
            placeholders.back()->GetComponent<RowLayout>()->SetRightToLeft(isRightToLeft);
        } else {
            // Splits a part into the blanks before it, the word and the blanks after it. This is
            // pointer arithmetic, so Trim has to return a view into the same text.
            const std::string_view all = part.text, word = Trim(all);
            const auto before = all.substr(0, word.data() - all.data()),
                       after = all.substr(before.size() + word.size());
            endLineAt(before);
            // A word brings along the space that follows it, but a blank has none of its own. It
            // gets one only if the statement has a gap there.
            if (isAfterBlank && !before.empty()) placeholders.back()->AddSpace(isRightToLeft);
            const std::string space = after.empty() ? "" : "\u00A0"; // others have no width at the end of a text
            // A comma, a number or a name can be written from the other side than the statement, which goes on before
            // it.
            const bool endsWithSpace = ReadingRow::IsReadFromRight(word) == isRightToLeft;
            // In "Fish lies on [ice]." the full stop follows the blank directly and has no letter
            // or digit. It is put into the blank's own row, so the two can't be parted by a line
            // break.
            const bool isStop =
                isAfterBlank && before.empty() &&
                std::ranges::none_of(ToCharacters(word), [](char32_t each) { return IsLetter(each) || IsDigit(each); });
            auto shown = Instantiate(wordTemplate, isStop ? &placeholders.back()->Host() : parent);
            shown->Init({}, endsWithSpace ? std::string(word) + space : space + std::string(word), Color::White());
            // No line begins with a comma.
            if (isStop) shown->SetPreferredHeight(0);
            endLineAt(after);
        }
        isAfterBlank = part.type == BlanksPlaceholderData::DataType::Placeholder;
    }
}

// Every blank adds its own word, so a solution that is needed twice has two buttons. Shuffling
// keeps the order from giving the solution away.
void BlanksMinigameElementControl::ShowWords() {
    std::vector<std::string> words;
    for (auto& wrong : element->incorrectAnswers) words.push_back(wrong.Value());
    for (auto& blank : placeholders) words.push_back(blank->CorrectWord());
    for (auto& word : Randomized(words)) {
        buttons.push_back(Instantiate(buttonTemplate, &buttonsParent->Host()));
        buttons.back()->Init(this, word);
    }
}

// All blanks get the width of the widest word, so none hints at its solution. A text of 200 gives
// 266, one of 100 stays at the least of 216, and one of 350 would give 416 and is cut to 390.
void BlanksMinigameElementControl::SetBlankWidths() {
    constexpr float least = 216, most = 390, padding = 66;
    float width = least;
    for (auto& button : buttons) width = std::max(width, button->TextWidth() + padding);
    for (auto& blank : placeholders) blank->SetWidth(std::min(width, most));
}

void BlanksMinigameElementControl::LetWordsIn() {
    double delay = 0.1;
    for (auto& button : Randomized(buttons)) {
        Execute::Delayed(delay, Bind(this, [this, word = button->Overlay()] {
                             // By the time this runs the page may have been built anew, or the
                             // word may have moved on. Only one that still waits is let in.
                             if (!word || word->CurrentOverlayState() != OverlayState::PreInit) return;
                             word->SetCurrentOverlayState(OverlayState::Sleep);
                             // Words in PreInit can't be touched, so this has to follow the change
                             // of state.
                             UpdateTouchables();
                         }));
        delay += btnTweenInterval;
    }
}

float BlanksMinigameElementControl::FadeImageLowerBorder() const { return GetScreenRect(*fadeImage).Min().y; }

bool BlanksMinigameElementControl::IsOverBoard(Vector3 place) const {
    // Above the image's lower border counts as over the board. On a screen held sideways the place
    // also has to lie left of the image's right border.
    return place.y > FadeImageLowerBorder() && (Screen::IsUpright() || place.x < GetScreenRect(*fadeImage).Max().x);
}

// Words in the hand

void BlanksMinigameElementControl::SetInteractable(const Ref<QuizButton>& interactable, const Ref<PointerData>& by) {
    activeInteractable = interactable;
    finger = by;
    hasLeftItsPlace = false;
    if (!interactable) selectedButton = nullptr;
    else if (auto word = As<BlanksTextButton>(interactable)) selectedButton = word;
    else if (auto blank = As<BlanksPlaceholder>(interactable); blank && blank->DelegatedButton())
        selectedButton = blank->DelegatedButton();
    // A held word is drawn in front of the others. The touchables are brought up to date here only
    // when no word is selected.
    if (selectedButton) selectedButton->SetOverlayAsLastSibling();
    else UpdateTouchables();
}

// Needs a finger and a selected word. A tap sends a word from the row to the first free blank, and
// gives no target for a word that is already in one. A drag, or a move by keys, takes the blank
// that is hovered, if there is one.
Ref<BlanksPlaceholder> BlanksMinigameElementControl::FindTarget() const {
    const bool isTap = !finger->IsByKeys() && !hasLeftItsPlace && !EventSystem::HasWandered(*finger);
    if (!isTap) return HoveredPlaceholder();
    if (selectedButton->CurrentPlaceholder()) return {};
    auto free = std::ranges::find_if(placeholders, [](auto& blank) { return !blank->DelegatedButton(); });
    return free == placeholders.end() ? nullptr : *free;
}

// A word is touched either through its button or through the blank that holds it, never through
// both. An empty blank can't be touched at all.
void BlanksMinigameElementControl::UpdateTouchables() {
    const bool isOpen = currentGameState == GameState::Started;
    for (auto& word : buttons) {
        const bool isThere = word->Overlay()->CurrentOverlayState() != OverlayState::PreInit;
        Touchable::SetAllEnabled(word->Host(), isOpen && isThere && !word->CurrentPlaceholder());
    }
    for (auto& blank : placeholders) Touchable::SetAllEnabled(blank->Host(), isOpen && blank->DelegatedButton());
}

// The word's own button comes first, so that it can also be put back, followed by the blanks in
// the order of the statement.
std::vector<Vector2> BlanksMinigameElementControl::PlacesFor(const Ref<SceneObject>&) {
    std::vector<Vector2> places;
    if (selectedButton) places.push_back(Selectable::MiddleOnScreen(selectedButton->Host()));
    for (auto& blank : placeholders) places.push_back(Selectable::MiddleOnScreen(blank->Host()));
    return places;
}

Ref<BlanksPlaceholder> BlanksMinigameElementControl::HoveredPlaceholder() const {
    auto hovered = std::ranges::find_if(placeholders, [](auto& blank) { return blank->IsHovering(); });
    return hovered == placeholders.end() ? nullptr : *hovered;
}

bool BlanksMinigameElementControl::IsPlaceholdersFilled() const {
    // Also true when there are no blanks.
    return std::ranges::all_of(placeholders, [](auto& blank) { return blank->DelegatedButton() != nullptr; });
}

// Shows either the commit button or the hint, never both. It has to be called after a word has
// entered or left a blank, since nothing here watches them.
void BlanksMinigameElementControl::EvaluateSentence() {
    const bool isFilled = IsPlaceholdersFilled();
    ShowCommitButton(isFilled);
    ShowHintText(!isFilled);
}

void BlanksMinigameElementControl::ShowCommitButton(bool show) { answerButton->Host().SetActive(show); }
void BlanksMinigameElementControl::ShowHintText(bool show) { hintText->SetActive(show); }

void BlanksMinigameElementControl::Update() {
    // Stays set until the next SetInteractable, so a finger that wanders off and comes back
    // doesn't count as a tap.
    if (finger && EventSystem::HasWandered(*finger)) hasLeftItsPlace = true;
    timeWithoutInteractable = activeInteractable ? 0 : timeWithoutInteractable + Clock::DeltaTime();
    // After too long without a touch all words shake, and the time starts again. Once every blank
    // is filled there is nothing left to remind of.
    if (timeWithoutInteractable <= InactivityTimeBeforeShake || IsPlaceholdersFilled()) return;
    for (auto& button : buttons) button->Overlay()->Shake();
    timeWithoutInteractable = 0;
}

void BlanksMinigameElementControl::PlayClip(ClipType type, const Ref<AudioSource>& source) const {
    struct Sound {
        const Ref<AudioClip>& clip;
        float volume;
    };
    // Indexed by the value of the type, so the order has to be that of ClipType; it differs from
    // the order in which the clips are described.
    const Sound sounds[] = {
        {extractAudioClip, 0.8f}, {insertAudioClip, 1}, {previewAudioClip, 1}, {travelAudioClip, 0.4f}};
    auto& sound = sounds[static_cast<int>(type)];
    PlayClipWithRandomPitch(sound.clip, source, sound.volume);
}

void BlanksMinigameElementControl::PlayClipWithRandomPitch(const Ref<AudioClip>& clip, const Ref<AudioSource>& source,
                                                           float volume) const {
    // Pitch and volume are set on the source itself and stay there after the clip.
    source->SetPitch(Random::Range(minPitch, maxPitch));
    source->SetVolume(volume);
    source->PlayOnce(clip);
}

// The solution

void BlanksMinigameElementControl::Commit() {
    // Only warns about an unexpected state; the solution runs all the same.
    auto expect = [this](GameState expected, const char* when) {
        if (currentGameState != expected)
            Console::Warning(std::string("The game state has an unexpected value ") + when + " resolving! " +
                                 Value(currentGameState).ToText(),
                             this);
    };
    expect(GameState::Started, "before");
    // Taken before the solution plays, so that its animation doesn't count as the learner's time.
    SetGameEndTimeToNow();
    // Has to be set before SetInteractable below, which updates the touchables: with this state it
    // locks all words and blanks.
    currentGameState = GameState::Resolving;
    // Has to come before SetInteractable too, which forgets the selected word.
    if (selectedButton) selectedButton->ResetState(false); // another finger has it
    SetInteractable({});
    ShowCommitButton(false);
    BlanksResolutionAnimator::ResolvePlaceholdersPromise(buttons, placeholders, placeholderResolveInterval)
        .Then(this, [this, expect](bool isPerfect) {
            // All or nothing: a single wrong blank gives 0.
            Complete(isPerfect ? 100 : 0);
            expect(GameState::Resolving, "after");
            currentGameState = GameState::Resolved;
            ShowHintText(false);
        });
}

void BlanksMinigameElementControl::ScoreBlank(const BlanksPlaceholder& blank, bool isCorrect) {
    // The solution may still run when the learner has left.
    if (IsPanelActive()) Score(isCorrect, EventLocation::Screen(blank.Host().Position().Flat()));
}

// Time

float BlanksMinigameElementControl::TimeBonusGracePeriod() const {
    // Grows with the number of blanks: two of them give six times the usual period. The base class
    // is named, or the method would call itself.
    return QuestionPanel::TimeBonusGracePeriod() * static_cast<float>(placeholders.size()) * 3;
}

float BlanksMinigameElementControl::TimeBonusPeriod() const {
    // Two blanks give 2.5 times the usual period.
    return QuestionPanel::TimeBonusPeriod() * static_cast<float>(placeholders.size()) * 1.25f;
}

}
