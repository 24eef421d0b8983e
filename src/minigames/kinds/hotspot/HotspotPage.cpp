/*
 * Runs a page on which places in a picture have to be tapped. OnMinigameSet resets the counters
 * and loads the picture, and SetImageCallback then lays an almost invisible touch region over each
 * usable place. Taps arrive in OnClickCorrect or OnClickBackground, which count a find or a miss,
 * score it and call CheckCompleted. Once finds and misses together reach the required number, the
 * page stops taking taps and hands the result to EndGame of the derived class. correctHotspots
 * holds the places still to be found, while the regions of found ones stay in the scene and go on
 * catching taps.
 */
#include "minigames/kinds/hotspot/HotspotPage.h"

#include "engine/input/PointerData.h"
#include "engine/ui/Image.h"
#include "engine/ui/Touchable.h"
#include "foundation/extensions/Rects.h"
#include "minigames/kinds/hotspot/HotspotFeedback.h"
#include "minigames/portrait/answers/RemainingAnswersIndicator.h"
#include "services/content/VersionedResources.h"
#include "ui/feedback/BlingMaster.h"
#include "world/audio/AudioManager.h"
#include "world/pointer/PointerInteractable.h"

namespace merivo::portrait {

// Regions are created under this name and found again by it when a picture is set, so both uses
// have to agree.
static constexpr const char* RegionName = "Correct";

void HotspotPage::CorrectHotspot::Describe(TypeBuilder<CorrectHotspot>& type) {
    type.Refers(&CorrectHotspot::graphic).Refers(&CorrectHotspot::answer);
}

void HotspotPage::Describe(TypeBuilder<HotspotPage>& type) {
    type.Field("image", &HotspotPage::image)
        .Field("correctFeedbackTemplate", &HotspotPage::correctFeedbackTemplate)
        .Field("incorrectFeedbackTemplate", &HotspotPage::incorrectFeedbackTemplate)
        .Field("footerText", &HotspotPage::footerText)
        .Property("QuestionText", &HotspotPage::questionText)
        .Property("ImageAspectRatio", &HotspotPage::imageAspectRatio)
        .Property("ShowImageNotFound", &HotspotPage::showImageNotFound)
        .Refers(&HotspotPage::element)
        .Refers(&HotspotPage::correctHotspots)
        .Method("OnClickBackground", &HotspotPage::OnClickBackground);
}

// The picture and its places

void HotspotPage::OnMinigameSet() {
    element = MinigameAs<HotspotMinigameElement>();
    // The reset comes before the null check, so a page without an element is left with nothing to
    // find and refuses taps.
    numRequired = numFound = numMissed = 0;
    isLoading = isDone = false;
    if (!element) return;
    questionText.Set(this, element->question.text.Value());
    numRequired = element->GetNumAnswers();
    // TakesTaps refuses taps until SetImageCallback clears this, whether the picture came or
    // failed.
    isLoading = true;
    image->Host().SetActive(false); // its empty frame would be a dot
    VersionedSprite::Get(element->question.image)
        .Then(
            this, [this](const Ref<Sprite>& sprite) { SetImageCallback(sprite); },
            [this](const std::exception_ptr&) { SetImageCallback(nullptr); });
}

void HotspotPage::SetImageCallback(const Ref<Sprite>& sprite) {
    constexpr float usualRatio = 0.76f;
    isLoading = false;
    // Without a picture the frame takes the usual shape, 0.76 wide to 1 high.
    const Vector2 size = sprite ? sprite->GetTexture()->Size() : Vector2{usualRatio, 1};
    imageAspectRatio.Set(this, size.x / size.y);
    showImageNotFound.Set(this, !sprite);
    image->SetSprite(sprite);
    image->Host().SetActive(true);
    correctHotspots.clear();
    // The loop runs over a copy, since destroying children may change the list itself. Children
    // with other names are kept.
    for (auto& child : std::vector(image->Host().Children()))
        if (child->Name() == RegionName) Destroy(child);
    if (!sprite) return;
    for (auto& answer : element->answers)
        if (answer) AddRegion(answer);
}

/// The part of a place that lies in the picture.
static Rect SeenPartOf(const Rect& area) {
    // An area from -0.1 to 0.2 is cut to 0 to 0.2. One from 1.1 to 1.3 shrinks to 1 to 1, which
    // has no width and is turned down by AddRegion.
    auto inside = [](Vector2 corner) { return Vector2{Clamp01(corner.x), Clamp01(corner.y)}; };
    return Rect::Between(inside(area.Min()), inside(area.Max()));
}

void HotspotPage::AddRegion(const Ref<HotspotAnswer>& answer) {
    if (!answer->hotspot) return;
    // What lies beside the picture alone, nobody finds there.
    const Rect area = answer->hotspot->Area(), seen = SeenPartOf(area);
    // Such a place gets no region, but numRequired is not lowered for it.
    if (seen.width <= 0 || seen.height <= 0) {
        const std::string which = answer->resourceId.empty() ? "A place" : "The place '" + answer->resourceId + "'";
        return Console::Warning(which + " of " + element->Whereabouts() + " has no room in its picture.", this);
    }
    auto region = SceneObject::Create(RegionName, &image->Host());
    auto graphic = region->AddComponent<Image>();
    graphic->SetColor({1, 1, 1, 0.003f}); // a graphic, but none to see
    region->AddComponent<PointerInteractable>()->OnPointerClick().Subscribe(Bind<&HotspotPage::OnClickCorrect>(this));
    auto& rect = *region->Rect();
    // The anchors take the whole area, not just the seen part, so a mark sits on the true middle
    // of the place. With zero offsets the region follows the picture at any size: 0.1 to 0.8 of a
    // width of 400 is 40 to 320.
    rect.SetAnchorMin(area.Min());
    rect.SetAnchorMax(area.Max());
    rect.SetOffsetMin({});
    rect.SetOffsetMax({});
    correctHotspots.push_back({graphic, answer});
}

void HotspotPage::BeginShowMinigameInternal() {
    if (numRequired > 0) ShowProgress();
    HideContinueButton();
    if (numRequired > 0) return;
    // Set before completing, so that no tap is counted any more.
    isDone = true;
    CompleteEmpty("no places to find");
}

void HotspotPage::ShowProgress() {
    if (footerText) footerText->Set(numFound + numMissed, numRequired, RemainingAnswersIndicator::HideRule::Never);
}

void HotspotPage::OnUnload() {
    if (image) image->SetSprite(nullptr);
}

// Taps

static bool IsCovered(const HotspotAnswer& answer, const UiRect& cover) {
    // The tolerance absorbs rounding: equal edges differ by about 0 and pass, while a place that
    // sticks out by 0.01 fails. Both sides are in shares of the picture, so the cover has to be a
    // region made by AddRegion.
    constexpr float near = 0.001f;
    const Rect seen = SeenPartOf(answer.hotspot->Area());
    const Vector2 min = seen.Min() - cover.AnchorMin(), max = cover.AnchorMax() - seen.Max();
    return std::min({min.x, min.y, max.x, max.y}) > -near;
}

bool HotspotPage::IsFilled() const {
    constexpr int steps = 20; // between them no finger finds room
    for (int i = 0; i < steps * steps; i++) {
        // Tests the middle of each of 400 cells: i = 0 is (0.025, 0.025) and i = 21 is (0.075,
        // 0.075).
        const Vector2 point{(static_cast<float>(i % steps) + 0.5f) / steps,
                            (static_cast<float>(i / steps) + 0.5f) / steps};
        // Goes through the element's answers and not correctHotspots, because found places also
        // keep taps from reaching the background.
        if (std::ranges::none_of(element->answers, [&](auto& answer) {
                return answer && answer->hotspot && answer->hotspot->Area().Contains(point);
            }))
            return false;
    }
    return true;
}

void HotspotPage::OnClickCorrect(const Ref<PointerData>& eventData) {
    if (!TakesTaps()) return;
    // Some content asks for more than there is. Nobody gets stuck where found places fill the picture.
    if (correctHotspots.empty() && IsFilled()) return OnClickBackground();
    auto spot = std::ranges::find_if(correctHotspots,
                                     [&](auto& each) { return &each.graphic->Host() == eventData->hit.object.Get(); });
    // One that was found takes the taps of what it covers. What is covered whole, nobody could find otherwise.
    if (spot == correctHotspots.end())
        spot = std::ranges::find_if(correctHotspots, [&](auto& other) {
            return GetScreenRect(other.graphic->Rect()).Contains(eventData->position) &&
                   IsCovered(*other.answer, *eventData->hit.object->Rect());
        });
    // A tap on a place already found, with nothing hidden beneath it, costs nothing.
    if (spot == correctHotspots.end()) return;
    // Copied first, since erasing makes the iterator invalid and the place is still needed for its
    // mark and score.
    const auto found = *spot;
    correctHotspots.erase(spot);
    Instantiate(&correctFeedbackTemplate->Host(), &found.graphic->Host())
        ->GetComponent<HotspotCorrectAnswerFeedback>()
        ->Show();
    numFound++;
    BlingMaster::PlayParticle("StarBurst", Vector3(eventData->position));
    AudioManager::Instance()->PlayClipByName("Correct");
    ScoreAbove(*found.graphic, true, GetScoredAnswer(found.answer));
    CheckCompleted();
}

void HotspotPage::OnClickBackground() {
    if (!TakesTaps()) return;
    numMissed++;
    AudioManager::Instance()->PlayClipByName("Incorrect");
    // A miss belongs to no answer, so it is scored at the place of the tap alone.
    Score(false, EventLocation::ScreenClick());
    CheckCompleted();
}

void HotspotPage::CheckCompleted() {
    ShowProgress();
    HideContinueButton();
    // Misses use up taps too: with 3 required, 2 finds and 1 miss end the game with 2 of 3 found.
    if (numFound + numMissed < numRequired) return;
    // Taps are shut off in both ways before EndGame runs, so its work can't be disturbed by
    // another one.
    isDone = true;
    Touchable::SetAllEnabled(image->Host(), false);
    EndGame(Util::Percent(numFound, numRequired), numMissed > 0);
}

void HotspotPage::ShowNotFoundHotspots() {
    // Found places were erased from the list, so those left are the ones to reveal.
    for (auto& each : correctHotspots) {
        auto feedback = Instantiate(&incorrectFeedbackTemplate->Host(), &each.graphic->Host());
        // The mark is stretched over its region and then dropped from five times its size with a
        // bounce, unlike the gentler fall of its own Show.
        FillParent(*feedback->Rect());
        feedback->GetComponent<HotspotIncorrectAnswerFeedback>()->Fall(5, 0.8f, Ease::OutBounce);
    }
}

}
