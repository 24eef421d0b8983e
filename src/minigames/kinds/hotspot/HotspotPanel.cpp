/*
 * Runs a task in which the learner clicks on hidden places of a picture. HotspotPanel::OnPopulate
 * empties the view, waits for the picture and then fills the view with transparent regions. A
 * click on a region reaches OnSelected, one beside them OnBackgroundClicked; an accepted click
 * raises clickCounter, is scored, goes through PublishResult and moves the view's counter on. Once
 * the clicks are used up, PublishResult locks the view, has the missed places marked and leaves it
 * to the continue button to call Progress, which finishes the element. places, selectedAnswers and
 * clickCounter belong together and are reset together.
 */
#include "minigames/kinds/hotspot/HotspotPanel.h"

#include "engine/ui/CanvasGroup.h"
#include "engine/ui/FitAspectRatio.h"
#include "engine/ui/Touchable.h"
#include "foundation/execution/Execute.h"
#include "minigames/framework/MinigameScorer.h"
#include "minigames/framework/landscape/CardWidth.h"
#include "model/scoring/ScoreColors.h"
#include "services/texts/Texts.h"
#include "ui/components/GraphicTweens.h"

namespace merivo {

// The places

void SelectableHotspotAnswer::Describe(TypeBuilder<SelectableHotspotAnswer>& type) {
    type.Property("IsCircleShape", &SelectableHotspotAnswer::isCircleShape).Refers(&SelectableHotspotAnswer::appearing);
}

// Hidden by alpha and not deactivated, because the region has to receive clicks before it is
// found.
void SelectableHotspotAnswer::OnInitialize() {
    SelectableListAlternative::OnInitialize();
    SetIndicatorHover(false);
    GetCanvasGroup()->SetAlpha(0);
}

void SelectableHotspotAnswer::OnDataSet() {
    // Set before Place, which reads it to choose the pivot.
    isCircleShape.Set(this, As<HotspotCircle>(Data()->hotspot) != nullptr, "IsCircleShape");
    Place();
}

void SelectableHotspotAnswer::Place() {
    if (!Data() || !Data()->hotspot) return;
    // A scale punch grows from the pivot, so a circle gets it in its middle.
    if (isCircleShape) Host().Rect()->SetPivot({0.5f, 0.5f});
    // The area is given in fractions of the parent, as anchors are: a minimum of (0.2, 0.3) and a
    // maximum of (0.5, 0.6) cover 30 percent of its width and height, whatever its size.
    const Rect area = Data()->hotspot->Area();
    Host().Rect()->SetAnchorMin(area.Min());
    Host().Rect()->SetAnchorMax(area.Max());
    Update();
}

/// Whatever else moves it, it covers exactly its part of the picture.
void SelectableHotspotAnswer::Update() {
    // With both offsets at zero the edges lie exactly on the anchors that Place has set.
    auto& rect = *Host().Rect();
    rect.SetOffsetMin({});
    rect.SetOffsetMax({});
}

void SelectableHotspotAnswer::ShowFound() {
    appearing = TweenAlpha(GetCanvasGroup(), 1, 0.25f);
    PunchScale(&Host(), {1, 1, 1}, 0.5f, 0, 0);
}

void SelectableHotspotAnswer::ShowHint() {
    SetIndicatorColor(Settings::Get<ScoreColors>().negative);
    appearing = TweenAlpha(GetCanvasGroup(), 1, 0.75f);
    PunchScale(&Host(), {0.5f, 0.5f, 0.5f}, 1.5f, 0, 0);
}

// ShowFound and ShowHint keep their fade in the same field, so this stops either of them. The fade
// has to end before alpha is set, or it would raise it again.
void SelectableHotspotAnswer::CancelHint() {
    if (auto tween = std::exchange(appearing, nullptr); tween.Get()) tween->Kill();
    GetCanvasGroup()->SetAlpha(0);
}

// The picture

void HotspotSelectionView::Describe(TypeBuilder<HotspotSelectionView>& type) {
    type.Field("numberOfAnswersText", &HotspotSelectionView::numberOfAnswersText)
        .Field("frame", &HotspotSelectionView::frame)
        .Field("onBackgroundClicked", &HotspotSelectionView::onBackgroundClicked)
        .Refers(&HotspotSelectionView::textTweener)
        .Method("SetWidth", &HotspotSelectionView::SetWidth, {"aspectRatio"});
}

// The count starts at -1 because OnAfterPopulate counts once itself, which brings it to 0 before
// the first click.
void HotspotSelectionView::OnBeforePopulate() {
    if (auto fitter = GetComponent<FitAspectRatio>()) fitter->SetEnabled(false);
    answersCount = -1;
}

void HotspotSelectionView::OnAfterPopulate() {
    if (auto fitter = GetComponent<FitAspectRatio>()) fitter->SetEnabled(true);
    // ShowHint leaves a region in the negative colour, so the positive one is put back here for
    // the finds to come.
    ModifyItems([](SelectableHotspotAnswer& region) {
        region.CancelHint();
        region.SetIndicatorColor(Settings::Get<ScoreColors>().positive);
    });
    SetNumberOfSelectedString();
}

// Counts hits and misses alike. With three places it shows 0 of 3 after populating, then 1 of 3
// and 2 of 3; at the third click the text is deactivated. A count above the total changes nothing.
void HotspotSelectionView::SetNumberOfSelectedString() {
    answersCount++;
    int total = static_cast<int>(Items().size());
    if (!numberOfAnswersText || answersCount > total) return;
    numberOfAnswersText->Host().SetActive(answersCount < total);
    if (total == 0) return; // it swings when the picture has come
    constexpr const char* token = "a_out_of_b_attempts";
    // While the last swing is still playing, just the words are exchanged, so quick clicks don't
    // start a second swing on top of it.
    if (textTweener && textTweener->IsPlaying()) // it swings out
        numberOfAnswersText->SetText(Texts::GetFilled(token, {std::to_string(answersCount), std::to_string(total)}));
    else textTweener = ShowCount(numberOfAnswersText, token, answersCount, total, 1);
}

void HotspotSelectionView::ShowTheCorrectOnes() {
    // A second call replaces the waiting one, so the hints come once.
    if (hints) hints->Cancel();
    hints = Execute::Delayed(0.5, Bind(this, [this] {
                                 ModifyItems([](SelectableHotspotAnswer& region) {
                                     // Found places keep their positive mark; the rest fade in
                                     // with the negative colour.
                                     if (!region.IsSelected()) region.ShowHint();
                                 });
                             }));
}

void HotspotSelectionView::CancelShowCorrect() {
    // The waiting call goes first, otherwise it could bring the hints back after they were
    // cleared.
    if (hints) hints->Cancel();
    ModifyItems([](SelectableHotspotAnswer& region) { region.CancelHint(); });
}

void HotspotSelectionView::SetWidth(float aspectRatio) {
    auto image = GetComponent<Image>();
    if (!image || !frame || !Host().Parent() || !frame->Host().Parent()) return;
    auto& around = *Host().Parent()->Rect();
    // The picture is invisible while the card changes its width and fades in when that is
    // complete.
    image->SetColor(image->GetColor().WithAlpha(0));
    // The last argument is the room beside the picture, twice the inset of the frame and of the
    // area around. A right offset is negative when it points inwards, so it is subtracted: offsets
    // of 10 and -6 give 20 + 12 = 32.
    FitCardWidth(*frame->Host().Parent()->Rect(), around.Size().y, aspectRatio,
                 2 * frame->Rect().OffsetMin().x - 2 * around.OffsetMax().x)
        ->OnComplete(Bind(this, [image] { TweenAlpha(image, 1, 0.2f); }));
}

// The element

void HotspotPanel::Describe(TypeBuilder<HotspotPanel>& type) {
    type.Field("mediaElementView", &HotspotPanel::mediaElementView)
        .Field("hotspotSelectionView", &HotspotPanel::hotspotSelectionView)
        .Field("continueButton", &HotspotPanel::continueButton)
        .Refers(&HotspotPanel::places)
        .Refers(&HotspotPanel::selectedAnswers);
}

void HotspotPanel::OnAwake() {
    hotspotSelectionView->OnAlternativeSelected().Subscribe(Bind<&HotspotPanel::OnSelected>(this));
    hotspotSelectionView->OnBackgroundClicked().Subscribe(Bind<&HotspotPanel::OnBackgroundClicked>(this));
    ShowContinue(continueButton, false);
}

/// Content can have some without an area, which nobody could find.
static std::vector<Ref<HotspotAnswer>> PlacesOf(const HotspotMinigameElement& element) {
    // This is a copy, so the element keeps its full list. ValidateElement and OnPopulate both
    // filter through here and thus agree on what counts as a place.
    auto places = element.answers;
    std::erase_if(places, [](auto& answer) { return !answer || !answer->hotspot; });
    return places;
}

bool HotspotPanel::ValidateElement(const Ref<HotspotMinigameElement>& element, std::string& error) {
    error = PlacesOf(*element).empty() ? "Element has no answers" : "";
    return error.empty();
}

void HotspotPanel::OnPopulate(const Ref<HotspotMinigameElement>& element) {
    ShowContinue(continueButton, false);
    // Filled before the picture is there, so HasClicksLeft can already be true while the view has
    // no regions. OnBackgroundClicked tests for that case itself.
    places = PlacesOf(*element);
    selectedAnswers.clear();
    clickCounter = 0;
    Touchable::SetAllEnabled(hotspotSelectionView->Host(), true);
    hotspotSelectionView->Populate({});
    mediaElementView->PopulateWith(element->question).Then(this, [this, element] {
        // Another element may have been populated while this picture was loading; its places must
        // not be put on the wrong picture.
        if (CurrentElement() == element) hotspotSelectionView->Populate(places);
    });
}

// The number of places is also the number of clicks, so a miss takes away the chance to find one
// of them.
bool HotspotPanel::HasClicksLeft() const { return CurrentElement() && clickCounter < static_cast<int>(places.size()); }

void HotspotPanel::OnSelected(const Ref<SelectableHotspotAnswer>& region) {
    // A second click on a found place costs nothing and isn't scored.
    if (!HasClicksLeft() || std::ranges::find(selectedAnswers, region->Data()) != selectedAnswers.end()) return;
    region->ShowFound();
    selectedAnswers.push_back(region->Data());
    clickCounter++;
    MinigameScorer::ScoreAndTrackAnswer(true, CurrentElement(), region->Data(), EventLocation::ScreenClick());
    PublishResult();
    hotspotSelectionView->SetNumberOfSelectedString();
}

void HotspotPanel::OnBackgroundClicked() {
    // An empty view means that the places aren't shown yet, and a click then would be an unfair
    // miss.
    const bool isWaitingForPicture = hotspotSelectionView->Items().empty();
    if (!HasClicksLeft() || isWaitingForPicture) return;
    clickCounter++;
    // A miss belongs to no answer, hence the null.
    MinigameScorer::ScoreAndTrackAnswer(false, CurrentElement(), nullptr, EventLocation::ScreenClick());
    PublishResult();
    hotspotSelectionView->SetNumberOfSelectedString();
}

// Both click handlers call this after raising clickCounter, and it returns while clicks are left.
// With three places, two finds and one miss reach the end.
void HotspotPanel::PublishResult() {
    if (!CurrentElement() || HasClicksLeft()) return;
    hotspotSelectionView->SetResponsive(false);
    Touchable::SetAllEnabled(hotspotSelectionView->Host(), false);
    hotspotSelectionView->ShowTheCorrectOnes();
    WhenContinued(continueButton, 2.5, [this] { Progress(false); });
}

// Reached from the continue button and from ForceQuit, which may come while the hints are still
// waiting; they are cancelled before the element is finished.
void HotspotPanel::Progress(bool quit) {
    if (!CurrentElement()) return;
    ShowContinue(continueButton, false);
    hotspotSelectionView->CancelShowCorrect();
    Finish(GetCorrectPercent(), quit);
}

float HotspotPanel::GetCorrectPercent() const {
    // Without places there is nothing to divide by. Otherwise two finds among three places give
    // about 66.7.
    if (places.empty()) return 0;
    return 100.0f * static_cast<float>(selectedAnswers.size()) / static_cast<float>(places.size());
}

}
