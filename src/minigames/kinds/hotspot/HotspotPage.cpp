#include "minigames/kinds/hotspot/HotspotPage.h"

#include "engine/input/PointerData.h"
#include "engine/ui/Image.h"
#include "engine/ui/Touchable.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Rects.h"
#include "minigames/kinds/hotspot/HotspotFeedback.h"
#include "minigames/portrait/answers/AnswerLook.h"
#include "minigames/portrait/answers/RemainingAnswersIndicator.h"
#include "services/content/VersionedResources.h"
#include "ui/feedback/BlingMaster.h"
#include "world/audio/AudioManager.h"
#include "world/pointer/PointerInteractable.h"

namespace merivo::portrait {

void HotspotPage::CorrectHotspot::Describe(TypeBuilder<CorrectHotspot>& type) {
    type.Refers(&CorrectHotspot::graphic).Refers(&CorrectHotspot::answer);
}

void HotspotPage::Describe(TypeBuilder<HotspotPage>& type) {
    type.Field("image", &HotspotPage::image)
        .Field("correctFeedbackTemplate", &HotspotPage::correctFeedbackTemplate)
        .Field("incorrectFeedbackTemplate", &HotspotPage::incorrectFeedbackTemplate)
        .Field("missTemplate", &HotspotPage::missTemplate)
        .Field("footerText", &HotspotPage::footerText)
        .Property("QuestionText", &HotspotPage::questionText)
        .Property("ImageAspectRatio", &HotspotPage::imageAspectRatio)
        .Refers(&HotspotPage::element)
        .Refers(&HotspotPage::correctHotspots)
        .Method("OnClickBackground", &HotspotPage::OnClickBackground);
}

// The picture and its places

void HotspotPage::OnMinigameSet() {
    element = MinigameAs<HotspotMinigameElement>();
    if (!element) return;
    questionText.Set(this, element->question.text.Value());
    InitializeAudio(element->question.audio);
    numRequired = element->GetNumAnswers();
    isLoading = true;
    image->Host().SetActive(false); // its empty frame would be a dot
    VersionedSprite::Get(element->question.image)
        .Then(
            this, [this](const Ref<Sprite>& sprite) { SetImageCallback(sprite); },
            [this](const std::exception_ptr&) { SetImageCallback(nullptr); });
}

void HotspotPage::SetImageCallback(const Ref<Sprite>& sprite) {
    isLoading = false;
    if (sprite) {
        const Vector2 size = sprite->GetTexture()->Size();
        imageAspectRatio.Set(this, size.x / size.y);
        image->SetSprite(sprite);
        for (auto& answer : element->answers)
            if (answer) AddRegion(answer);
    }
    image->Host().SetActive(!correctHotspots.empty());
    if (IsPanelActive()) StartSearch();
}

void HotspotPage::AddRegion(const Ref<HotspotAnswer>& answer) {
    if (!answer->hotspot) return;
    // What lies beside the picture, nobody finds there.
    auto inside = [](Vector2 corner) { return Vector2{Clamp01(corner.x), Clamp01(corner.y)}; };
    const Rect whole = answer->hotspot->Area(), area = Rect::Between(inside(whole.Min()), inside(whole.Max()));
    if (area.width <= 0 || area.height <= 0) {
        const std::string which = answer->resourceId.empty() ? "A place" : "The place '" + answer->resourceId + "'";
        return Console::Warning(which + " of " + element->Whereabouts() + " has no room in its picture.", this);
    }
    auto region = SceneObject::Create("Correct", &image->Host());
    auto graphic = region->AddComponent<Image>();
    graphic->SetColor({1, 1, 1, 0.003f}); // a graphic, but none to see
    region->AddComponent<PointerInteractable>()->PointerClicked().Subscribe(
        Bind(this, [this, graphic = graphic.Get()](auto& pointer) { OnClickCorrect(graphic, pointer->position); }));
    auto& rect = *region->Rect();
    rect.SetAnchorMin(area.Min());
    rect.SetAnchorMax(area.Max());
    rect.SetOffsetMin({});
    rect.SetOffsetMax({});
    correctHotspots.push_back({graphic, answer});
}

void HotspotPage::BeginShowMinigameInternal() {
    constexpr double longest = 5;
    if (!isLoading) return StartSearch();
    HideContinueButton();
    // Who doesn't want to wait for it can go on then.
    Execute::Delayed(longest, Bind(this, [this] {
                         if (isLoading && IsPanelActive()) CompleteEmpty("no picture so far");
                     }));
}

void HotspotPage::StartSearch() {
    HideContinueButton();
    // Content can have places without an area, or ask for more than there are. Nobody could find those.
    numRequired = std::min(numRequired, static_cast<int>(correctHotspots.size()));
    if (numRequired > 0) {
        if (footerText) footerText->Set(0, numRequired, RemainingAnswersIndicator::HideRule::Never);
        return;
    }
    isDone = true;
    if (footerText) footerText->Clear();
    CompleteEmpty(image->GetSprite() ? "no places to find" : "no picture");
}

void HotspotPage::OnUnload() {
    if (image) image->SetSprite(nullptr);
}

// Taps

void HotspotPage::OnClickCorrect(const Ref<Graphic>& region, Vector2 pointer) {
    auto spot = std::ranges::find(correctHotspots, region, &CorrectHotspot::graphic);
    // One that was found hides no other that lies below it.
    if (spot == correctHotspots.end())
        spot = std::ranges::find_if(correctHotspots, [&](auto& other) {
            return GetScreenRect(*other.graphic->Host().Rect()).Contains(pointer);
        });
    if (!TakesTaps() || spot == correctHotspots.end()) return;
    const auto found = *spot;
    correctHotspots.erase(spot);
    Instantiate(&correctFeedbackTemplate->Host(), &found.graphic->Host())
        ->GetComponent<HotspotCorrectAnswerFeedback>()
        ->Show();
    numFound++;
    BlingMaster::PlayParticle("StarBurst", Vector3(pointer));
    AudioManager::Instance()->PlayClipByName("Correct");
    ScoreAbove(*found.graphic, true, GetScoredAnswer(found.answer));
    CheckCompleted();
}

void HotspotPage::OnClickBackground(const Ref<PointerData>& pointer) {
    if (!TakesTaps()) return;
    numMissed++;
    const auto place = EventLocation::Screen(pointer->position);
    auto mark = Instantiate(&missTemplate->Host(), &image->Host());
    mark->SetPosition(place.Position());
    mark->GetComponent<AnswerLook>()->Mark(false);
    AudioManager::Instance()->PlayClipByName("Incorrect");
    Score(false, place);
    CheckCompleted();
}

void HotspotPage::CheckCompleted() {
    HideContinueButton();
    const int numTaps = numFound + numMissed;
    isDone = numTaps >= numRequired;
    if (!isDone && footerText) footerText->Set(numTaps, numRequired, RemainingAnswersIndicator::HideRule::Never);
    if (!isDone) return;
    Touchable::SetAllEnabled(image->Host(), false);
    if (footerText) footerText->Clear(); // the button that goes on stands there
    if (numMissed > 0) ShowNotFoundHotspots();
    Finish(Util::Percent(numFound, numRequired), numMissed > 0);
}

void HotspotPage::ShowNotFoundHotspots() {
    for (auto& each : correctHotspots) {
        auto feedback = Instantiate(&incorrectFeedbackTemplate->Host(), &each.graphic->Host());
        FillParent(*feedback->Rect());
        feedback->GetComponent<HotspotIncorrectAnswerFeedback>()->Fall(5, 0.8f, Ease::OutBounce);
    }
}

}
